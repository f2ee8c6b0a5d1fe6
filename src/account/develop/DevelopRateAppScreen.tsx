import { Loaded, useRateAppConfig, useRootModel } from '~/component/model'
import { Rows } from '~/kit/sheet'
import type { RateAppConfig } from '~/model/engagement/rateApp'
import { versionCode } from '~/native/device'
import { Screen } from '~/ui/Screen'
import { now } from '~/util/clock'
import { DAY } from '~/util/date'
import { ButtonRow, Gap, Row } from '../kit'
import { fmtAt } from './logText'

/** What each button writes to bring the question nearer. */
const steps: Record<string, (config: RateAppConfig, nowMs: number) => RateAppConfig> = {
  'appOpenBeginDt -7': ({ appOpenBeginDt }, nowMs) => ({ appOpenBeginDt: (appOpenBeginDt ?? nowMs) - 7 * DAY }),
  'appOpenCount +19': ({ appOpenCount = 0 }) => ({ appOpenCount: appOpenCount + 19 }),
  'lastPromptDt -50': ({ lastPromptDt }, nowMs) => ({ lastPromptDt: (lastPromptDt ?? nowMs) - 50 * DAY }),
  'lastPromptRated !': ({ lastPromptRated }) => ({ lastPromptRated: !lastPromptRated }),
  'lastPromptVersionCode -1': ({ lastPromptVersionCode = 1 }) => ({
    lastPromptVersionCode: Number(lastPromptVersionCode) - 1,
  }),
  'trackCount +29': ({ trackCount = 0 }) => ({ trackCount: trackCount + 29 }),
}

/** The counters that decide when the app asks for a rating. */
export function DevelopRateAppScreen() {
  const model = useRootModel()?.user().rateAppConfig()
  const nowDt = now()
  return (
    <Screen>
      <Loaded of={[useRateAppConfig()]}>
        {({ rateAppConfig: config }) => (
          <>
            <Rows>
              <Row info=">14 days ago" label="appOpenBeginDt" value={fmtAt(config.appOpenBeginDt, nowDt)} />
              <Row info=">19" label="appOpenCount" value={config.appOpenCount?.toString()} />
              <Row info=">60 days ago" label="lastPromptDt" value={fmtAt(config.lastPromptDt, nowDt)} />
              <Row info="= false" label="lastPromptRated" value={String(config.lastPromptRated === true)} />
              <Row
                info={`!= ${versionCode}`}
                label="lastPromptVersionCode"
                value={config.lastPromptVersionCode?.toString()}
              />
              <Row label="promptVisible" value={String(config.promptVisible === true)} />
              <Row info=">29" label="trackCount" value={config.trackCount?.toString()} />
            </Rows>
            <Gap />
            <Rows>
              {Object.entries(steps).map(([label, step]) => (
                <ButtonRow key={label} label={label} onPress={() => model?.setItemz(step(config, nowDt.getTime()))} />
              ))}
            </Rows>
            <Gap />
            <Rows>
              <ButtonRow label="Reset" onPress={() => model?.clear()} />
            </Rows>
          </>
        )}
      </Loaded>
    </Screen>
  )
}

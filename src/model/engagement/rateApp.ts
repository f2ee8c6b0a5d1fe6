/** Counts what shows that somebody likes the app, and says when to ask for a rating. One set of counters for the device. */
import { named } from '~/client/log'
import { LocalStorageMapModel } from '~/model/util'
import { versionCode } from '~/native/device'
import { now } from '~/util/clock'
import { DAY } from '~/util/date'

const log = named('model/rateAppConfigModel')

/** Instants in epoch milliseconds. */
export interface RateAppConfig {
  /** The first open that was counted. */
  appOpenBeginDt?: number
  appOpenCount?: number
  trackCount?: number
  /** When the prompt was last shown or answered. */
  lastPromptDt?: number
  /** True: rated; false: dismissed. */
  lastPromptRated?: boolean
  lastPromptVersionCode?: number | string
  promptVisible?: boolean
}
/** Null removes a field. */
type Pairs = { [K in keyof RateAppConfig]: RateAppConfig[K] | null }
type Updater = (config: RateAppConfig, nowMs: number, versionCode: number) => Pairs

const answer =
  (lastPromptRated: boolean): Updater =>
  (_, lastPromptDt, lastPromptVersionCode) => ({
    lastPromptDt,
    lastPromptRated,
    lastPromptVersionCode,
    promptVisible: false,
  })

export const RateAppConfigUpdateHelper = {
  acceptPrompt: answer(true),
  cancelPrompt: answer(false),
  recordAppOpen: ({ appOpenBeginDt, appOpenCount = 0 }, nowMs) => ({
    appOpenBeginDt: appOpenBeginDt ?? nowMs,
    appOpenCount: appOpenCount + 1,
  }),
  recordLogOut: () => ({ appOpenBeginDt: null, appOpenCount: null, trackCount: null, promptVisible: false }),
  recordTrackSave: ({ trackCount = 0 }) => ({ trackCount: trackCount + 1 }),
  showPrompt: (_, lastPromptDt, lastPromptVersionCode) => ({
    lastPromptDt,
    lastPromptRated: null,
    lastPromptVersionCode,
    promptVisible: true,
  }),
} satisfies Record<string, Updater>

type UpdateName = keyof typeof RateAppConfigUpdateHelper

export class RateAppConfigModel extends LocalStorageMapModel<RateAppConfig> {
  constructor() {
    super('rateAppConfig')
  }

  acceptPrompt = () => this.begin('acceptPrompt')
  cancelPrompt = () => this.begin('cancelPrompt')
  recordAppOpen = () => this.begin('recordAppOpen')
  recordLogOut = () => this.begin('recordLogOut')
  recordTrackSave = () => this.begin('recordTrackSave')
  showPrompt = () => this.begin('showPrompt')

  /** Nobody waits for it, and no save or log-out fails because of it. */
  private begin(name: UpdateName): void {
    this.change((config) => RateAppConfigUpdateHelper[name](config, now().getTime(), versionCode)).catch((error) =>
      log.error(`${name} ${error}`, error),
    )
  }
}

/** For the open of the app, which may happen while nobody is signed in. */
export const recordAppOpen = (): void => new RateAppConfigModel().recordAppOpen()

export function shouldEnableRateAppPrompt(
  config: RateAppConfig | null | undefined,
  nowMs: number,
  currentVersionCode: number | string,
): boolean {
  if (!config || config.promptVisible || config.lastPromptRated) return false
  const { appOpenBeginDt, appOpenCount = 0, lastPromptDt, lastPromptVersionCode, trackCount = 0 } = config
  const isLongAgo = (dt: number | undefined, days: number) => dt !== undefined && dt < nowMs - days * DAY
  return (
    (lastPromptDt === undefined || isLongAgo(lastPromptDt, 45)) &&
    (lastPromptVersionCode === undefined || `${lastPromptVersionCode}` !== `${currentVersionCode}`) &&
    trackCount >= 25 &&
    appOpenCount >= 15 &&
    isLongAgo(appOpenBeginDt, 10)
  )
}

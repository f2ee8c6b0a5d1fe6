import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { drawHidden } from '~/component/model/testing/drawHidden'
import type { RootModel } from '~/model/rootModel/RootModel'
import { installPlatform } from '~/platform'
import { type Device, startBackEnd } from '~/platform/firebase/testKit'
import { memoryPlatform } from '~/platform/memory'
import { wait } from '~/util/async'
import { addDuration } from '~/util/date'

// the app's providers around a screen, with the real models and the real back end beneath
let backEnd: Awaited<ReturnType<typeof startBackEnd>>
let app: Device
let auth: typeof import('~/session/auth')
let parts: typeof import('.')
let provider: typeof import('~/session/provider')
let kit: typeof import('~/component/model')
let uiConfig: typeof import('~/ui/uiConfig').uiConfig

beforeAll(async () => {
  backEnd = await startBackEnd()
  app = await backEnd.join('anna')
  installPlatform(memoryPlatform({ firebase: app, prefs: { 'auth.hasLoggedIn': 'true' } }))
  // loaded now, since some modules look at the phone only once
  ;[auth, parts, provider, kit, { uiConfig }] = await Promise.all([
    import('~/session/auth'),
    import('.'),
    import('~/session/provider'),
    import('~/component/model'),
    import('~/ui/uiConfig'),
  ])
})
afterAll(() => backEnd.end())

interface Props {
  childKey: string | null
  familyKey: string | undefined
  onChange_localConfig: ReturnType<typeof kit.useLocalConfig>['onChange_localConfig']
  rootModel: RootModel | null
  status_trackSummary: string
  trackSummary: ReturnType<typeof kit.useTrackSummary>['trackSummary']
}
const drawn: Props[] = []
function Screen(props: Props) {
  drawn.push(props)
  return null
}

test('a screen follows the data of whoever is signed in', async () => {
  const { withChildKey, withChildz, withLocalConfig, withTrackSummary } = kit
  const Whole = withLocalConfig(withChildz(withChildKey(withTrackSummary(Screen))))
  const appAt = (nowDt: Date) => (
    <auth.AuthProvider>
      <parts.RootModelProvider>
        <provider.ThemeProvider>
          <Whole nowDt={nowDt} />
        </provider.ThemeProvider>
      </parts.RootModelProvider>
    </auth.AuthProvider>
  )
  const nowDt = new Date()
  const { draw, end } = drawHidden(appAt(nowDt))
  const last = () => drawn.at(-1) ?? expect.fail('nothing drawn')
  const user = (await parts.whenRootModelReady()).user()

  // her own profile comes first, and gives way to the baby
  await (await user.createFamilySelf()).createChild({ childTypeKey: 'PARENT', name: 'Anna' })
  const mia = await (await user.createFamily()).createChild({ name: 'Mia', birthDate: nowDt })
  const { childKey, familyKey } = mia
  await vi.waitFor(() =>
    expect(last()).toMatchObject({
      childKey,
      familyKey,
      status_trackSummary: 'LOADED',
      trackSummary: expect.anything(),
    }),
  )
  await quiet()

  // a new record and the ticking clock change what is shown without a moment of nothing
  drawn.length = 0
  await mia.createTrack({ trackTypeKey: 'DIAPER', beginDt: nowDt, diaperTypePee: true })
  await vi.waitFor(() => expect(last().trackSummary?.DIAPER?.trackz).toHaveLength(1))
  draw(appAt(addDuration(nowDt, 1)))
  await quiet()
  expect(drawn.filter(({ trackSummary }) => trackSummary === null)).toEqual([])
  expect(drawn.length).toBeLessThan(5)

  // a second baby with an earlier name doesn't take the screen over
  await user.family(familyKey)?.createChild({ name: 'Ada', birthDate: nowDt })
  await quiet()
  expect(last().childKey).toBe(childKey)

  expect(uiConfig.darkActive).toBe(false)
  await last().onChange_localConfig({ darkOverride: true })
  await vi.waitFor(() => expect(uiConfig.darkActive).toBe(true))

  const { onChange_localConfig } = last()
  await last().rootModel?.logOut()
  await vi.waitFor(() =>
    expect(last()).toMatchObject({
      childKey: null,
      rootModel: null,
      status_trackSummary: 'LOADING',
      trackSummary: null,
    }),
  )
  expect(last().onChange_localConfig).not.toBe(onChange_localConfig)
  await expect(last().onChange_localConfig({ dark: true })).rejects.toThrow('open')
  end()
})

/** Long enough for every redraw that is still to come. */
const quiet = () => wait(200)

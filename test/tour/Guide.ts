/** Leads a phone to any screen of the built app, also to those that no link reaches. */
import type { NavigationContainerRef } from '@react-navigation/native'
import type { Page } from 'playwright-core'
import type { RouteName, RouteParams } from '../../src/navigation/params'

declare global {
  interface Window {
    /** The navigation of the innermost stack that knows the route, as a screen has it. */
    navigationTo(name: string): NavigationContainerRef<Record<string, object | undefined>>
  }
}

export class Guide {
  private constructor(private readonly page: Page) {}

  static async of(page: Page): Promise<Guide> {
    await page.context().addInitScript(findNavigation)
    await page.evaluate(findNavigation)
    return new Guide(page)
  }

  /** Above what is open. */
  async open<R extends RouteName>(route: R, params?: RouteParams[R]): Promise<void> {
    const [name, given]: [string, object | undefined] = [route, params]
    // the stack may still be coming, as right after a log-in
    await this.page.waitForFunction((name) => window.navigationTo(name) !== undefined, name)
    await this.page.evaluate(({ given, name }) => window.navigationTo(name).navigate(name, given), { given, name })
    await this.reach(route)
  }

  /** In the place of everything that its stack shows. */
  async openAlone(name: RouteName): Promise<void> {
    await this.page.evaluate((name) => window.navigationTo(name).reset({ index: 0, routes: [{ name }] }), name)
  }

  /** Closes all that lies above the tabs. */
  async closeAll(): Promise<void> {
    const isClosed = await this.page.evaluate(() => {
      const main = window.navigationTo('/main/tracker')
      if (main.getState().index === 0) return true
      main.dispatch({ type: 'POP_TO_TOP' })
      return false
    })
    if (!isClosed) await this.page.waitForFunction(() => window.navigationTo('/main/tracker').getState().index === 0)
  }

  /** Waits until that screen is the one in front. */
  async reach(name: RouteName): Promise<void> {
    await this.page.waitForFunction(
      (name) => {
        const { index, routes } = window.navigationTo(name)?.getState() ?? {}
        return routes?.[index ?? 0]?.name === name
      },
      name,
      { timeout: 20_000 },
    )
  }
}

// the app has no door for tests: this looks among the properties of what React has drawn
const findNavigation = `window.navigationTo = (name) => {
  const root = document.getElementById('root')
  const key = Object.keys(root).find((each) => each.startsWith('__reactContainer'))
  const waiting = [root[key].stateNode.current]
  while (waiting.length) {
    const { child, memoizedProps, sibling } = waiting.pop()
    const navigation = memoizedProps?.route && memoizedProps.navigation
    if (navigation?.getState?.()?.routeNames.includes(name)) return navigation
    waiting.push(...[sibling, child].filter(Boolean))
  }
}`

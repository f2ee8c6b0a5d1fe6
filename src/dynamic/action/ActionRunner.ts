import { named } from '~/client/log'
import { tagClick, tagEvent } from '~/client/tag'
import type { Navigation } from '~/navigation'
import { type NavTarget, openTarget } from '~/navigation/target'
import { omit } from '~/util/value'
import { presentCheckout } from '../checkout/presentCheckout'
import { toFields, toNumber, toText, toTyped } from '../document/parse'
import type { Action, Fields } from '../document/types'
import { interpolateDeep } from '../document/vars'
import type { PageStore } from '../store/PageStore'
import { openLink } from './openLink'
import type { UiChange } from './uiReducer'

const log = named('dynamic/ActionRunner')

export const pageRoute = '/dynamic/page'
export const slideUpRoute = '/dynamic/slideup'
export const lazyPagePath = '/dynamic/lazy'
export const lazySlideUpPath = '/dynamic/lazy-slideup'

export type PageNavigation = Pick<Navigation<typeof pageRoute>, 'goBack' | 'navigate' | 'push' | 'setParams'>

export interface VideoController {
  resume(): void
  pause(): void
  togglePlay(): void
  setMuted(muted: boolean): void
  toggleMuted(): void
  seek(time: number, tolerance?: number): void
  presentFullscreenPlayer(): void
  dismissFullscreenPlayer(): void
}

/** A full page has all of them, a card no scrolling and no videos, a loading layout only navigation and store. */
interface Parts {
  dispatch?: (batch: readonly UiChange[]) => void
  navigation?: PageNavigation
  store?: PageStore | null
  scrollTo?: (anchorId: string) => void
  /** As they were when the page was drawn: a list doesn't see what it sets itself. */
  vars?: Fields
  videos?: ReadonlyMap<string, VideoController>
}

/** Does what a document asks for on a press or a trigger. */
export class ActionRunner {
  constructor(private readonly parts: Parts) {}

  /** Starts each action and waits for none. `extra` is what a trigger knows: its threshold, its section. */
  execute(actions: readonly Action[] = [], extra?: Fields): void {
    const batch: UiChange[] = []
    for (const action of actions) {
      const failed = (error: unknown) => log.warn('Action failed', action.type, error)
      try {
        this.run(action, batch, extra)?.catch(failed)
      } catch (error) {
        failed(error)
      }
    }
    if (batch.length) this.parts.dispatch?.(batch)
  }

  private run(action: Action, batch: UiChange[], extra?: Fields): Promise<void> | undefined {
    const { scrollTo, store, vars = {} } = this.parts
    const text = (name: string) => toText(action[name]) ?? ''
    switch (action.type) {
      case 'navigate':
        return void this.navigate(action)
      case 'tagClick':
        return void tagClick(text('name'))
      case 'tagEvent': {
        const params = extra ? interpolateDeep(action.params, { ...vars, ...extra }) : action.params
        return void tagEvent(text('name'), toFields(params))
      }
      case 'link':
        return openLink(text('url'))
      case 'modify':
        return store?.modifyPage(text('path'), toTyped(action.modifications) ?? [])
      case 'callback':
        return void store?.fireCallback(text('path'), toFields(action.params))
      case 'dismiss':
        return void store?.dismissPage(text('path'))
      case 'style':
        return void batch.push({ type: 'setStyleMode', id: text('id'), mode: text('mode') })
      case 'scrollTo':
        return void scrollTo?.(text('id'))
      case 'setVar':
        return void batch.push({ type: 'setVar', key: text('key'), value: action.value })
      case 'checkout':
        return presentCheckout(
          { domain: vars['shopify.domain'], apiVersion: vars['shopify.apiVersion'], token: vars['shopify.token'] },
          toFields(interpolateDeep(omit(action, ['type']), vars)) ?? {},
        )
      case 'video':
        return void this.controlVideo(action)
      default:
        return void log.warn('Unknown action type', action.type)
    }
  }

  private navigate({ mode, pageId, params, path: given, route }: Action): void {
    const { navigation, store } = this.parts
    const path = toText(given) || toText(pageId)
    if (!navigation) log.warn('No navigation prop available')
    else if (mode === 'back') navigation.goBack()
    // as with a link, the navigator ignores a name that it doesn't know, and a screen the parameters that it can't use
    else if (toText(route)) openTarget(navigation, { routeName: route, params: { ...toFields(params) } } as NavTarget)
    else if (!path) log.warn('navigate action missing path or route')
    else if (mode === 'replace') {
      navigation.setParams({ path })
      void store?.fetchPage(path)
    } else if (!store?.getPage(path)) navigation.push(mode === 'popup' ? lazySlideUpPath : lazyPagePath, { path })
    else if (mode === 'popup') navigation.navigate(slideUpRoute, { path })
    else navigation.push(pageRoute, { path })
  }

  private controlVideo({ id, muted, op, time, tolerance }: Action): void {
    const video = this.parts.videos?.get(toText(id) ?? '')
    const plain = plainOperations.find((each) => each === op)
    if (!video) log.warn('video action: no video registered with id', id)
    else if (op === 'setMuted') video.setMuted(Boolean(muted))
    else if (op === 'seek') video.seek(toNumber(time) ?? 0, toNumber(tolerance))
    else if (plain) video[plain]()
  }
}

const plainOperations = [
  'resume',
  'pause',
  'togglePlay',
  'toggleMuted',
  'presentFullscreenPlayer',
  'dismissFullscreenPlayer',
] as const

import { named } from '~/client/log'
import { darkPalette, lightPalette } from '~/ui/palette'
import { uiConfig } from '~/ui/uiConfig'
import { EventEmitter } from '~/util/emitter'
import { toError } from '~/util/toError'
import { builtInDocuments } from '../builtIn'
import { type Edit, insertAtPlacement, remove, replace } from '../document/edit'
import { findState } from '../document/findState'
import { toFields, toText } from '../document/parse'
import type { Fields, Page, Pages, Typed } from '../document/types'
import { fetchContent, fetchPages, fireCallback, type Scheme, schemeInForce } from './client'

const log = named('dynamic/PageStore')

/** What the store needs of the open root model. */
export interface TokenSource {
  user(): { getIdToken(): Promise<string | undefined> } | undefined
}

/** All that is known in one colour scheme. Replaced whole by every change. */
interface Content {
  readonly pages: Pages
  readonly pageErrors: ReadonlyMap<string, string>
  readonly loadingStates: Pages
  readonly errorStates: Pages
  readonly etags: ReadonlyMap<string, string>
}

/** The pages of one signed-in session, in memory. They arrive in their colours, so day and night are kept apart. */
export class PageStore {
  private readonly events = new EventEmitter<{ change: [] }>()
  private readonly contents: Record<Scheme, Content> = {
    light: { ...builtInDocuments(lightPalette), etags: new Map(), pageErrors: new Map() },
    dark: { ...builtInDocuments(darkPalette), etags: new Map(), pageErrors: new Map() },
  }

  constructor(private readonly rootModel: TokenSource) {}

  /** Tells of every change, and of nightfall, after which reads give other pages. */
  subscribe = (listener: () => void): (() => void) => {
    const stops = [this.events.on('change', listener), uiConfig.onChange(listener)]
    return () => {
      for (const stop of stops) stop()
    }
  }
  content = (): Content => this.contents[schemeInForce()]

  getPage(path: string): Page | undefined {
    return this.content().pages.get(path)
  }
  getPages(prefix: string): Page[] {
    return [...this.content().pages].filter(([path]) => path.startsWith(prefix)).map(([, page]) => page)
  }
  getPageError(path: string): string | undefined {
    return this.content().pageErrors.get(path)
  }
  getLoadingState(path: string): Page | undefined {
    return findState(this.content().loadingStates, path)
  }
  getErrorState(path: string): Page | undefined {
    return findState(this.content().errorStates, path)
  }

  /** Never rejects: a failure becomes the page's error. */
  async fetchPage(path: string, { refresh = false } = {}): Promise<Page | null> {
    // night may fall while the answer is on its way; it still has the colours that were asked for
    const scheme = schemeInForce()
    const cached = () => this.contents[scheme].pages.get(path) ?? null
    if (!refresh && cached()) return cached()
    this.write(scheme, ({ pageErrors }) => ({ pageErrors: without(pageErrors, path) }))
    try {
      const token = await this.getToken()
      if (!token) {
        log.warn('PageStore.fetchPage: no auth token available')
        return null
      }
      let result = await fetchPages(token, path, cached() ? this.contents[scheme].etags.get(path) : undefined, scheme)
      // "unchanged" is no use for a page that was dismissed meanwhile
      if (result.responseCode === 304 && !cached()) result = await fetchPages(token, path, undefined, scheme)
      if (result.responseCode === 304) return cached()

      const { data, error = 'Server error', etag } = result
      this.write(scheme, (content) => ({
        errorStates: merged(content.errorStates, data?.errorStates),
        etags: merged(content.etags, etag ? [[path, etag]] : []),
        loadingStates: merged(content.loadingStates, data?.loadingStates),
        pages: merged(content.pages, data?.pages),
      }))
      if (data?.pages) return data.pages.get(path) ?? null
      log.warn('PageStore.fetchPage:', error, path)
      this.fail(scheme, path, error)
    } catch (error) {
      log.warn('PageStore.fetchPage error', error)
      this.fail(scheme, path, toError(error).message)
    }
    return null
  }

  /** Fetches all that is to go in first, and then changes the page as it is by then. */
  async modifyPage(path: string, modifications: readonly Typed[]): Promise<void> {
    const scheme = schemeInForce()
    const token = await this.getToken()
    const edits: Edit[] = []
    for (const modification of modifications) {
      const edit = await toEdit(modification, { path, scheme, token })
      if (edit) edits.push(edit)
    }
    this.write(scheme, ({ pages }) => {
      const page = pages.get(path)
      const before = page?.layout?.sections
      const sections = before && edits.reduce((sections, edit) => edit(sections), before)
      if (!page || sections === before) return {}
      return { pages: merged(pages, [[path, { ...page, layout: { ...page.layout, sections } }]]) }
    })
  }

  /** In both schemes, or a card that was closed at night would be back in the morning. */
  dismissPage(path: string): void {
    for (const scheme of ['light', 'dark'] as const)
      this.write(scheme, ({ pages }) => ({ pages: without(pages, path) }))
  }

  fireCallback(path: string, params?: Fields): void {
    this.getToken()
      .then((token) => (token ? fireCallback(token, path, params) : log.warn('PageStore.fireCallback: no auth token')))
      .catch((error: unknown) => log.warn('fireCallback error for', path, error))
  }

  private async getToken(): Promise<string | undefined> {
    try {
      return await this.rootModel.user()?.getIdToken()
    } catch (error) {
      log.warn('PageStore: failed to get auth token', error)
      return undefined
    }
  }

  private fail(scheme: Scheme, path: string, text: string): void {
    this.write(scheme, ({ pageErrors }) =>
      pageErrors.has(path) ? {} : { pageErrors: merged(pageErrors, [[path, text]]) },
    )
  }

  private write(scheme: Scheme, change: (content: Content) => Partial<Content>): void {
    const before = this.contents[scheme]
    const changes = change(before)
    if (Object.entries(changes).every(([name, map]) => before[name as keyof Content] === map)) return
    this.contents[scheme] = { ...before, ...changes }
    this.events.emit('change')
  }
}

async function toEdit(
  { id, ids, params, path, placement, type }: Typed,
  page: { path: string; scheme: Scheme; token: string | undefined },
): Promise<Edit | undefined> {
  if (type === 'remove') return remove(Array.isArray(ids) ? ids : [])
  if (type !== 'insert' && type !== 'replace') return void log.warn('modifyPage: unknown modification type', type)
  if (!page.token) return void log.warn(`modifyPage.${type}: no auth token`)
  const fetched = await fetchContent(page.token, toText(path) ?? page.path, toFields(params), page.scheme)
  if (!fetched) return undefined
  if (type === 'replace') return replace(id, fetched)
  return fetched.length ? insertAtPlacement(toFields(placement) ?? {}, fetched) : undefined
}

// both give the same map back when they change nothing, so that nothing is drawn again

function merged<T>(map: ReadonlyMap<string, T>, more: Iterable<readonly [string, T]> = []): ReadonlyMap<string, T> {
  const changed = [...more].filter(([key, value]) => map.get(key) !== value)
  return changed.length ? new Map([...map, ...changed]) : map
}

const without = <T>(map: ReadonlyMap<string, T>, key: string): ReadonlyMap<string, T> =>
  map.has(key) ? new Map([...map].filter(([each]) => each !== key)) : map

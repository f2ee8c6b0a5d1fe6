import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { isSitePath } from '../../src/commons/sitePath'
import { page } from '../http/page'
import type { Route } from '../http/respond'
import { type SiteFacts, sitePages } from './pages'

/** The web site that the app links to. A file `<path>.html` in the folder takes the place of our page. */
export function siteRoute(dir: string, facts: SiteFacts): Route {
  const pages = sitePages(facts)
  return async ({ method, path }) => {
    if ((method !== 'GET' && method !== 'HEAD') || !isSitePath(path)) return undefined
    const own = await readOwn(join(dir, `${path}.html`))
    return own ? { status: 200, type: 'text/html; charset=utf-8', body: own } : page(...pages[path])
  }
}

/** Any other failure is one: our terms must not stand in for somebody's own that can't be read. */
const readOwn = (file: string) =>
  readFile(file).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ENOENT') throw error
  })

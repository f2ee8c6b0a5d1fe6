/** Where each service of the back end is, in the form in which a hosted project names it. */
export interface Addresses {
  /** "/v1/accounts:…" follows. */
  accounts: string
  /** "/v1/token" follows. */
  tokens: string
  /** May name the database by "?ns=". */
  database: string
  /** The function's name follows. */
  functions: string
  /** The bucket: "…/v0/b/<name>". */
  files: string
  /** The endpoint of the content pages. */
  pages: string
  push: string
}

/** What isn't given is where our own server has it. */
export function toAddresses(serverUrl: string, given: Partial<Addresses> = {}): Addresses {
  const at = (name: keyof Addresses, path: string) => trim(given[name] || trim(serverUrl) + path)
  return {
    accounts: at('accounts', '/identitytoolkit.googleapis.com'),
    tokens: at('tokens', '/securetoken.googleapis.com'),
    database: at('database', ''),
    functions: at('functions', '/kuvi/own'),
    files: at('files', '/v0/b/kuvi'),
    pages: at('pages', '/dynamicPage'),
    push: at('push', '/push'),
  }
}

export function toSocketAddress(database: string): string {
  const url = new URL(database)
  url.pathname = `${trim(url.pathname)}/.ws`
  url.searchParams.set('v', '5')
  return url.href.replace(/^http/, 'ws')
}

/** The address of the functions ends in "/<project>/<region>"; where it doesn't, its host stands for the project. */
export function toProjectId(functions: string): string {
  const { hostname, pathname } = new URL(functions)
  return pathname.split('/').at(-2) || hostname
}

const trim = (url: string) => url.replace(/\/$/, '')

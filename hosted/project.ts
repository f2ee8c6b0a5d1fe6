import { SettingError } from '../server/settings'
import { isObject } from '../src/util/value'

/** What `project.json` says: the project's own words, and the region, which is ours to add. */
export interface Project {
  apiKey: string
  databaseURL: string
  projectId: string
  /** Where the functions run, which has to be where the database lies. */
  region: string
}

const REGION = 'us-central1'

export function readProject(json: string): Project {
  const given: unknown = JSON.parse(json)
  const fields: Record<string, unknown> = isObject(given) ? given : {}
  const text = (name: string) => {
    const value = fields[name]
    if (typeof value === 'string' && value) return value
    throw new SettingError(
      `project.json lacks "${name}". It is there once the project has its database: have the file written anew.`,
    )
  }
  const [apiKey, projectId, databaseURL] = [text('apiKey'), text('projectId'), text('databaseURL')]
  const region = fields.region === undefined ? REGION : text('region')
  const own = regionOf(databaseURL)
  if (region !== own)
    throw new SettingError(
      `The database lies in ${own}, so project.json has to say "region": "${own}", not "${region}".`,
    )
  return { apiKey, databaseURL, projectId, region }
}

/** https://NAME.firebaseio.com lies in the first region that there was, https://NAME.REGION.firebasedatabase.app in its own. */
const regionOf = (databaseURL: string): string =>
  /^[^.]+\.([^.]+)\.firebasedatabase\.app$/.exec(new URL(databaseURL).hostname)?.[1] ?? REGION

/** With what the app is built for it. */
export function appSettings({ apiKey, databaseURL, projectId, region }: Project): Record<string, string> {
  const functions = `https://${region}-${projectId}.cloudfunctions.net`
  const [name] = new URL(databaseURL).hostname.split('.')
  return {
    VITE_API_KEY: apiKey,
    VITE_ACCOUNTS_URL: 'https://identitytoolkit.googleapis.com',
    VITE_TOKENS_URL: 'https://securetoken.googleapis.com',
    // the host that it may send the app to serves many databases
    VITE_DATABASE_URL: `${databaseURL}?ns=${name}`,
    VITE_FUNCTIONS_URL: functions,
    // a function gets what follows its name
    VITE_FILES_URL: `${functions}/photos/v0/b/kuvi`,
    VITE_PAGES_URL: `${functions}/pages/dynamicPage`,
    VITE_PUSH_URL: `${functions}/push/push`,
  }
}

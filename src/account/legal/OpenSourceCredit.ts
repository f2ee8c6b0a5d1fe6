/** Written by the build (`scripts/creditsPlugin.ts`), beside the app's page. */
export const CREDITS_FILE = 'credits.json'

/** One licence text, as its holder ships it, and what in the app it covers. */
export interface OpenSourceCredit {
  license: string
  softwarez: { name: string; url: string }[]
}

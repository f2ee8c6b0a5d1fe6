import { CREDITS_FILE, type OpenSourceCredit } from './OpenSourceCredit'

/** One of the app's own files, so it is there without a network too. */
export async function loadCreditz(): Promise<OpenSourceCredit[]> {
  const response = await fetch(`/${CREDITS_FILE}`)
  if (!response.ok) throw new Error(`${CREDITS_FILE}: answer ${response.status}`)
  return sortCreditz((await response.json()) as OpenSourceCredit[])
}

/** By the smallest name of each, in the order of character codes. */
export const sortCreditz = (creditz: readonly OpenSourceCredit[]): OpenSourceCredit[] =>
  creditz.toSorted((a, b) => (firstName(a) < firstName(b) ? -1 : 1))

const firstName = ({ softwarez }: OpenSourceCredit) => softwarez.map(({ name }) => name).sort()[0] ?? ''

/** Joins the lines of each paragraph, which were broken for a wider page. */
export const normWhitespace = (text: string): string => text.replace(/(\S) *\n *(\S)/g, '$1 $2')

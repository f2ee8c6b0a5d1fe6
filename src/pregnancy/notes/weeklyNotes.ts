import { char } from '~/util/char'
import { firstTrimester } from './firstTrimester'
import { secondTrimester } from './secondTrimester'
import { thirdTrimester } from './thirdTrimester'

export interface WeeklyNote {
  /** Whole weeks since the first day of the last period. */
  readonly week: number
  /** Paragraphs with a blank line between them; what stands between asterisks is bold. */
  readonly description: string
}

/**
 * What there is to tell about each week from 0 to 40. General knowledge only: no doses and no promises, and a sign that needs
 * a midwife or a doctor is named as one.
 */
export const weeklyNotes: readonly WeeklyNote[] = [...firstTrimester, ...secondTrimester, ...thirdTrimester].map(
  (description, week) => ({ week, description: keepEmojiWithWord(description) }),
)

/** Or it may stand alone on a line. */
function keepEmojiWithWord(text: string): string {
  return text.replace(/ (?=\p{Extended_Pictographic})/gu, char.nbsp)
}

export const noteOfWeek = (weekNum: number): string | undefined =>
  weeklyNotes.find(({ week }) => week === weekNum)?.description

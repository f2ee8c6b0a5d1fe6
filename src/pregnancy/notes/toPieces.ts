export interface Piece {
  text: string
  isBold: boolean
}

/** Cuts a note where its weight changes. Asterisks pair up within a line only; one without a partner stays in the text. */
export const toPieces = (description: string): Piece[] =>
  description
    .split(/\*(.*?)\*/)
    // the split puts what stood between two asterisks at every second place
    .map((text, at) => ({ text, isBold: at % 2 === 1 }))
    .filter(({ text }) => text !== '')

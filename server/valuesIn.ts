/**
 * How many values a JSON text has, at most. Each follows a bracket or a comma, so this takes a small part of the time in which the text
 * could be taken apart: 2 MB of empty lists would keep the thread for a quarter of a second.
 */
export function valuesIn(json: string): number {
  let count = 0
  for (let i = 0; i < json.length; i++) {
    const char = json.charCodeAt(i)
    if (char === QUOTE) i = endOfText(json, i)
    else if (char === COMMA || char === BRACKET || char === BRACE) count++
  }
  return count
}

const [QUOTE, COMMA, BRACKET, BRACE, BACKSLASH] = Array.from('",[{\\', (char) => char.charCodeAt(0))

/** Where the text that begins there ends. */
function endOfText(json: string, begin: number): number {
  for (let end = json.indexOf('"', begin + 1); end >= 0; end = json.indexOf('"', end + 1)) {
    let escapes = 0
    while (json.charCodeAt(end - 1 - escapes) === BACKSLASH) escapes++
    if (escapes % 2 === 0) return end
  }
  return json.length
}

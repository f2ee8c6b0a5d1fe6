/** SHA-1 of a text as Base64. The wire protocol asks for it; the browser's own is asynchronous, and an answer could overtake it. */
export function sha1(text: string): string {
  const bytes = new TextEncoder().encode(text)
  const words = new Uint32Array((((bytes.length + 8) >> 6) + 1) * 16)
  for (let i = 0; i <= bytes.length; i++) words[i >> 2] = at(words, i >> 2) | ((bytes[i] ?? 0x80) << (24 - (i % 4) * 8))
  words[words.length - 1] = bytes.length * 8
  const hash = new Uint32Array([0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0])
  const w = new Uint32Array(80)
  for (let block = 0; block < words.length; block += 16) {
    let [a = 0, b = 0, c = 0, d = 0, e = 0] = hash
    for (let i = 0; i < 80; i++) {
      const word =
        i < 16 ? (words[block + i] as number) : rotate(at(w, i - 3) ^ at(w, i - 8) ^ at(w, i - 14) ^ at(w, i - 16), 1)
      w[i] = word
      const mix = i < 20 ? (b & c) | (~b & d) : i < 40 || i >= 60 ? b ^ c ^ d : (b & c) | (b & d) | (c & d)
      const next = (rotate(a, 5) + mix + e + at(w, i) + (ROUND[Math.floor(i / 20)] as number)) | 0
      e = d
      d = c
      c = rotate(b, 30)
      b = a
      a = next
    }
    for (const [i, value] of [a, b, c, d, e].entries()) hash[i] = at(hash, i) + value
  }
  return btoa(
    Array.from(hash, (word) =>
      String.fromCharCode(word >>> 24, (word >>> 16) & 255, (word >>> 8) & 255, word & 255),
    ).join(''),
  )
}

const ROUND = [0x5a827999, 0x6ed9eba1, 0x8f1bbcdc, 0xca62c1d6]
const rotate = (word: number, by: number) => (word << by) | (word >>> (32 - by))
const at = (words: Uint32Array, i: number) => words[i] as number

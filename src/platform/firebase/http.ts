/**
 * Calls a service. Nothing when the network or the service can't be reached, or is silent for `silenceMs`; else the answer's JSON, or
 * null when it has none.
 */
export async function callJson(
  url: string,
  init: RequestInit,
  silenceMs = 30_000,
): Promise<{ status: number; body: unknown } | undefined> {
  try {
    const { content, status } = await load(url, init, silenceMs)
    return { status, body: parse(new TextDecoder().decode(content)) }
  } catch {
    return undefined
  }
}

/** The whole answer. The limit counts from the last piece that came: with one for all of it, a slow line would never bring a long one. */
export async function load(url: string, init: RequestInit, silenceMs: number) {
  const silence = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  const wait = () => {
    clearTimeout(timer)
    timer = setTimeout(() => silence.abort(new Error('no answer')), silenceMs)
  }
  try {
    wait()
    const response = await fetch(url, { ...init, signal: silence.signal })
    const pieces: Uint8Array[] = []
    const reader = response.body?.getReader()
    for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) {
      wait()
      pieces.push(piece.value)
    }
    return { content: joined(pieces), ok: response.ok, status: response.status }
  } finally {
    clearTimeout(timer)
  }
}

export const asJson = (body: unknown, token?: string | null): RequestInit => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json', ...(token ? { Authorization: `Bearer ${token}` } : {}) },
  body: JSON.stringify(body),
})

function joined(pieces: readonly Uint8Array[]): Uint8Array {
  const all = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0))
  let length = 0
  for (const piece of pieces) {
    all.set(piece, length)
    length += piece.length
  }
  return all
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

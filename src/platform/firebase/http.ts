/** Calls a service. Nothing when the network or the service can't be reached; else the answer's JSON, or null when it has none. */
export async function callJson(
  url: string,
  init: RequestInit,
  timeoutMs = 30_000,
): Promise<{ status: number; body: unknown } | undefined> {
  try {
    const response = await fetch(url, { ...init, signal: AbortSignal.timeout(timeoutMs) })
    const text = await response.text()
    return { status: response.status, body: parse(text) }
  } catch {
    return undefined
  }
}

export const asJson = (body: unknown, token?: string | null): RequestInit => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json', ...(token ? { Authorization: `Bearer ${token}` } : {}) },
  body: JSON.stringify(body),
})

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/** The back end, a shop and the pictures of a content page may each be anywhere; only code must be our own. */
const WEB = 'https: http:'

const POLICY = [
  "default-src 'self'",
  // SQLite is WebAssembly
  "script-src 'self' 'wasm-unsafe-eval'",
  // the toolkit writes its styles into the page
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self' data:",
  `img-src 'self' ${WEB} blob: data:`,
  `media-src 'self' ${WEB} blob: data:`,
  `connect-src 'self' ${WEB} wss: ws: blob: data:`,
  "frame-src 'self' https:",
  "frame-ancestors 'self'",
  "object-src 'none'",
  // the picture of a view finds its fonts by a base of its own
  "base-uri 'self'",
  "form-action 'self'",
].join('; ')

/** What every answer carries, unless its route says otherwise. */
export const safetyHeaders = (publicUrl: string | undefined): Record<string, string> => ({
  'Content-Security-Policy': POLICY,
  'X-Frame-Options': 'SAMEORIGIN',
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'strict-origin-when-cross-origin',
  ...(publicUrl?.startsWith('https:') ? { 'Strict-Transport-Security': 'max-age=31536000' } : {}),
})

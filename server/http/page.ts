import { plainPage } from '../../src/commons/plainPage'
import type { Reply } from './respond'

export const OPEN_APP = '<a class="button" href="/">Open Kuvi Baby</a>'

/** A page of the server's own: nothing runs in it, and it loads only the face of its headings. */
export const page = (title: string, content: string, status = 200): Reply => ({
  status,
  type: 'text/html; charset=utf-8',
  // the address may hold the code of a mail, which no other site may learn
  headers: {
    'Referrer-Policy': 'no-referrer',
    'Cache-Control': 'no-store',
    'Content-Security-Policy':
      "default-src 'none'; style-src 'unsafe-inline'; font-src 'self'; form-action 'self'; frame-ancestors 'none'",
  },
  body: plainPage(title, content),
})

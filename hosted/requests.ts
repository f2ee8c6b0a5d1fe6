import type { IncomingMessage } from 'node:http'
import { MB } from '../server/budget'
import { MAX } from '../server/limits'

/** A call has 1 MB, and so have the longest events of the database. */
const MOST = 1.5 * MB

/**
 * The functions framework unpacks each body, up to a gigabyte, and makes values of its JSON before a function hears of it: one request
 * of anybody's would end the machine. So whatever is longer than we take is cut off as it comes in, and nothing is unpacked.
 */
export function boundBody(request: IncomingMessage, takesPhotos: boolean): void {
  const { headers, push } = request
  delete headers['content-encoding']
  let left = MOST + (takesPhotos && !headers['content-type']?.includes('json') ? MAX.photo : 0)
  request.push = (piece: Buffer | null, encoding) => {
    left -= piece?.length ?? 0
    if (left < 0) request.destroy()
    return push.call(request, piece, encoding)
  }
}

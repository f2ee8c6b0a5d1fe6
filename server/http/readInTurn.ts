import type { Duplex } from 'node:stream'
import type { WebSocket } from 'ws'
import { guard } from '../guard'
import type { Logger } from '../log'
import type { Pace } from '../pace'

/** Short messages are read so long in one go: a turn for each would take longer than reading them. */
const GO_MS = 5

interface Reader {
  /** Whose turn it takes. */
  who(): string
  read(message: string): void
  /** All that had come is read. */
  done?(): void
}

/** Reads what comes in over a WebSocket when it is the sender's turn. Until then nothing more is taken in. */
export function readInTurn(socket: WebSocket, bytes: Duplex, pace: Pace, log: Logger, reader: Reader): void {
  const waiting: string[] = []
  let timer: NodeJS.Timeout | undefined
  let begin = 0
  let hasRead = false

  const work = guard(
    log,
    'reading',
    () => {
      while (socket.readyState === socket.OPEN) {
        const waitMs = pace.waitMs(reader.who())
        if (waitMs > 0) {
          socket.pause()
          timer = setTimeout(resume, waitMs)
          return
        }
        if (!waiting.length) break
        pace.run(reader.who(), readSome)
      }
      if (hasRead) reader.done?.()
      hasRead = false
    },
    () => socket.terminate(),
  )
  function readSome() {
    const end = performance.now() + GO_MS
    hasRead = true
    do reader.read(waiting.shift() ?? '')
    while (waiting.length && socket.readyState === socket.OPEN && performance.now() < end)
  }
  function resume() {
    timer = undefined
    if (socket.readyState === socket.OPEN) socket.resume()
    work()
  }

  bytes.prependListener('data', () => {
    begin = performance.now()
  })
  socket.on('message', (data) => waiting.push(data.toString()))
  bytes.on('data', () => {
    // a flood of tiny messages is more work to take apart than to read
    pace.count(reader.who(), begin)
    if (!timer) work()
  })
  socket.on('close', () => clearTimeout(timer))
}

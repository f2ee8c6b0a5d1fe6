import { createConnection, type Socket } from 'node:net'
import { connect as connectTls } from 'node:tls'

export interface Mail {
  from: string
  to: string
  date: string
  subject: string
  text: string
}

const TIMEOUT_MS = 30_000

/** Hands one mail to a mail server. The password goes out only over an encrypted connection. */
export async function sendSmtp(url: string, mail: Mail): Promise<void> {
  const { protocol, hostname, port, username, password } = new URL(url)
  const secure = protocol === 'smtps:'
  let talk = new Talk(
    secure
      ? connectTls({ host: hostname, port: Number(port || 465), servername: hostname })
      : createConnection({ host: hostname, port: Number(port || 587) }),
  )
  try {
    await talk.expect(220)
    let offers = await talk.say('EHLO kuvi', 250)
    let encrypted = secure
    if (!secure && /\bSTARTTLS\b/i.test(offers)) {
      await talk.say('STARTTLS', 220)
      talk = new Talk(connectTls({ socket: talk.release(), servername: hostname }))
      offers = await talk.say('EHLO kuvi', 250)
      encrypted = true
    }
    if (username) {
      if (!encrypted) throw new Error('the mail server offers no encryption for the password')
      await talk.say(
        `AUTH PLAIN ${Buffer.from(`\0${decodeURIComponent(username)}\0${decodeURIComponent(password)}`).toString('base64')}`,
        235,
      )
    }
    await talk.say(`MAIL FROM:<${mail.from}>`, 250)
    await talk.say(`RCPT TO:<${mail.to}>`, 250)
    await talk.say('DATA', 354)
    await talk.say(`${toMessage(mail)}\r\n.`, 250)
    await talk.say('QUIT', 221)
  } finally {
    talk.end()
  }
}

/** The text goes as base64, which has neither long lines nor lines that begin with a dot. */
function toMessage({ from, to, date, subject, text }: Mail): string {
  const base64 = Buffer.from(text).toString('base64').replace(/.{76}/g, '$&\r\n')
  return [
    `From: Kuvi Baby <${from}>`,
    `To: <${to}>`,
    `Subject: =?utf-8?B?${Buffer.from(subject).toString('base64')}?=`,
    `Date: ${new Date(date).toUTCString()}`,
    'MIME-Version: 1.0',
    'Content-Type: text/plain; charset=utf-8',
    'Content-Transfer-Encoding: base64',
    '',
    base64,
  ].join('\r\n')
}

/** One command, one answer. */
class Talk {
  private received = ''
  private failure: Error | null = null
  private wake: () => void = () => {}

  constructor(private readonly socket: Socket) {
    socket.setTimeout(TIMEOUT_MS, () => socket.destroy(new Error('the mail server does not answer')))
    socket.on('data', this.onData)
    socket.on('error', this.onEnd)
    socket.on('close', this.onEnd)
  }

  say(command: string, code: number): Promise<string> {
    this.socket.write(`${command}\r\n`)
    return this.expect(code)
  }

  async expect(code: number): Promise<string> {
    for (;;) {
      const end = /^\d{3}(?: .*)?\r\n/m.exec(this.received)
      if (end) {
        const answer = this.received.slice(0, end.index + end[0].length)
        this.received = this.received.slice(answer.length)
        if (Number(end[0].slice(0, 3)) !== code) throw new Error(`the mail server answered: ${end[0].trim()}`)
        return answer
      }
      if (this.failure) throw this.failure
      await new Promise<void>((resolve) => {
        this.wake = resolve
      })
    }
  }

  /** Gives the bare connection back, to be encrypted. */
  release(): Socket {
    this.socket.off('data', this.onData).off('error', this.onEnd).off('close', this.onEnd)
    return this.socket
  }

  end(): void {
    this.socket.end()
  }

  private readonly onData = (data: Buffer) => {
    this.received += data.toString()
    this.wake()
  }

  private readonly onEnd = (error?: Error | boolean) => {
    this.failure ??= error instanceof Error ? error : new Error('the mail server hung up')
    this.wake()
  }
}

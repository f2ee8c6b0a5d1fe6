import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'

/** N, r and p of scrypt. Each hash carries its own, so these may rise: older hashes still work, and are renewed at the next log-in. */
const COST = '16384,8,1'
/** That of hashes which name none. */
const FIRST_COST = '16384,8,1'
const LENGTH = 32
/** Bringing a text into its normal form takes as long as the square of its length. */
export const LONGEST = 1000

/** By the network address that asks; the first is next. */
const waiting = new Map<string, (() => Promise<void>)[]>()
let isWorking = false

/**
 * One at a time: the threads that hash also write to the disk, for which every save waits. The addresses take turns, so that
 * nobody waits for all the log-ins of another.
 */
function inTurn<T>(who: string, task: () => Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    waiting.set(who, [...(waiting.get(who) ?? []), () => task().then(resolve, reject)])
    if (!isWorking) void work()
  })
}

async function work(): Promise<void> {
  isWorking = true
  for (const [who, [next, ...others]] of waiting) {
    // at the end of the map, to which this loop comes in its time
    waiting.delete(who)
    if (others.length) waiting.set(who, others)
    await next?.()
  }
  isWorking = false
}

function derive(password: string, salt: Buffer, cost: string, who: string): Promise<Buffer> {
  const [N = 0, r = 0, p = 0] = cost.split(',').map(Number)
  return inTurn(
    who,
    () =>
      new Promise<Buffer>((resolve, reject) =>
        scrypt(password.normalize('NFKC'), salt, LENGTH, { N, r, p, maxmem: 256 * r * (N + p) }, (error, key) =>
          error ? reject(error) : resolve(key),
        ),
      ),
  )
}

export async function hashPassword(password: string, who = '', cost = COST): Promise<string> {
  const salt = randomBytes(16)
  return ['scrypt', salt.toString('base64'), (await derive(password, salt, cost, who)).toString('base64'), cost].join(
    '$',
  )
}

export async function isPassword(password: string, hash: string | null, who = ''): Promise<boolean> {
  const { salt, key, cost } = partsOf(hash)
  if (password.length > LONGEST) return false
  return key.length > 0 && timingSafeEqual(await derive(password, salt, cost, who), key)
}

/** What a hash consists of; without a password, the key is empty. */
export function partsOf(hash: string | null): { salt: Buffer; key: Buffer; cost: string } {
  const [, salt = '', key = '', cost = FIRST_COST] = hash?.split('$') ?? []
  return { salt: Buffer.from(salt, 'base64'), key: Buffer.from(key, 'base64'), cost }
}

export const isOutdated = (hash: string | null): boolean => !hash?.endsWith(`$${COST}`)

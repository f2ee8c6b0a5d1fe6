import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { createAsyncQueue } from '../../src/util/async'

/** N, r and p of scrypt. Each hash carries its own, so these may rise: older hashes still work, and are renewed at the next log-in. */
const COST = '16384,8,1'
/** That of hashes which name none. */
const FIRST_COST = '16384,8,1'
const LENGTH = 32

/** One at a time: the threads that hash also write to the disk, for which every save waits. */
const queue = createAsyncQueue()

function derive(password: string, salt: Buffer, cost: string): Promise<Buffer> {
  const [N = 0, r = 0, p = 0] = cost.split(',').map(Number)
  return queue.add(
    () =>
      new Promise<Buffer>((resolve, reject) =>
        scrypt(password.normalize('NFKC'), salt, LENGTH, { N, r, p, maxmem: 256 * r * (N + p) }, (error, key) =>
          error ? reject(error) : resolve(key),
        ),
      ),
  )
}

export async function hashPassword(password: string, cost = COST): Promise<string> {
  const salt = randomBytes(16)
  return ['scrypt', salt.toString('base64'), (await derive(password, salt, cost)).toString('base64'), cost].join('$')
}

export async function isPassword(password: string, hash: string | null): Promise<boolean> {
  const [, salt, key, cost = FIRST_COST] = hash?.split('$') ?? []
  if (!salt || !key) return false
  return timingSafeEqual(await derive(password, Buffer.from(salt, 'base64'), cost), Buffer.from(key, 'base64'))
}

export const isOutdated = (hash: string | null): boolean => !hash?.endsWith(`$${COST}`)

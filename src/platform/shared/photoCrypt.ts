/**
 * Encrypts bytes with a key in text form and decrypts them again. encryptBytes packs what
 * decryptBytes needs besides the key into one array, so both must agree on the layout: byte 0 the
 * version, bytes 1 to 12 the start value, then the cipher text with its tag.
 */
const VERSION = 1
const IV_LENGTH = 12

/** 256 random bits as text. Whoever has it can read the family's photos. */
export const createPhotoKey = (): string => toBase64Url(crypto.getRandomValues(new Uint8Array(32)))

/** A version byte, the random start value, then the picture under AES-GCM, which also notices any change. */
export async function encryptBytes(plain: Uint8Array, keyText: string): Promise<Uint8Array> {
  const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH))
  const cipher = await subtle().encrypt({ name: 'AES-GCM', iv }, await importKey(keyText), plain.slice())
  const result = new Uint8Array(1 + IV_LENGTH + cipher.byteLength)
  result[0] = VERSION
  result.set(iv, 1)
  result.set(new Uint8Array(cipher), 1 + IV_LENGTH)
  return result
}

export async function decryptBytes(data: Uint8Array, keyText: string): Promise<Uint8Array> {
  // Empty data fails on the first test, since its first byte is undefined; 13 bytes would be a
  // header with nothing behind it.
  if (data[0] !== VERSION || data.length <= 1 + IV_LENGTH) throw new Error('not an encrypted photo')
  const iv = data.slice(1, 1 + IV_LENGTH)
  // Outside the try, so that a malformed key text or a page without https keeps its own error.
  const key = await importKey(keyText)
  try {
    return new Uint8Array(await subtle().decrypt({ name: 'AES-GCM', iv }, key, data.slice(1 + IV_LENGTH)))
  } catch {
    throw new Error('the photo was damaged or encrypted with another key')
  }
}

const importKey = (text: string) =>
  subtle().importKey('raw', fromBase64Url(text), 'AES-GCM', false, ['encrypt', 'decrypt'])

function subtle(): SubtleCrypto {
  if (!crypto.subtle) throw new Error('photos can only be encrypted on a page with https')
  return crypto.subtle
}

/**
 * Passes each byte as an argument, which suits a 32-byte key (43 characters without padding) but
 * not a whole photo.
 */
const toBase64Url = (bytes: Uint8Array): string =>
  btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '')
const fromBase64Url = (text: string) =>
  Uint8Array.from(atob(text.replaceAll('-', '+').replaceAll('_', '/')), (char) => char.charCodeAt(0))

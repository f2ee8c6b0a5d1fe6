/** A push address is outside input: whoever names one must not make the server call into its own network. */
import { Resolver } from 'node:dns/promises'
import { BlockList, isIP, type LookupFunction } from 'node:net'

export class RefusedAddress extends Error {}

export type Resolve = (host: string) => Promise<{ address: string; family: number }[]>

/** As far as the text tells; where a name leads is seen at each connection. */
export function isPushAddress(text: string): boolean {
  if (!URL.canParse(text)) return false
  const { protocol, hostname, username, password } = new URL(text)
  if (protocol !== 'https:' || username || password) return false
  const host = hostname.replace(/^\[|\]$|\.+$/g, '')
  return isIP(host) ? isPublic(host) : host.includes('.') && !/\.(localhost|local|internal)$/.test(host)
}

/** The connection goes to the very addresses that were checked, so a name can't lead elsewhere in between. */
export const publicLookup =
  (resolve: Resolve = askNameServers): LookupFunction =>
  (host, { all }, answer) => {
    resolve(host).then(
      (found) => {
        const [first] = found
        if (!first || !found.every(({ address }) => isPublic(address)))
          answer(new RefusedAddress('the push address leads to a private host'), [])
        else if (all) answer(null, found)
        else answer(null, first.address, first.family)
      },
      (error: Error) => answer(error, []),
    )
  }

const resolver = new Resolver({ timeout: 3000, tries: 2 })

/** Not by the system's look-up: two names for which nobody answers would hold up all others of this process for ten seconds. */
async function askNameServers(host: string): ReturnType<Resolve> {
  const [v4, v6] = await Promise.allSettled([resolver.resolve4(host), resolver.resolve6(host)])
  if (v4.status === 'rejected' && v6.status === 'rejected') throw v4.reason
  return [v4, v6].flatMap((answer, i) =>
    answer.status === 'fulfilled' ? answer.value.map((address) => ({ address, family: i ? 6 : 4 })) : [],
  )
}

const isPublic = (ip: string): boolean =>
  isIP(ip) === 4 ? !specialV4.check(ip, 'ipv4') : globalV6.check(ip, 'ipv6') && !specialV6.check(ip, 'ipv6')

const specialV4 = networks(
  'ipv4',
  '0.0.0.0/8 10.0.0.0/8 100.64.0.0/10 127.0.0.0/8 169.254.0.0/16 172.16.0.0/12 192.0.0.0/24 192.0.2.0/24 192.88.99.0/24 ' +
    '192.168.0.0/16 198.18.0.0/15 198.51.100.0/24 203.0.113.0/24 224.0.0.0/3',
)
// loopback, local and IPv4-mapped addresses all lie outside of it
const globalV6 = networks('ipv6', '2000::/3')
// tunnels, which may lead to any IPv4 address, and examples
const specialV6 = networks('ipv6', '2001::/23 2001:db8::/32 2002::/16')

function networks(family: 'ipv4' | 'ipv6', text: string): BlockList {
  const list = new BlockList()
  for (const [address = '', bits] of text.split(' ').map((network) => network.split('/')))
    list.addSubnet(address, Number(bits), family)
  return list
}

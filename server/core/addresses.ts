import type { IncomingMessage } from 'node:http';
import { BlockList, isIP } from 'node:net';
import { StartError } from './StartError';

/** A written list of addresses and networks: "127.0.0.1,10.0.0.0/8". */
export function proxiesOf(list: string): BlockList {
  const proxies = new BlockList();
  for (const entry of list.split(',').map((text) => text.trim())) {
    if (!entry) continue;
    const [address, prefix] = entry.split('/');
    try {
      if (prefix) proxies.addSubnet(address, Number(prefix), familyOf(address));
      else proxies.addAddress(address, familyOf(address));
    } catch {
      throw new StartError(`PROXY lists addresses and networks, as in 127.0.0.1,10.0.0.0/8; "${entry}" is neither.`);
    }
  }
  return proxies;
}

/** From where somebody comes. Anybody can write down forwarded addresses, so only those count that a known proxy has added. */
export function addressOf(
  { socket, headers }: Pick<IncomingMessage, 'socket' | 'headers'>,
  proxies: BlockList,
): string {
  const forwarded = String(headers['x-forwarded-for'] ?? '').split(',');
  let address = plain(socket.remoteAddress ?? '');
  while (isIP(address) && proxies.check(address, familyOf(address))) {
    const before = plain(forwarded.pop()?.trim() ?? '');
    if (!isIP(before)) break;
    address = before;
  }
  return address.includes(':') ? networkOf(address) : address;
}

const HERE = /^(|(.+\.)?localhost|127(\.\d+){3}|\[::1\])$/;
/** So Android's emulator calls this machine. Elsewhere another one may be called so: its pages must not ask here. */
const FROM_EMULATOR = '10.0.2.2';

/** Whether a page of this machine asks, or no page at all. Any other that a developer looks at could ask as well. */
export function isFromHere({ headers: { host, origin = 'file://' } }: Pick<IncomingMessage, 'headers'>): boolean {
  const urls = [`http://${host}`, origin];
  if (!urls.every((url) => URL.canParse(url))) return false;
  const [asked, from] = urls.map((url) => new URL(url).hostname);
  return (HERE.test(asked) || asked === FROM_EMULATOR) && (HERE.test(from) || from === asked);
}

const familyOf = (address: string) => (address.includes(':') ? 'ipv6' : 'ipv4');
const plain = (address: string) => address.replace(/^::ffff:(?=\d+\.)/i, '');

/** A household has one network, in which it may take any address. */
function networkOf(address: string): string {
  const [head, tail] = address.split('::');
  const first = head.split(':');
  const last = tail ? tail.split(':') : [];
  const groups = tail === undefined ? first : [...first, ...Array(8 - first.length - last.length).fill('0'), ...last];
  return groups
    .slice(0, 4)
    .map((group) => parseInt(group || '0', 16).toString(16))
    .join(':');
}

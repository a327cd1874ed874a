import type { IncomingMessage } from 'node:http';
import { BlockList, isIP } from 'node:net';
import { StartError } from './StartError';

// Addresses of clients behind trusted proxies, and which pages may use a server for developers

/** Parses a list of addresses and networks: "127.0.0.1,10.0.0.0/8". */
export function proxiesOf(list = ''): BlockList {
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

/**
 * The address from which a request reached the first of the trusted proxies. Each proxy adds the address of its sender
 * at the end of `forwarded`. A client can send false entries, so only those that a trusted proxy has added count.
 */
function senderBeforeProxies(lastSender: string, forwarded: string[], proxies: BlockList): string {
  let address = lastSender;
  while (isIP(address) && proxies.check(address, familyOf(address))) {
    const sender = withoutIPv4Prefix(forwarded.pop()?.trim() ?? '');
    if (!isIP(sender)) break;
    address = sender;
  }
  return address;
}

/** The address of a client, or its network for IPv6. */
export function addressOf(
  { socket, headers }: Pick<IncomingMessage, 'socket' | 'headers'>,
  proxies: BlockList,
): string {
  const forwarded = String(headers['x-forwarded-for'] ?? '').split(',');
  const address = senderBeforeProxies(withoutIPv4Prefix(socket.remoteAddress ?? ''), forwarded, proxies);
  const isIPv6 = address.includes(':');
  return isIPv6 ? networkOf(address) : address;
}

const LOCAL_HOST = /^(|(.+\.)?localhost|127(\.\d+){3}|\[::1\])$/;
/**
 * Android's emulator reaches this machine by this address. In another network it may belong to a different machine,
 * whose pages must not use this server.
 */
const FROM_EMULATOR = '10.0.2.2';

/**
 * Whether a request comes from a page of this machine, or from no page. Any website that a developer visits could use
 * the server otherwise.
 */
export function isFromThisMachine({
  headers: { host, origin = 'file://' },
}: Pick<IncomingMessage, 'headers'>): boolean {
  const urls = [`http://${host}`, origin];
  if (!urls.every((url) => URL.canParse(url))) return false;
  const [requestedHost, pageHost] = urls.map((url) => new URL(url).hostname);
  const isToThisMachine = LOCAL_HOST.test(requestedHost) || requestedHost === FROM_EMULATOR;
  return isToThisMachine && (LOCAL_HOST.test(pageHost) || pageHost === requestedHost);
}

const familyOf = (address: string) => (address.includes(':') ? 'ipv6' : 'ipv4');
const withoutIPv4Prefix = (address: string) => address.replace(/^::ffff:(?=\d+\.)/i, '');

/** The first 64 bits of an IPv6 address. A household has one such network and may use any address in it. */
function networkOf(address: string): string {
  // "::" means as many groups of zeros as are missing.
  const [head, tail] = address.split('::');
  const first = head.split(':');
  const last = tail ? tail.split(':') : [];
  const zeros = tail === undefined ? [] : Array(8 - first.length - last.length).fill('0');
  const networkGroups = [...first, ...zeros, ...last].slice(0, 4);
  // Parsing removes leading zeros, so that each network has only one text.
  return networkGroups.map((group) => parseInt(group || '0', 16).toString(16)).join(':');
}

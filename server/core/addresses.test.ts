/*
 * Checks which address the server ascribes to a client, and which requests it takes for those of
 * this machine. Socket addresses and `x-forwarded-for` headers go through `proxiesOf` and
 * `addressOf`, while `host` and `origin` go to `isFromThisMachine`. Plain objects serve as
 * requests, so no connection is opened.
 */
import type { Socket } from 'node:net';
import { expect, it } from 'vitest';
import { addressOf, isFromThisMachine, proxiesOf } from './addresses';

it.each([
  ['a player without a proxy', '203.0.113.7', undefined, '203.0.113.7'],
  ['a player who claims another address', '203.0.113.7', '198.51.100.1', '203.0.113.7'],
  ['a player behind the proxy', '127.0.0.1', '203.0.113.7', '203.0.113.7'],
  [
    'a player behind the proxy who claims another address',
    '::ffff:127.0.0.1',
    '198.51.100.1, 203.0.113.7',
    '203.0.113.7',
  ],
  ['a player behind two proxies', '127.0.0.1', '203.0.113.7, 10.1.2.3', '203.0.113.7'],
  ['a player whose proxy sends no address', '127.0.0.1', undefined, '127.0.0.1'],
  ['a player with an invalid address from the proxy', '127.0.0.1', 'unknown', '127.0.0.1'],
  ['one IPv6 address of a household', '2001:db8::7', undefined, '2001:db8:0:0'],
  ['another IPv6 address of the household', '2001:db8:0:0:1:2:3:4', undefined, '2001:db8:0:0'],
])('finds the address of %s', (_who, remoteAddress, forwarded, expected) => {
  const request = { socket: { remoteAddress } as Socket, headers: { 'x-forwarded-for': forwarded } };
  expect(addressOf(request, proxiesOf('127.0.0.1, 10.0.0.0/8'))).toBe(expected);
});

// A name is not an IP address, and 99 exceeds the 32 bits of an IPv4 prefix.
it.each(['localhost', '10.0.0.0/99'])('reports the invalid proxy %s', (proxy) => {
  expect(() => proxiesOf(proxy)).toThrow(`"${proxy}" is neither`);
});

it.each([
  ['the page of this server', 'localhost:8081', 'http://127.0.0.1:8080', true],
  ['a program without a page', '127.0.0.1:8081', undefined, true],
  ['an app', 'localhost:8081', 'file://', true],
  ["the page of this server in Android's emulator", '10.0.2.2:8081', 'http://10.0.2.2:8080', true],
  ['a page of another machine', 'localhost:8081', 'http://10.0.2.2:8080', false],
  ['a name that looks like an address', 'localhost:8081', 'http://127.example.com', false],
  ['a foreign page', 'localhost:8081', 'https://example.com', false],
  ['a page that hides its origin', 'localhost:8081', 'null', false],
  ['a foreign name that leads to this machine', 'example.com:8081', undefined, false],
])('recognises requests from pages of this machine: %s', (_who, host, origin, expected) => {
  expect(isFromThisMachine({ headers: { host, origin } })).toBe(expected);
});

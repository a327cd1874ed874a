import type { Socket } from 'node:net';
import { expect, it } from 'vitest';
import { addressOf, isFromThisMachine, proxiesOf } from './addresses';

it.each([
  ['somebody without a proxy', '203.0.113.7', undefined, '203.0.113.7'],
  ['who claims another address', '203.0.113.7', '198.51.100.1', '203.0.113.7'],
  ['behind the proxy', '127.0.0.1', '203.0.113.7', '203.0.113.7'],
  ['behind it, who claims another', '::ffff:127.0.0.1', '198.51.100.1, 203.0.113.7', '203.0.113.7'],
  ['behind two proxies', '127.0.0.1', '203.0.113.7, 10.1.2.3', '203.0.113.7'],
  ['whose proxy says nothing', '127.0.0.1', undefined, '127.0.0.1'],
  ['who claims nonsense', '127.0.0.1', 'unknown', '127.0.0.1'],
  ['one address of a household', '2001:db8::7', undefined, '2001:db8:0:0'],
  ['another one', '2001:db8:0:0:1:2:3:4', undefined, '2001:db8:0:0'],
])('finds the address of %s', (_who, remoteAddress, forwarded, expected) => {
  const request = { socket: { remoteAddress } as Socket, headers: { 'x-forwarded-for': forwarded } };
  expect(addressOf(request, proxiesOf('127.0.0.1, 10.0.0.0/8'))).toBe(expected);
});

it.each(['localhost', '10.0.0.0/99'])('reports the invalid proxy %s', (proxy) => {
  expect(() => proxiesOf(proxy)).toThrow(`"${proxy}" is neither`);
});

it.each([
  ['the own page', 'localhost:8081', 'http://127.0.0.1:8080', true],
  ['no page', '127.0.0.1:8081', undefined, true],
  ['an app', 'localhost:8081', 'file://', true],
  ["the own page in Android's emulator", '10.0.2.2:8081', 'http://10.0.2.2:8080', true],
  ['one of a machine that is called so elsewhere', 'localhost:8081', 'http://10.0.2.2:8080', false],
  ['one whose name looks like an address', 'localhost:8081', 'http://127.example.com', false],
  ['a page of somebody else', 'localhost:8081', 'https://example.com', false],
  ['one that hides where it comes from', 'localhost:8081', 'null', false],
  ['one whose name leads here', 'example.com:8081', undefined, false],
])('recognises requests from pages of this machine: %s', (_who, host, origin, expected) => {
  expect(isFromThisMachine({ headers: { host, origin } })).toBe(expected);
});

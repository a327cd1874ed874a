/*
 * Checks the login limits through a real `GameServer`, started anew before each test with limits
 * switched on. `enter` turns a login into one comparable value, an account name or a refusal
 * number, so that whole series of attempts can be compared as arrays. The clock stands still
 * unless a test moves it, so counters do not fall in between and exact counts can be expected.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { HOUR } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Connection } from './Connection';
import { GameServer } from './GameServer';
import type { Login } from './Logins';
import { hashPassword, type Secret } from './passwords';
import { Refusal } from './Refusal';
import { keepSession } from './sessions';
import { FIRST_UID } from './uids';

const WRONG_PASSWORD = 4;
const TOO_MANY_TRIES_TEXT = 1106139;

let server: GameServer;

beforeEach(async () => {
  server = await GameServer.start({ limits: true });
  // Only the clocks are faked. Real timers keep running, because hashing and the pauses between
  // renewed hashes are asynchronous and would otherwise hang.
  vi.useFakeTimers({ toFake: ['Date', 'performance'] });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

/** Returns the player's account, or the reason why the login is refused. */
function enter(
  address: string,
  passport: string,
  password: string,
  isKnown = false,
  hashed?: Secret,
  session = '',
): string | number {
  try {
    return server.login({ address } as Connection, { passport, password, isKnown } as Login, session, hashed).record
      .account;
  } catch (error) {
    // An error that is no `Refusal` has no `errno`, so it yields undefined and fails the
    // expectation.
    return (error as Refusal).errno;
  }
}

it('limits wrong passwords, allows more with time, and never locks the owner out', () => {
  expect(enter('home', 'livia', 'secret')).toBe('livia');
  const guesses = () => Array.from({ length: 12 }, () => enter('elsewhere', 'livia', 'guess'));
  const refusals = (wrong: number) => [
    ...Array(wrong).fill(WRONG_PASSWORD),
    ...Array(12 - wrong).fill(TOO_MANY_TRIES_TEXT),
  ];
  expect(guesses()).toEqual(refusals(10));
  expect(enter('home', 'livia', 'secret')).toBe('livia');
  // `guess` regains 1/20 per second: after 60 seconds the count falls from 10 to 7, which leaves
  // room for 3.
  vi.advanceTimersByTime(60_000);
  expect(guesses()).toEqual(refusals(3));
});

it('hashes only as many simultaneous guesses as the limit allows, so that other players need not wait', async () => {
  enter('home', 'livia', 'secret');
  const request = { passport: 'livia', password: 'guess' } as Login;
  const connection = { address: 'elsewhere', isOpen: true } as Connection;
  const guess = async () => {
    // `hashFor` rejects when the limit is reached before the password's turn comes. That counts as
    // not hashed.
    const hashed = await server.logins.hashFor(connection, request, '').catch(() => undefined);
    enter('elsewhere', 'livia', 'guess', false, hashed);
    return !!hashed;
  };
  const isHashed = await Promise.all(Array.from({ length: 40 }, guess));
  expect(isHashed.filter(Boolean).length).toBeLessThan(15);
});

it('allows logins after the clock has been set back', () => {
  expect(enter('home', 'livia', 'secret')).toBe('livia');
  expect(enter('home', 'livia', 'guess')).toBe(WRONG_PASSWORD);
  // Moves `Date` but not `performance.now`. If `Limits` used `Date`, 3600 negative seconds at 10
  // per second would add 36,000 to the `login` count.
  vi.setSystemTime(Date.now() - HOUR * 1000);
  expect([enter('home', 'livia', 'secret'), enter('home', 'marcus', 'secret')]).toEqual(['livia', 'marcus']);
});

it('lets a player reconnect although others at his address have reached the limit', () => {
  enter('school', 'livia', 'secret');
  const token = 'her token';
  keepSession(server.playerByUid(FIRST_UID)!, token);
  // Three guesses for each of 50 names stay below the 10 of `guess`, so it is the address's limit
  // of 100 wrong passwords that fills up.
  for (let i = 0; i < 150; i++) enter('school', `livia${i % 50}`, 'guess', true);
  expect(enter('school', 'livia', 'secret')).toBe(TOO_MANY_TRIES_TEXT);
  expect(enter('school', 'livia', 'secret', false, undefined, token)).toBe('livia');
});

it('refuses an unknown account in the form for existing ones, and creates it in the other form', () => {
  expect(enter('home', 'livai', 'secret', true)).toBe(Text.NO_SUCH_ACCOUNT);
  expect(enter('home', 'livai', 'secret')).toBe('livai');
  expect(enter('home', 'livai', 'secret', true)).toBe('livai');
});

it('lets five hundred players of one address reconnect at once', () => {
  // The same hash for all accounts, since hashing is slow on purpose.
  const secret = hashPassword('x');
  const logIn = (name: string) => enter('school', name, 'x', false, secret);
  const names = Array.from({ length: 60 }, (_, i) => `player${i}`);
  expect(names.map(logIn)).toEqual(names);
  // Together 560 logins, below the 600 of `login`. A player enters at most 10 times, below the 30
  // of `entry`.
  const again = Array.from({ length: 500 }, (_, i) => names[i % names.length]);
  expect(again.map(logIn)).toEqual(again);
});

import { createHmac, randomBytes, scrypt, type ScryptOptions, scryptSync, timingSafeEqual } from 'node:crypto';
import { availableParallelism } from 'node:os';
import { promisify } from 'node:util';
import { ByAddress } from './ByAddress';

/** What an account has instead of its password. */
export interface Secret {
  /** With what it costs to try a password behind it. */
  salt: string;
  hash: string;
}

const COST = 16_384;
/** Of accounts that have just been made, or are older than the costs beside their salts. */
const FIRST_COST = 1024;
const LENGTH = 32;

const costOf = (salt: string) => Number(salt.split(':')[1] ?? FIRST_COST);
const optionsOf = (salt: string): ScryptOptions => ({ N: costOf(salt), r: 8, p: 1 });
const scryptLater = promisify<string, string, number, ScryptOptions, Buffer>(scrypt);
const newSalt = (cost = COST) => `${randomBytes(16).toString('hex')}:${cost}`;

/** For a new account, until there is time for more: hundreds may come at once. */
export const firstSalt = (): string => newSalt(FIRST_COST);

export const isSame = (one: Secret, other: Secret): boolean =>
  timingSafeEqual(Buffer.from(one.hash, 'hex'), Buffer.from(other.hash, 'hex'));
export const isCheap = ({ salt }: Secret): boolean => costOf(salt) < COST;

export function hashPassword(password: string, salt = newSalt()): Secret {
  return { salt, hash: scryptSync(password, salt, LENGTH, optionsOf(salt)).toString('hex') };
}

const KEY = randomBytes(32);

/** By which this process knows a password again at once. It is worth nothing elsewhere, and never written down. */
export const markOf = (password: string): string => createHmac('sha256', KEY).update(password).digest('base64');

/** Node has four threads for such work, and what is saved must not wait for hundreds who come at once. */
const LANES = availableParallelism() > 3 ? 3 : 2;
const waiting = new ByAddress<{ payer: string; begin: () => void }>();
let busy = 0;

/** The same, while others are answered. Fails when it is no longer wanted as soon as its time comes. */
export async function hash(password: string, address = '', salt = newSalt(), isWanted = () => true): Promise<Secret> {
  await new Promise<void>((begin) => {
    waiting.add({ payer: address, begin });
    goOn();
  });
  try {
    if (!isWanted()) throw new Error('too many passwords are tried');
    return { salt, hash: (await scryptLater(password, salt, LENGTH, optionsOf(salt))).toString('hex') };
  } finally {
    busy--;
    goOn();
  }
}

function goOn(): void {
  for (const next of waiting) {
    if (busy === LANES) return;
    waiting.delete(next);
    busy++;
    next.begin();
  }
}

import { createHmac, randomBytes, scrypt, type ScryptOptions, scryptSync, timingSafeEqual } from 'node:crypto';
import { availableParallelism } from 'node:os';
import { promisify } from 'node:util';
import { AddressQueue } from './AddressQueue';

/** What is stored in place of a password. */
export interface Secret {
  /** Random text, followed by the cost of the hash: "salt:cost". */
  salt: string;
  hash: string;
}

const FULL_COST = 16_384;
/** Cost of the password hash for new accounts, and for old ones whose salt contains no cost. */
const FIRST_COST = 1024;
const HASH_BYTES = 32;

const costOf = (salt: string) => Number(salt.split(':')[1] ?? FIRST_COST);
const optionsOf = (salt: string): ScryptOptions => ({ N: costOf(salt), r: 8, p: 1 });
const scryptAsync = promisify<string, string, number, ScryptOptions, Buffer>(scrypt);
const newSalt = (cost = FULL_COST) => `${randomBytes(16).toString('hex')}:${cost}`;

/** A salt for a cheap hash. Hundreds of accounts may be created at once, so the expensive hash is computed later. */
export const firstSalt = (): string => newSalt(FIRST_COST);

export const isSameHash = (one: Secret, other: Secret): boolean =>
  timingSafeEqual(Buffer.from(one.hash, 'hex'), Buffer.from(other.hash, 'hex'));
export const isCheap = ({ salt }: Secret): boolean => costOf(salt) < FULL_COST;

export function hashPassword(password: string, salt = newSalt()): Secret {
  return { salt, hash: scryptSync(password, salt, HASH_BYTES, optionsOf(salt)).toString('hex') };
}

const DIGEST_KEY = randomBytes(32);

/**
 * A digest by which this process recognises a password without hashing it again. The digest is useless in any other
 * process, and is never saved.
 */
export const digestOf = (password: string): string =>
  createHmac('sha256', DIGEST_KEY).update(password).digest('base64');

/**
 * Most passwords that are hashed at the same time. Node has four threads for such work, and saving must not wait for
 * hundreds of logins.
 */
const MAX_PARALLEL = availableParallelism() > 3 ? 3 : 2;
const waiting = new AddressQueue<{ payer: string; begin: () => void }>();
/** Number of passwords that are being hashed. */
let busy = 0;

/** Like `hashPassword`, but in the background. Fails if `isWanted` returns false when the password's turn has come. */
export async function hashInBackground(
  password: string,
  address = '',
  salt = newSalt(),
  isWanted = () => true,
): Promise<Secret> {
  await waitForTurn(address);
  try {
    if (!isWanted()) throw new Error('too many passwords are tried');
    return { salt, hash: (await scryptAsync(password, salt, HASH_BYTES, optionsOf(salt))).toString('hex') };
  } finally {
    endTurn();
  }
}

/** Resolves when a password of this address may be hashed. `endTurn` must be called after that. */
const waitForTurn = (address: string) =>
  new Promise<void>((begin) => {
    waiting.add({ payer: address, begin });
    startWaiting();
  });

function endTurn(): void {
  busy--;
  startWaiting();
}

/** Begins to hash the next passwords, as far as `MAX_PARALLEL` allows. */
function startWaiting(): void {
  for (const next of waiting) {
    if (busy === MAX_PARALLEL) return;
    waiting.delete(next);
    busy++;
    next.begin();
  }
}

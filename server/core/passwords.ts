import { randomBytes, scrypt, type ScryptOptions, scryptSync, timingSafeEqual } from 'node:crypto';

/** What an account has instead of its password. */
export interface Secret {
  /** With what it costs to try a password behind it. */
  salt: string;
  hash: string;
}

const COST = 16_384;
/** Of accounts that are older than the costs beside their salts. */
const FIRST_COST = 1024;
const LENGTH = 32;

const costOf = (salt: string) => Number(salt.split(':')[1] ?? FIRST_COST);
const optionsOf = (salt: string): ScryptOptions => ({ N: costOf(salt), r: 8, p: 1 });
const newSalt = () => `${randomBytes(16).toString('hex')}:${COST}`;

export const isSame = (one: Secret, other: Secret): boolean =>
  timingSafeEqual(Buffer.from(one.hash, 'hex'), Buffer.from(other.hash, 'hex'));
export const isCheap = ({ salt }: Secret): boolean => costOf(salt) < COST;

export function hashNow(password: string, salt = newSalt()): Secret {
  return { salt, hash: scryptSync(password, salt, LENGTH, optionsOf(salt)).toString('hex') };
}

/** Node has four threads for such work, and what is saved must not wait for hundreds who come at once. */
const lanes: Promise<unknown>[] = [Promise.resolve(), Promise.resolve()];
let next = 0;

/** The same, while others are answered. Fails when it is no longer wanted as soon as its time comes. */
export function hash(password: string, salt = newSalt(), isWanted = () => true): Promise<Secret> {
  const lane = next++ % lanes.length;
  const hashed = lanes[lane].then(
    () =>
      new Promise<Secret>((resolve, reject) => {
        if (!isWanted()) throw new Error('too many passwords are tried');
        scrypt(password, salt, LENGTH, optionsOf(salt), (error, key) =>
          error ? reject(error) : resolve({ salt, hash: key.toString('hex') }),
        );
      }),
  );
  lanes[lane] = hashed.catch(() => {});
  return hashed;
}

import { setTimeout as pause } from 'node:timers/promises';
import { digestOf, firstSalt, hashInBackground, hashPassword, isCheap, isSameHash, type Secret } from './passwords';
import type { Account, Store } from './Store';

/** Milliseconds between the new password hashes of two accounts. */
const BETWEEN_RENEWALS_MS = 200;

/**
 * Checks the passwords of accounts. Hashing is slow on purpose, so that nobody can try many passwords. These steps keep
 * logins fast all the same:
 *
 * - `hashFor` hashes the password in the background, before the login has its turn. Then `isRight` only compares.
 * - A password that was right once is recognised by its digest until the server stops.
 * - A new account gets a cheap hash, which is computed quickly but protects the password less. `replaceCheapHash`
 *   replaces it later.
 */
export class PasswordChecks {
  /** By uid, the digest (`digestOf`) of a password that was right, so that later logins need not hash it again. */
  private readonly provenPasswords = new Map<number, string>();
  /** Resolves when all cheap hashes so far are replaced. */
  private renewals = Promise.resolve();

  constructor(private readonly store: Store) {}

  /**
   * Hashes a password before the login, while other requests are answered. A client that continues its session, or
   * whose password was right since the server's start, need not wait. Fails if `isWanted` returns false when the
   * password's turn has come.
   */
  async hashFor(
    name: string,
    password: string,
    session: string,
    address?: string,
    isWanted?: () => boolean,
  ): Promise<Secret> {
    const account = this.store.accountOf(name);
    // `replaceCheapHash` will hash the sent password for the account, so that password must be checked.
    const isTrusted = () => !isCheap(account!) && this.store.isInSession(name, session);
    // `isRight` accepts the saved hash.
    if (account && (this.isProven(account, password) || isTrusted())) return { salt: account.salt, hash: account.hash };

    // If the account is unknown, the login saves this hash with the new account.
    const salt = account?.salt ?? firstSalt();
    const secret = await hashInBackground(password, address, salt, isWanted);
    const isRight = account && isSameHash(secret, account);
    if (isRight) this.noteProven(account, password);
    return secret;
  }

  /** Whether this is the account's password. `hashed` is the result of `hashFor`. */
  isRight(account: Account, password: string, hashed?: Secret): boolean {
    if (this.isProven(account, password)) return true;
    // The account's hash may have been replaced since `hashed` was computed.
    const isUsable = hashed?.salt === account.salt;
    return isSameHash(isUsable ? hashed : hashPassword(password, account.salt), account);
  }

  /** Whether this password was right at an earlier login since the server's start. */
  private isProven({ uid }: Account, password: string): boolean {
    return this.provenPasswords.get(uid) === digestOf(password);
  }

  private noteProven({ uid }: Account, password: string): void {
    this.provenPasswords.set(uid, digestOf(password));
  }

  /**
   * Replaces the cheap hash of the account `name` by an expensive one, when those of earlier accounts are done.
   * `password` is the right one. If it fails, the next login tries again.
   */
  replaceCheapHash(name: string, account: Account, password: string): void {
    this.noteProven(account, password);
    this.renewals = this.renewals.then(() => this.renewHash(name, password)).catch(() => {});
  }

  private async renewHash(name: string, password: string): Promise<void> {
    const hasCheapHash = () => this.store.isOpen && isCheap(this.store.accountOf(name)!);
    if (!hasCheapHash()) return;
    // The pause keeps logins from being delayed.
    await pause(BETWEEN_RENEWALS_MS, undefined, { ref: false });
    const secret = await hashInBackground(password);
    // The server may have been closed meanwhile.
    if (hasCheapHash()) this.store.saveSecret(name, secret);
  }
}

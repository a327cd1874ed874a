import { storage } from '../engine/Storage';

const MADE_ACCOUNTS = 'MADE_ACCOUNTS';
/** Format of "account password" for automatically created accounts. Players may type the password in small letters. */
const CREATED_FORMAT = /^\d{8} [b-z]{8}$/i;

/** Accounts registered since the page was opened. The server creates them at their first login. */
const newAccounts = new Map<string, string>();
/** Account and password last entered in the form. Deleted when the player logs out. */
let lastTyped = { account: '', password: '' };

/**
 * Automatically created accounts with their passwords. The device saves these passwords, because players cannot
 * remember random letters and use them nowhere else. Passwords that a player has chosen are never saved here.
 */
export const madeAccounts = (): Record<string, string> => storage.getJson(MADE_ACCOUNTS) ?? {};

/** Saves a created account. Returns false if the device can keep it only until the page is closed. */
export function keepMadeAccount(account: string, password: string): boolean {
  return storage.setJson(MADE_ACCOUNTS, { ...madeAccounts(), [account]: password });
}

/** Returns the random password of an account that this device has created. Empty for other accounts. */
export function madePassword(account: string): string {
  const made = madeAccounts();
  return Object.hasOwn(made, account) ? made[account] : '';
}

/**
 * Returns the password that the form fills in. After a lost connection the player can log in with one tap, even if the
 * browser saves no passwords.
 */
export function knownPassword(account: string): string {
  return madePassword(account) || (lastTyped.account === account ? lastTyped.password : '');
}

/**
 * Remembers what the player has typed, and returns the password in the spelling that the server has stored. `isKnown`
 * is false if the account was created on this device, so that the server may not know it yet.
 */
export function takeTyped(account: string, typed: string, isNew: boolean): { password: string; isKnown: boolean } {
  const isRandomPassword = CREATED_FORMAT.test(`${account} ${typed}`);
  const password = isRandomPassword ? typed.toUpperCase() : typed;
  lastTyped = { account, password };
  if (isNew) newAccounts.set(account, password);
  const passwordsOfNewAccount = [newAccounts.get(account), madePassword(account)];
  return { password, isKnown: !passwordsOfNewAccount.includes(password) };
}

/** Deletes the typed password at a logout, because the next player on a shared device may be another person. */
export function forgetTyped(): void {
  lastTyped = { account: '', password: '' };
}

import { storage } from '../engine/Storage';

const MADE_ACCOUNTS = 'MADE_ACCOUNTS';
/** What the game makes: anybody may write it in small letters. */
const MADE = /^\d{8} [b-z]{8}$/i;

/** Registered since the page was opened: until their owner enters, no server knows them. */
const registered = new Map<string, string>();
/** The last one that was typed, while its owner is there. */
let typed = { account: '', password: '' };

/**
 * What the game has made: account and password. Nobody knows such a password by heart, and it opens nothing else,
 * so the device keeps it, whatever the browser does. One that a person has chosen never comes here.
 */
export const madeAccounts = (): Record<string, string> => storage.getJson(MADE_ACCOUNTS) ?? {};

/** Answers whether the device keeps it; otherwise it is there until the page is closed. */
export function keepMadeAccount(account: string, password: string): boolean {
  return storage.setJson(MADE_ACCOUNTS, { ...madeAccounts(), [account]: password });
}

export function madePassword(account: string): string {
  const made = madeAccounts();
  return Object.hasOwn(made, account) ? made[account] : '';
}

/** What the form fills in: whoever only lost the line comes back with one tap, also where the browser keeps no passwords. */
export function knownPassword(account: string): string {
  return madePassword(account) || (typed.account === account ? typed.password : '');
}

/** Answers the password as the server knows it, and whether the account may be one that it does not know yet. */
export function takeTyped(account: string, written: string, isNew: boolean): { password: string; mayBeNew: boolean } {
  const password = MADE.test(`${account} ${written}`) ? written.toUpperCase() : written;
  typed = { account, password };
  if (isNew) registered.set(account, password);
  return { password, mayBeNew: [registered.get(account), madePassword(account)].includes(password) };
}

/** Its owner has left by himself: on a shared device the next one may be somebody else. */
export function forgetTyped(): void {
  typed = { account: '', password: '' };
}

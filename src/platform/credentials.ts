import { storage } from '../engine/Storage';

const MADE_ACCOUNTS = 'MADE_ACCOUNTS';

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

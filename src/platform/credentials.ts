import { report } from '../engine/report';
import { storage } from '../engine/Storage';

const MADE_ACCOUNTS = 'MADE_ACCOUNTS';

interface PasswordCredentialData {
  id: string;
  password?: string;
  name?: string;
}

type PasswordStore = CredentialsContainer & {
  get(options: { password: true; mediation: 'silent' }): Promise<PasswordCredentialData | null>;
};
type MakeCredential = new (data: PasswordCredentialData) => Credential;

/** The browser's own store of passwords. Some have none, and none keeps what its owner has not agreed to. */
function store(): { container: PasswordStore; make: MakeCredential } | null {
  const make = (globalThis as { PasswordCredential?: MakeCredential }).PasswordCredential;
  const container = globalThis.navigator?.credentials as PasswordStore | undefined;
  return make && container ? { container, make } : null;
}

/** `entry` names it in the store's own list. */
export function keepPassword(entry: string, account: string, password: string): void {
  const found = store();
  if (!found || !account || !password) return;
  found.container
    .store(new found.make({ id: account, password, name: entry }))
    .catch(() => report('the password was not kept'));
}

export async function keptPassword(account: string): Promise<string> {
  try {
    const kept = await store()?.container.get({ password: true, mediation: 'silent' });
    return kept?.id === account ? (kept.password ?? '') : '';
  } catch {
    return '';
  }
}

/**
 * What the game has made: account and password. Nobody knows such a password by heart, and it opens nothing else,
 * so the device keeps it, whatever the browser does. One that a person has chosen never comes here.
 */
export const madeAccounts = (): Record<string, string> => storage.getJson(MADE_ACCOUNTS) ?? {};

export function keepMadeAccount(account: string, password: string): void {
  storage.setJson(MADE_ACCOUNTS, { ...madeAccounts(), [account]: password });
}

export function madePassword(account: string): string {
  const made = madeAccounts();
  return Object.hasOwn(made, account) ? made[account] : '';
}

import { report } from '../engine/report';

interface PasswordCredentialData {
  id: string;
  password?: string;
  name?: string;
}

type PasswordStore = CredentialsContainer & {
  get(options: { password: true; mediation: 'silent' }): Promise<PasswordCredentialData | null>;
};
type MakeCredential = new (data: PasswordCredentialData) => Credential;

/** The browser's own store of passwords. Without one nothing is kept. */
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

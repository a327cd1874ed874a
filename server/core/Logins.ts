import { Text } from '../../src/core/texts';
import type { Request } from '../../src/proto/Proto';
import type { Connection } from './Connection';
import type { Limits } from './Limits';
import type { Secret } from './passwords';
import type { Player } from './Player';
import { need, refuse } from './Refusal';
import type { Store } from './Store';

export type Login = Request<'ProtoPlayer_PlayerLoginReq'>;

const MAX_ACCOUNT_LETTERS = 64;
const isAccount = (name: string) => name.length > 0 && name.length <= MAX_ACCOUNT_LETTERS;
const WRONG_PASSWORD_TEXT = 4;
const TOO_MANY_TRIES_TEXT = 1106139;

/** Decides who may log in: checks the passwords, and limits how often an address or an account can try. */
export class Logins {
  constructor(
    private readonly limits: Limits,
    private readonly store: Store,
    /** Server seconds. */
    private readonly now: () => number,
  ) {}

  /**
   * Returns the player who logs in from this address, or throws a refusal. A client that reconnects passes its token as
   * `session`. `hashed` is the result of `hashFor`.
   */
  enter(address: string, request: Login, session: string, hashed?: Secret): Player {
    const account = request.passport.trim();
    const { limits, store } = this;
    need(isAccount(account), WRONG_PASSWORD_TEXT);
    // A client that reconnects is not limited: otherwise other clients of its address could keep it out.
    const hasReconnected = store.isInSession(account, session);
    if (!hasReconnected)
      need(limits.allow('login', address) && this.mayTryPassword(address, account), TOO_MANY_TRIES_TEXT);

    const isNewAccount = !store.accountOf(account);
    if (isNewAccount && isForExistingAccount(request)) {
      // An unknown name counts like a wrong password.
      this.countWrongPassword(address, account);
      refuse(Text.NO_SUCH_ACCOUNT);
    }
    if (isNewAccount) need(limits.allow('newAccount', address), TOO_MANY_TRIES_TEXT);

    // Creates the account if it is new. Returns null for a wrong password.
    const player = store.login(account, request.password, Math.floor(this.now()), hashed);
    if (!player) {
      this.countWrongPassword(address, account);
      refuse(WRONG_PASSWORD_TEXT);
    }
    // Logins with the right password are limited too, for each player.
    need(limits.allow('entry', player.uid), TOO_MANY_TRIES_TEXT);
    return player;
  }

  private mayTryPassword(address: string, account: string): boolean {
    return this.limits.hasRoom('guess', `${address} ${account}`) && this.limits.hasRoom('wrongPassword', address);
  }

  private countWrongPassword(address: string, account: string): void {
    this.limits.allow('guess', `${address} ${account}`);
    this.limits.allow('wrongPassword', address);
  }

  /**
   * Hashes the password before `enter`, while other requests are answered. Returns undefined if `enter` will refuse
   * anyway, or if limits are switched off: tests then move the clock faster than a password is hashed.
   */
  async hashFor(connection: Connection, { passport, password }: Login, session: string): Promise<Secret | undefined> {
    const account = passport.trim();
    const mayLogIn = () => this.mayLogIn(connection, account, session);
    if (!this.limits.enforced || !mayLogIn()) return undefined;
    // `mayLogIn` is checked again before hashing: of thousands of logins sent at once only the first are hashed, and
    // other players need not wait for the rest.
    return this.store.passwords.hashFor(account, password, session, connection.address, mayLogIn);
  }

  /** Whether `enter` is going to check the password. A client that continues its session is not limited. */
  private mayLogIn({ isOpen, address }: Connection, account: string, session: string): boolean {
    if (!isOpen || !isAccount(account)) return false;
    const { limits, store } = this;
    const isWithinLimits =
      limits.hasRoom('login', address) &&
      this.mayTryPassword(address, account) &&
      (!!store.accountOf(account) || limits.hasRoom('newAccount', address));
    return isWithinLimits || store.isInSession(account, session);
  }
}

/** Whether a login must not create an account, because it comes from the form for existing accounts. */
function isForExistingAccount({ isKnown, otherParam }: Login): boolean {
  // Clients that were loaded before an update of the game set `otherParam` instead of `isKnown`.
  return isKnown || otherParam === 'known';
}

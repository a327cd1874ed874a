import type { Connection } from '../core/Connection';
import type { GameServer } from '../core/GameServer';
import type { Login } from '../core/Logins';
import type { Player } from '../core/Player';

/** Returns the player of an account, which is created at its first login. No connection is opened. */
export function logInAs(server: GameServer, passport: string, password = 'secret'): Player {
  return server.login({ address: '' } as Connection, { passport, password } as Login);
}

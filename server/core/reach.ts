import { tryStep, afterSuccess } from './atOnce';
import { Context } from './Context';
import type { GameServer } from './GameServer';
import { addFollowingChanges } from './handlers';
import type { Player } from './Player';

/** Changes the state of a player who did not request it. If he is online, the changes are pushed to him. */
export function changePlayer<T>(server: GameServer, player: Player, change: (context: Context) => T): T {
  const context = new Context(server, player);
  const connection = [...server.everyone].find((candidate) => candidate.player === player);
  const pushChanges = () => {
    if (!connection) return;
    addFollowingChanges(context);
    for (const { name, body } of context.pushes) connection.push(name, body);
  };
  try {
    return change(context);
  } finally {
    // What `change` has done before an error stays, so it is pushed too. Within a larger change, this waits until all of
    // that has succeeded.
    afterSuccess(() => void tryStep(server, pushChanges));
  }
}

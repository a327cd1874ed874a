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
    if (connection) addFollowingChanges(context);
    for (const { name, body } of [...context.before, ...context.after]) connection?.push(name, body);
  };
  try {
    return change(context);
  } finally {
    // What `change` has done before an error stays, unless an outer change is rolled back. So it is pushed as well.
    afterSuccess(() => void tryStep(server, pushChanges));
  }
}

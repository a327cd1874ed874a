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
    // Also after an error, because what `change` has done before it stays. As part of a larger change, the messages wait
    // until all of that has succeeded.
    afterSuccess(() => void tryStep(server, pushChanges));
  }
}

import { tryStep, afterSuccess } from './atOnce';
import { Context } from './Context';
import type { GameServer } from './GameServer';
import { sendAfterAnswer } from './handlers';
import type { Player } from './Player';

/** Changes the state of a player who did not request it. If he is online, the changes are pushed to him. */
export function changePlayer<T>(server: GameServer, player: Player, change: (context: Context) => T): T {
  const context = new Context(server, player);
  const connection = [...server.everyone].find((candidate) => candidate.player === player);
  try {
    return change(context);
  } finally {
    const push = () => {
      // Adds what else has changed for him, such as his tasks.
      if (connection) sendAfterAnswer(context);
      for (const { name, body } of [...context.before, ...context.after]) connection?.push(name, body);
    };
    afterSuccess(() => void tryStep(server, push));
  }
}

import { tryStep, afterSuccess } from './atOnce';
import { Context } from './Context';
import type { GameServer } from './GameServer';
import { sendAfterAnswer } from './handlers';
import type { Player } from './Player';

/** Changes something of a player that he did not ask for. He hears of it at once if he is there. */
export function changePlayer<T>(server: GameServer, player: Player, change: (context: Context) => T): T {
  const context = new Context(server, player);
  const line = [...server.everyone].find((one) => one.player === player);
  try {
    return change(context);
  } finally {
    const tell = () => {
      if (line) sendAfterAnswer(context);
      for (const { name, body } of [...context.before, ...context.after]) line?.push(name, body);
    };
    afterSuccess(() => void tryStep(server, tell));
  }
}

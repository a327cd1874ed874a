import { attributes, change, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { daily } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { afterEach } from '../core/handlers';
import type { Player } from '../core/Player';
import { reach } from '../core/reach';
import { owned } from '../player/rewards';
import { row } from '../core/tables';

// How much food a player may bring home from the wide land in a day depends on his level; the client shows it.

const FOOD_GATHERED = 20192;

function beginDay(context: Context): void {
  const counts = daily(context.player, context.now);
  if (counts.fieldFood) return;
  counts.fieldFood = 1;
  change(context, FOOD_GATHERED, -owned(context.player, FOOD_GATHERED));
}
afterEach(beginDay);

export function countFood(server: GameServer, player: Player, amount: number): void {
  reach(server, player, (context) => {
    beginDay(context);
    change(context, FOOD_GATHERED, amount);
  });
}

/** Also for those who have not been there today. */
export function foodRoom(server: GameServer, player: Player): number {
  reach(server, player, beginDay);
  const most = row('USERLV', attributes(player)[LEVEL])?.foodMax;
  return most ? most - owned(player, FOOD_GATHERED) : Infinity;
}

import { attributesOf, changeAttribute, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { afterEachReply } from '../core/handlers';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { countInBag } from '../player/rewards';
import { row } from '../core/tables';

// The food that a player can gather on the field map in a day is limited by his level. The client shows the amount.

/** Id of the player's attribute that counts the food gathered today. */
const FOOD_GATHERED = 20192;

/** Sets the food gathered today back to 0 once a day. */
function resetOnNewDay(context: Context): void {
  const counts = dailyCountsOf(context.player, context.now);
  const isReset = !!counts.fieldFood;
  if (isReset) return;
  counts.fieldFood = 1;
  changeAttribute(context, FOOD_GATHERED, -countInBag(context.player, FOOD_GATHERED));
}
afterEachReply(resetOnNewDay);

export function countFood(server: GameServer, player: Player, amount: number): void {
  changePlayer(server, player, (context) => {
    resetOnNewDay(context);
    changeAttribute(context, FOOD_GATHERED, amount);
  });
}

/** Food that the player may still gather today. The count of an earlier day is reset first. */
export function foodRoom(server: GameServer, player: Player): number {
  changePlayer(server, player, resetOnNewDay);
  const mostFood = row('USERLV', attributesOf(player)[LEVEL])?.foodMax;
  return mostFood ? mostFood - countInBag(player, FOOD_GATHERED) : Infinity;
}

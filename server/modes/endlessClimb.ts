import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { dailyCountsOf } from '../core/daily';

/** A player's climb through the stages, which begins again after a reset. */
export interface Climb {
  /** Highest stage ever passed. */
  high: number;
  /** Next stage of the present climb. */
  now: number;
  /** Ids of the treasuries that the player has opened. */
  boxes: number[];
  /** The player's power when he last passed a battle stage for the first time. */
  power: number;
  /** The elite stages that the player has won, in their order. `taken`: whether he has claimed the first reward. */
  elites: { stars: number; taken: boolean }[];
}

export const endlessTrialOf = (player: Player): Climb =>
  player.slice('endlessTrial', () => ({ high: 0, now: 1, boxes: [], power: 0, elites: [] }));

/** Name of the daily counter of resets. */
export const RESETS_COUNTER = 'endlessResets';

/** How often the player has begun again today. */
export const resetsUsed = ({ player, now }: Context) => dailyCountsOf(player, now)[RESETS_COUNTER] ?? 0;

import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import type { Player } from '../core/Player';

/** What players do, by the numbers that the tables of tasks and missions use. */
export enum Deed {
  BATTLE_WON = 3,
  HERO_TAUGHT = 4,
  HERO_TRAINED = 5,
  SKILL_IMPROVED = 6,
  BUILT = 8,
  HARVESTED = 9,
  BOUGHT = 10,
  HERO_RECRUITED = 12,
  SWEPT = 15,
  CAME = 16,
  FORGED = 17,
  /** A letter, or a line of chat. */
  WROTE = 18,
  /** To a skill of the legion. */
  GAVE_TO_LEGION = 61,
  HELPED_MEMBER = 62,
  LEGION_MISSION = 63,
  FOUGHT_BOSS = 64,
  FOUGHT_FAST = 75,
  /** Money, in whole units. */
  PAID = 83,
  /** Gold. */
  SPENT = 84,
  /** Of daily tasks. */
  EARNED_POINTS = 85,
  /** Soldiers, in wars for cities. */
  KILLED_IN_WARS = 86,
}

/** How often the player has done each, ever. */
export function deedCountsOf(player: Player): Record<string, number> {
  return player.slice('deeds', () => ({}));
}

export function deedsToday({ player, now }: Context, deed: number): number {
  return dailyCountsOf(player, now)[`deed_${deed}`] ?? 0;
}

const watchers = new Map<Deed, ((context: Context, times: number) => void)[]>();

/** Runs each time that a player has done it. */
export function onDeed(deed: Deed, then: (context: Context, times: number) => void): void {
  watchers.set(deed, [...(watchers.get(deed) ?? []), then]);
}

export function countDeed(context: Context, deed: Deed, times = 1): void {
  const { player, now } = context;
  const today = dailyCountsOf(player, now);
  today[`deed_${deed}`] = (today[`deed_${deed}`] ?? 0) + times;
  const ever = deedCountsOf(player);
  ever[deed] = (ever[deed] ?? 0) + times;
  for (const then of watchers.get(deed) ?? []) then(context, times);
}

import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import type { Player } from '../core/Player';

// What players do is counted here, for tasks, missions and activities

/** Actions of players, by their numbers in the tables of tasks and missions. */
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
  /** Sent a mail or a chat message. */
  WROTE = 18,
  /** Donated to a skill of the legion. */
  GAVE_TO_LEGION = 61,
  HELPED_MEMBER = 62,
  LEGION_MISSION = 63,
  FOUGHT_BOSS = 64,
  FOUGHT_FAST = 75,
  /** Real money spent, in whole units. */
  PAID = 83,
  /** Gold spent. */
  SPENT = 84,
  /** Points earned with daily tasks. */
  EARNED_POINTS = 85,
  /** Soldiers killed in city wars. */
  KILLED_IN_WARS = 86,
}

/** How often the player has done each deed in total. */
export function deedCountsOf(player: Player): Record<string, number> {
  return player.slice('deeds', () => ({}));
}

export function deedsToday({ player, now }: Context, deed: number): number {
  return dailyCountsOf(player, now)[`deed_${deed}`] ?? 0;
}

const watchers = new Map<Deed, ((context: Context, times: number) => void)[]>();

/** Runs `then` whenever a player has done the deed. */
export function onDeed(deed: Deed, then: (context: Context, times: number) => void): void {
  watchers.set(deed, [...(watchers.get(deed) ?? []), then]);
}

/** Counts something that the player has just done, for all tasks, missions and activities. */
export function countDeed(context: Context, deed: Deed, times = 1): void {
  const { player, now } = context;
  const today = dailyCountsOf(player, now);
  today[`deed_${deed}`] = (today[`deed_${deed}`] ?? 0) + times;
  const total = deedCountsOf(player);
  total[deed] = (total[deed] ?? 0) + times;
  for (const then of watchers.get(deed) ?? []) then(context, times);
}

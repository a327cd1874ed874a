/** Reward boxes of a boss. Each one opens when the boss has lost another quarter of its health. */
export const BOXES = [1, 2, 3, 4] as const;
export type Box = (typeof BOXES)[number];

/** The highest box that is open at this loss of health; 0 for none. */
export const highestBox = (percent: number): number => Math.floor(percent / (100 / BOXES.length));

/** State of a boss in the list. */
export enum BossLook {
  KILLED,
  FOUGHT,
  NEXT,
  LOCKED,
  /** The legion has reached today's number of kills. */
  LIMIT_REACHED,
}

/**
 * State of `boss` while `current` is fought and has lost `percent` of its health. `kills` is the number of bosses that
 * the legion may still kill today.
 */
export function bossLook(boss: number, current: number, percent: number, kills: number): BossLook {
  if (boss === current && !kills) return BossLook.LIMIT_REACHED;
  if (boss < current || (boss === current && percent === 100)) return BossLook.KILLED;
  if (boss === current) return BossLook.FOUGHT;
  const isNext = boss === current + 1;
  if (!isNext || !kills) return BossLook.LOCKED;
  // The last kill of today is that of the current boss.
  return kills === 1 ? BossLook.LIMIT_REACHED : BossLook.NEXT;
}

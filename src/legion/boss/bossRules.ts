/** Each quarter of a boss's health opens one. */
export const BOXES = [1, 2, 3, 4] as const;
export type Box = (typeof BOXES)[number];

/** The last box that so many percent have opened; 0 for none. */
export const bestBox = (percent: number): number => Math.floor(percent / (100 / BOXES.length));

/** How a boss stands in the row. */
export enum BossLook {
  BEATEN,
  FOUGHT,
  NEXT,
  LOCKED,
  /** Nobody may kill another one today. */
  TOMORROW,
}

/** `current` is fought and has lost `percent`; so many may still be killed today. */
export function bossLook(boss: number, current: number, percent: number, kills: number): BossLook {
  if (boss === current && !kills) return BossLook.TOMORROW;
  if (boss < current || (boss === current && percent === 100)) return BossLook.BEATEN;
  if (boss === current) return BossLook.FOUGHT;
  if (boss > current + 1 || !kills) return BossLook.LOCKED;
  return kills === 1 ? BossLook.TOMORROW : BossLook.NEXT;
}

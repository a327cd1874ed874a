/** One run of the experience bar, in milliseconds from the start. */
export interface Fill {
  /** The bar is emptied before. */
  emptyAt?: number;
  at: number;
  time: number;
  /** To its end, or to the experience that is left. */
  full?: boolean;
  sound?: boolean;
}

const PER_LEVEL = 200;

/** How the bar runs when a unit has gained `levels`: one slowly, or as many as there were quickly one after the other. */
export function levelPlan(levels: number, all: boolean, atTop: boolean): Fill[] {
  if (!levels) return [{ at: 0, time: 500 }];
  if (!all)
    return [
      { at: 0, time: 500, full: true },
      { emptyAt: 500, at: 510, time: 500 },
    ];
  if (levels === 1)
    return atTop
      ? [{ at: 100, time: 50 }]
      : [
          { at: 50, time: 100, full: true, sound: true },
          { emptyAt: 150, at: 160, time: 35 },
        ];
  return Array.from({ length: levels }, (_, i) => {
    const start = i * PER_LEVEL;
    const emptyAt = i ? start : undefined;
    return i < levels - 1
      ? { emptyAt, at: start + 50, time: 100, full: true, sound: true }
      : { emptyAt, at: start + 100, time: 50 };
  });
}

/** How long the numbers count up. */
export function countingTime(levels: number, all: boolean): number {
  return all ? PER_LEVEL * levels : 1000;
}

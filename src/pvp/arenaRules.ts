/** The last place of a ladder. */
export const LAST_PLACE = 1250;
/** Stands for no place. */
export const UNRANKED = LAST_PLACE + 2;

/** Gold for each place climbed within a band of places: from `rankMax` to the place before `rankMin`. */
interface Band {
  id: number;
  type: number;
  rankMax: number;
  rankMin: number;
  reward: number;
}

/** Whoever stands below is swept, everybody else is fought. */
export const isFight = (place: number, own: number): boolean => place > LAST_PLACE || place < own;

/** Gold for climbing from the best place so far to a better one. `extra`: a newcomer to a higher stage comes from one place below the last. */
export function climbReward(
  bands: readonly Band[],
  stage: number,
  best: number,
  target: number,
  extra = false,
): number {
  const own = bands.filter(({ type }) => type === stage);
  const bandOf = (place: number) => own.find(({ rankMax, rankMin }) => rankMax <= place && place < rankMin);
  const from = bandOf(best);
  const to = bandOf(target);
  if (!from || !to) return 0;
  const added = extra ? from.reward : 0;
  if (from === to) return Math.max(0, best - target) * from.reward + added;
  if (to.id > from.id) return added;
  const between = own.filter(({ id }) => id > to.id && id < from.id);
  return (
    to.reward * (to.rankMin - target) +
    from.reward * (best - from.rankMax) +
    between.reduce((sum, { reward, rankMin, rankMax }) => sum + reward * (rankMin - rankMax), 0) +
    added
  );
}

/** "20,30,40": the levels that open the second stage and those after it. */
export const stageLevel = (levels: string, stage: number): number => Number(levels.split(',')[stage - 2] ?? Infinity);

export interface Climber {
  stage: number;
  best: number;
  level: number;
}

/** Whether a lord may move up into a stage: it is the next one, and he has come far enough. */
export function mayRise({ stage, best, level }: Climber, to: number, levels: string, place: number): boolean {
  return to === stage + 1 && best <= place && level >= stageLevel(levels, to);
}

/** Whether a lord has come far enough for a ware of the rank shop: `tab` is its stage, `params` the place that it asks for. */
export const isWareReached = (ware: { tab: number; params: number | string }, stage: number, best: number): boolean =>
  stage > ware.tab || (stage === ware.tab && best <= Number(ware.params));

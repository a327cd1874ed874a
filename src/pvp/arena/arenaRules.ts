/** Numbers of the arena's stages (leagues). */
export const STAGES = [1, 2, 3, 4] as const;
export const LAST_STAGE = STAGES.length;

/** `RANK_AWARD` rows of type `DAILY_REWARDS + n` are the daily rewards of arena stage `n`. */
export const DAILY_REWARDS = 200;

/** Last place in the ranking of an arena stage (league). */
export const LAST_PLACE = 1250;
/** Value of a place for players outside the ranking. */
export const UNRANKED = LAST_PLACE + 2;

/**
 * A range of arena places: from `rankMax`, the best one, to the place before `rankMin`. The places 1 to 10 have
 * `rankMax` 1 and `rankMin` 11. `reward` is the gold for each place that a player climbs in this range.
 */
interface Band {
  id: number;
  type: number;
  rankMax: number;
  rankMin: number;
  reward: number;
}

/**
 * Whether the player has to fight for a place in the arena. He beats opponents below his own place without a battle
 * (sweep).
 */
export const isFight = (place: number, own: number): boolean => place > LAST_PLACE || place < own;

/**
 * Gold for climbing from the player's best place so far to a better one. Place 1 is the best one. Each new place pays
 * the reward of its band. With a band for the places 1 to 10 and one for 11 to 50, the way from 13 to 9 pays two places
 * of each. `countsEntry` adds one place, because a player new to a higher stage (league) starts below its last place.
 */
export function climbReward(
  bands: readonly Band[],
  stage: number,
  from: number,
  to: number,
  countsEntry = false,
): number {
  const stageBands = bands.filter(({ type }) => type === stage);
  const bandOf = (place: number) => stageBands.find(({ rankMax, rankMin }) => rankMax <= place && place < rankMin);
  const startBand = bandOf(from);
  if (!startBand || !bandOf(to)) return 0;
  const newPlacesIn = ({ rankMax: bandStart, rankMin: bandEnd }: Band) => {
    const firstNewPlace = Math.max(to, bandStart);
    const placeAfterLast = Math.min(from, bandEnd);
    return Math.max(0, placeAfterLast - firstNewPlace);
  };
  const entryReward = countsEntry ? startBand.reward : 0;
  return stageBands.reduce((sum, band) => sum + band.reward * newPlacesIn(band), entryReward);
}

/** Player level needed for an arena stage (league); `levels` is "20,30,40" for the stages from 2 on. */
export const stageLevel = (levels: string, stage: number): number => Number(levels.split(',')[stage - 2] ?? Infinity);

/** A player's progress in his arena stage (league); `best` is his best place there. */
export interface Climber {
  stage: number;
  best: number;
  level: number;
}

/** Whether a player may enter the arena stage (league) `to`: only the next one, with a good enough place and level. */
export function mayRise({ stage, best, level }: Climber, to: number, levels: string, neededPlace: number): boolean {
  const isNextStage = to === stage + 1;
  return isNextStage && best <= neededPlace && level >= stageLevel(levels, to);
}

/**
 * Whether a player can buy a good of the arena's rank shop; `tab` is its stage (league), `params` the place that it
 * needs.
 */
export const isWareReached = (ware: { tab: number; params: number | string }, stage: number, best: number): boolean =>
  stage > ware.tab || (stage === ware.tab && best <= Number(ware.params));

/**
 * Rules for reputation, bonuses on experience and stamina, shared by client and server. Rows must have the order of
 * their table.
 */
interface ReputationStage {
  id: unknown;
  lv: unknown;
  exp: unknown;
}

/**
 * The id of the reputation stage (part of a level) that `exp` reaches within a level, or 0 if the level does not exist.
 * If the second and third row of a level have the experience 100 and 150, its stages begin at 0, 100 and 250.
 */
export function reputationStage(rows: readonly ReputationStage[], level: number, exp: number): number {
  const [firstStage, ...laterStages] = rows.filter((row) => Number(row.lv) === level);
  let reachedId = Number(firstStage?.id ?? 0);
  let neededExp = 0;
  for (const stage of laterStages) {
    // A row has the experience from the previous stage to its own.
    neededExp += Number(stage.exp);
    if (exp < neededExp) break;
    reachedId = Number(stage.id);
  }
  return reachedId;
}

/**
 * Reputation experience from the start of `level` to the start of the next level. For the last level, to its last
 * stage.
 */
export function reputationSpan(rows: readonly ReputationStage[], level: number): number {
  // A row has the experience from the previous stage to its own. That of the first stage belongs to the level before.
  const [, ...laterStages] = rows.filter((row) => Number(row.lv) >= level);
  const startOfNextLevel = laterStages.findIndex((stage) => Number(stage.lv) > level);
  const stages = startOfNextLevel < 0 ? laterStages : laterStages.slice(0, startOfNextLevel + 1);
  return stages.reduce((sum, { exp }) => sum + Number(exp), 0);
}

/** Kinds of bonuses on experience: the column `type` of the table WorldExpRate. */
export enum ExpBonus {
  WORLD_LEVEL = 1,
  SERVER_LEVEL = 2,
}

interface ExpRate {
  type: number;
  minLv: number;
  maxLv: number;
  effectLv: number;
}

/**
 * The row with a player's experience bonus. For `WORLD_LEVEL`, `by` is the number of levels that he is behind the world
 * level. For `SERVER_LEVEL`, `by` is the server's level.
 */
export function expRateOf<Row extends ExpRate>(
  rows: readonly Row[],
  kind: number,
  by: number,
  level: number,
): Row | undefined {
  if (by < 0) return undefined;
  return rows.find((row) => row.type === kind && row.minLv <= by && by <= row.maxLv && row.effectLv >= level);
}

/**
 * The stamina at the time `now`. One point comes back every `secondsPerPoint` seconds, up to `most`. `since` is the
 * time of the last point, or `now` if the stamina is full.
 */
export function grownStamina(
  { stamina, since }: { stamina: number; since: number },
  now: number,
  most: number,
  secondsPerPoint: number,
): { stamina: number; since: number } {
  const isFull = stamina >= most;
  if (isFull || !(secondsPerPoint > 0)) return { stamina, since: Math.floor(now) };
  const newPoints = Math.max(0, Math.floor((now - since) / secondsPerPoint));
  const isStillGrowing = stamina + newPoints < most;
  return isStillGrowing
    ? { stamina: stamina + newPoints, since: since + newPoints * secondsPerPoint }
    : { stamina: most, since: Math.floor(now) };
}

/** What the client and the server must count alike. Rows come in the order of their table. */
interface ReputationStage {
  id: unknown;
  lv: unknown;
  exp: unknown;
}

/** The stage that this experience reaches inside the level, or 0. */
export function reputationStage(rows: readonly ReputationStage[], level: number, exp: number): number {
  const [first, ...stages] = rows.filter((row) => Number(row.lv) === level);
  let reached = Number(first?.id ?? 0);
  let sum = 0;
  for (const stage of stages) {
    sum += Number(stage.exp);
    if (exp < sum) break;
    reached = Number(stage.id);
  }
  return reached;
}

/** Experience from the start of the level to the next one, or to the end of the table. */
export function reputationSpan(rows: readonly ReputationStage[], level: number): number {
  const [, ...ahead] = rows.filter((row) => Number(row.lv) >= level);
  let sum = 0;
  for (const row of ahead) {
    sum += Number(row.exp);
    if (Number(row.lv) > level) break;
  }
  return sum;
}

interface ExpRate {
  type: number;
  minLv: number;
  maxLv: number;
  effectLv: number;
}

/** What raises a player's experience: `kind` 1 by the levels that he is behind the world, 2 by the level of the server. */
export function expRateOf<Row extends ExpRate>(
  rows: readonly Row[],
  kind: number,
  by: number,
  level: number,
): Row | undefined {
  if (by < 0) return undefined;
  return rows.find((row) => row.type === kind && row.minLv <= by && by <= row.maxLv && row.effectLv >= level);
}

/** Stamina comes back point by point, up to `most`; `since` is when the last point came. What is full grows again from `now` on. */
export function grownStamina(
  { stamina, since }: { stamina: number; since: number },
  now: number,
  most: number,
  secondsPerPoint: number,
): { stamina: number; since: number } {
  if (stamina >= most || !(secondsPerPoint > 0)) return { stamina, since: Math.floor(now) };
  const points = Math.max(0, Math.floor((now - since) / secondsPerPoint));
  return stamina + points < most
    ? { stamina: stamina + points, since: since + points * secondsPerPoint }
    : { stamina: most, since: Math.floor(now) };
}

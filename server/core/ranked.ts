/**
 * Pairs of uid and score, the highest score first. Of equal scores, the one with the earlier time in `since` is first.
 */
export const rankScores = (
  scores: Record<string, number>,
  since: Record<string, number> = {},
): [uid: number, score: number][] =>
  Object.entries(scores)
    .map(([uid, score]): [number, number] => [Number(uid), score])
    .sort(([a, first], [b, second]) => second - first || (since[a] ?? 0) - (since[b] ?? 0) || a - b);

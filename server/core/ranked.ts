/** Uids and scores, the best first; of equals whoever got there first, as far as `since` knows. */
export const rankScores = (
  scores: Record<string, number>,
  since: Record<string, number> = {},
): [uid: number, score: number][] =>
  Object.entries(scores)
    .map(([uid, score]): [number, number] => [Number(uid), score])
    .sort(([a, first], [b, second]) => second - first || (since[a] ?? 0) - (since[b] ?? 0) || a - b);

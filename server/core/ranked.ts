/** Uids and scores, the best first. */
export const ranked = (scores: Record<string, number>): [uid: number, score: number][] =>
  Object.entries(scores)
    .map(([uid, score]): [number, number] => [Number(uid), score])
    .sort(([a, first], [b, second]) => second - first || a - b);

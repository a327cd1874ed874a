import { splitList } from './splitList';

/**
 * Merges reward or cost texts "type:id:count,…" into one. Entries with the same type and id become one entry with the
 * sum of their counts.
 */
export function mergeRewards(texts: readonly string[]): string {
  const sums = new Map<string, number>();
  for (const piece of texts.flatMap((text) => splitList(text))) {
    const [kind, id, count = 1] = piece.split(':');
    sums.set(`${kind}:${id}`, (sums.get(`${kind}:${id}`) ?? 0) + Number(count));
  }
  return [...sums].map(([thing, count]) => `${thing}:${count}`).join(',');
}

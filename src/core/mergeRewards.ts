import { splitList } from './splitList';

/** Several rewards as one, in which each thing stands once, in the order in which they come first. */
export function mergeRewards(texts: readonly string[]): string {
  const sums = new Map<string, number>();
  for (const piece of texts.flatMap((text) => splitList(text))) {
    const [kind, id, count = 1] = piece.split(':');
    sums.set(`${kind}:${id}`, (sums.get(`${kind}:${id}`) ?? 0) + Number(count));
  }
  return [...sums].map(([thing, count]) => `${thing}:${count}`).join(',');
}

import type { UiObject } from '../../src/engine/ui/UiObject';
import { UiText } from '../../src/engine/ui/UiText';
import { partsOf } from './targetsIn';

/**
 * What an object shows, by path: texts with their colour; for other objects "there", "grey" or "off". A path with
 * "!dot" means a red dot.
 */
export type Words = Map<string, string>;

/** Countdowns change by themselves and are left out. */
const COUNTDOWN = /\d+:\d\d|\d+ ?(s|min|sec)\b/;

export function wordsIn(object: UiObject, path = '', all: Words = new Map()): Words {
  if (!object.effectivelyVisible) return all;
  let ownPath = `${path}/${object.name || object.item?.name || '-'}`;
  for (let n = 2; all.has(ownPath); n++) ownPath = `${ownPath.replace(/~\d+$/, '')}~${n}`;
  if (object instanceof UiText) {
    const text = object.text.replace(/<[^>]+>|\[[^\]]*\]|\s+/g, ' ').trim();
    if (text && !COUNTDOWN.test(text)) all.set(ownPath, `"${text}" ${object.color}`);
  } else all.set(ownPath, object.grayed ? 'grey' : object.enabled ? 'there' : 'off');
  if (object.isRedPointShown) all.set(`${ownPath}!dot`, 'there');
  for (const part of partsOf(object)) wordsIn(part, ownPath, all);
  return all;
}

export const NOTHING = 'nothing';

/** Compares two results of `wordsIn`. Returns the paths whose texts differ, each with both texts. */
export function changes(before: Words, after: Words): Map<string, string> {
  const all = new Map<string, string>();
  for (const path of new Set([...before.keys(), ...after.keys()])) {
    const [was, is] = [before.get(path) ?? NOTHING, after.get(path) ?? NOTHING];
    if (was !== is) all.set(path, `${was}, not ${is}`);
  }
  return all;
}

/** Whether the texts contain this amount, also in a short form such as "1.2K". */
export function namesAmount(texts: Iterable<string>, amount: number): boolean {
  const sizes: Record<string, number> = { K: 1e3, M: 1e6 };
  const numbers = [...texts]
    .join(' ')
    .replace(/,(?=\d{3})/g, '')
    .matchAll(/(\d+(?:\.\d+)?)([KM]?)/g);
  return (
    amount === 1 ||
    [...numbers].some(
      ([, digits, size]) => Math.abs(Number(digits) * (sizes[size] ?? 1) - amount) <= (sizes[size] ?? 0) / 10,
    )
  );
}

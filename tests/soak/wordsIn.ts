import type { UiObject } from '../../src/engine/ui/UiObject';
import { UiText } from '../../src/engine/ui/UiText';
import { partsOf } from './targetsIn';

/** By where they stand: texts, and whether a thing is there, grey or off, or bears a dot. */
export type Words = Map<string, string>;

/** They run by themselves. */
const RUNNING = /\d+:\d\d|\d+ ?(s|min|sec)\b/;

export function wordsIn(object: UiObject, path = '', all: Words = new Map()): Words {
  if (!object.effectivelyVisible) return all;
  let own = `${path}/${object.name || object.item?.name || '-'}`;
  for (let n = 2; all.has(own); n++) own = `${own.replace(/~\d+$/, '')}~${n}`;
  if (object instanceof UiText) {
    const text = object.text.replace(/<[^>]+>|\[[^\]]*\]|\s+/g, ' ').trim();
    if (text && !RUNNING.test(text)) all.set(own, `"${text}" ${object.color}`);
  } else all.set(own, object.grayed ? 'grey' : object.enabled ? 'there' : 'off');
  if (object.isRedPointShown) all.set(`${own}!dot`, 'there');
  for (const part of partsOf(object)) wordsIn(part, own, all);
  return all;
}

export const NOTHING = 'nothing';

/** Where something else stands, and what. */
export function changes(before: Words, after: Words): Map<string, string> {
  const all = new Map<string, string>();
  for (const path of new Set([...before.keys(), ...after.keys()])) {
    const [was, is] = [before.get(path) ?? NOTHING, after.get(path) ?? NOTHING];
    if (was !== is) all.set(path, `${was}, not ${is}`);
  }
  return all;
}

/** Whether they name the amount, also as "1.2K". */
export function says(texts: Iterable<string>, amount: number): boolean {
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

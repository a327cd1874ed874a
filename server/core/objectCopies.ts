import { isDeepStrictEqual } from 'node:util';

// Shallow copies of objects, lists and maps, to find out whether they have changed, and to restore them in place.

export interface ObjectCopy {
  original: object;
  /** Keys of an object or a map; undefined for a list. */
  keys?: unknown[];
  values: unknown[];
}

// Copies an object and all objects in it, as lists of their values. For an object with hundreds of numbers, such as a
// player's items, a real clone would take eight times as long.
export function copyParts(original: object, copies: ObjectCopy[]): void {
  const copy = copyObject(original);
  copies.push(copy);
  for (const value of copy.values) if (typeof value === 'object' && value) copyParts(value, copies);
}

export function copyObject(original: object): ObjectCopy {
  // Not `slice()`: the copy would keep the empty places of a list, and `some()` skips those when it compares.
  if (Array.isArray(original)) return { original, values: [...original] };
  if (original instanceof Map) return { original, keys: [...original.keys()], values: [...original.values()] };
  const keys = Object.keys(original);
  return { original, keys, values: keys.map((key) => original[key as never]) };
}

/** Features often replace a list by an equal one, which is no change. */
const isDifferent = (now: unknown, before: unknown) => now !== before && !isDeepStrictEqual(now, before);

const areKeysDifferent = (now: unknown[], before: unknown[]) =>
  now.length !== before.length || now.some((key, i) => key !== before[i]);

/** Whether an object, list or map has changed since it was copied. `keys` and `values` are those of that time. */
export function differs({ original, keys, values }: ObjectCopy): boolean {
  if (Array.isArray(original))
    return original.length !== values.length || values.some((value, i) => isDifferent(original[i], value));
  if (original instanceof Map)
    return original.size !== values.length || values.some((value, i) => isDifferent(original.get(keys![i]), value));
  return (
    areKeysDifferent(Object.keys(original), keys!) ||
    values.some((value, i) => isDifferent(original[keys![i] as never], value))
  );
}

/** Gives an object, list or map the content back that it had when it was copied. */
export function restore({ original, keys = [], values }: ObjectCopy): void {
  if (Array.isArray(original)) restoreList(original, values);
  else if (original instanceof Map) restoreMap(original, keys, values);
  else restoreObject(original, keys, values);
}

function restoreList(list: unknown[], values: unknown[]): void {
  list.length = 0;
  for (const value of values) list.push(value);
}

function restoreMap(map: Map<unknown, unknown>, keys: unknown[], values: unknown[]): void {
  map.clear();
  keys.forEach((key, i) => map.set(key, values[i]));
}

function restoreObject(object: object, keys: unknown[], values: unknown[]): void {
  const keysNow = Object.keys(object);
  // Keys get their old order only if all are deleted first.
  if (areKeysDifferent(keysNow, keys)) for (const key of keysNow) delete object[key as never];
  keys.forEach((key, i) => (object[key as never] = values[i] as never));
}

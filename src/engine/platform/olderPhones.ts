// Adds functions that iOS 15.0 to 15.3 lacks. Newer functions must not be used in the client: the build refuses them
// (tools/tooNew.ts).

type List<T> = ArrayLike<T>;
type Test<T> = (value: T, index: number, list: List<T>) => unknown;

/**
 * Returns -1 if no element passes, because the loop runs `index` down past 0.
 */
function findLastIndex<T>(this: List<T>, test: Test<T>, self?: unknown): number {
  let index = this.length - 1;
  while (index >= 0 && !test.call(self, this[index], index, this)) index--;
  return index;
}

const missing = {
  at<T>(this: List<T>, index: number): T | undefined {
    // NaN or a missing index counts as 0. With three elements, -1 reads place 2, and -4 reads
    // place -1, which is undefined.
    const place = Math.trunc(index) || 0;
    return this[place < 0 ? this.length + place : place];
  },
  findLastIndex,
  findLast<T>(this: List<T>, test: Test<T>, self?: unknown): T | undefined {
    // An index of -1 names no element, so the result is undefined.
    return this[findLastIndex.call(this, test as Test<unknown>, self)];
  },
};

/**
 * Keeps functions that exist. The added ones are not enumerable, so `for...in` over a list does
 * not meet them.
 */
function add(target: object, functions: object): void {
  for (const [name, value] of Object.entries(functions))
    if (!(name in target)) Object.defineProperty(target, name, { value, writable: true, configurable: true });
}

/** A substitute for `structuredClone` that copies data only: lists, maps, sets and plain objects. */
function copy(value: unknown): unknown {
  if (typeof value !== 'object' || !value) return value;
  if (Array.isArray(value)) return value.map(copy);
  if (value instanceof Map) return new Map([...value].map(([key, one]) => [copy(key), copy(one)]));
  if (value instanceof Set) return new Set([...value].map(copy));
  return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, copy(one)]));
}

export function addMissing(world: typeof globalThis): void {
  add(world.Array.prototype, missing);
  // This prototype is shared by all typed arrays, so one call covers them.
  add(Object.getPrototypeOf(world.Uint8Array.prototype), missing);
  add(world.String.prototype, { at: missing.at });
  add(world.Object, { hasOwn: (owner: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(owner, key) });
  add(world, { structuredClone: copy });
}

// Runs on import, so this module must load before code that calls the functions.
addMissing(globalThis);

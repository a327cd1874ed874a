import { isDeepStrictEqual } from 'node:util';
import type { GameServer } from './GameServer';

type Act = () => void;

/** What was kept of something, and whom to tell that it is otherwise, or was and is put back. */
interface Kept {
  parts: Part[];
  note: Act;
}

/** What has happened since a change began, and how to take it back. */
interface Change {
  outer: Change | null;
  /** Things kept whole, and single objects of large ones. */
  wholes: Map<object, Kept>;
  singles: Map<object, Kept>;
  undo: Act[];
  then: Act[];
}

let current: Change | null = null;

/**
 * Either all of a change happens or nothing: when it throws, slices are as they were, and nobody hears of it. Whoever goes on after
 * a refusal puts what may be refused into a change of its own. `tell` belongs to it, and knows whether anything is otherwise than before.
 */
export function allOrNothing<T>(change: () => T, tell?: (result: T, hasChanged: boolean) => void): T {
  const outer = current;
  const own: Change = (current = { outer, wholes: new Map(), singles: new Map(), undo: [], then: [] });
  let result: T;
  try {
    result = change();
    const hasChanged = !outer && noteChanges();
    tell?.(result, hasChanged);
  } catch (error) {
    current = null;
    for (const act of own.undo.reverse()) act();
    throw error;
  } finally {
    current = outer;
  }
  if (outer) join(outer, own);
  // Sure from here on: others have heard of it, whatever fails now.
  else for (const act of own.then) act();
  return result;
}

/** One of many steps: when it fails it is taken back and reported, and holds up none of the others. False then. */
export function tryStep(server: GameServer, step: () => void): boolean {
  try {
    allOrNothing(step);
    return true;
  } catch (error) {
    server.report(error);
    return false;
  }
}

function join(outer: Change, { wholes, singles, undo, then }: Change): void {
  for (const [owner, own] of wholes) if (!outer.wholes.has(owner)) outer.wholes.set(owner, own);
  for (const [owner, own] of singles) if (!outer.singles.has(owner)) outer.singles.set(owner, own);
  for (const act of undo) outer.undo.push(act);
  for (const act of then) outer.then.push(act);
}

/** For what others are told or remember: happens when the change is sure. */
export function afterSuccess(act: Act): void {
  if (current) current.then.push(act);
  else act();
}

/** Takes back what is not kept in slices. */
export function onRollback(act: Act): void {
  current?.undo.push(act);
}

/**
 * Anything made of plain objects, lists and maps is put back in place, for those who hold parts of it. `note` is called when it has become
 * otherwise. False outside of a change: nobody watches over it.
 */
export function keepAsItIs(whole: object, note: Act = () => {}): boolean {
  if (!current) return false;
  if (current.wholes.has(whole)) return true;
  const parts: Part[] = [];
  keepParts(whole, parts);
  keep(current.wholes, whole, { parts, note });
  return true;
}

/** Only this object or list, not what it holds: for those who know beforehand what is about to change. */
export function keepSingle(of: object, note: Act): void {
  if (!current) note();
  else if (!current.singles.has(of)) keep(current.singles, of, { parts: [partOf(of)], note });
}

function keep(among: Map<object, Kept>, of: object, kept: Kept): void {
  among.set(of, kept);
  // What is kept last is put back first.
  onRollback(() => {
    for (const part of kept.parts) putBack(part);
    kept.note();
  });
}

/** For whoever must know before a change is over what is otherwise so far. True if anything is: much is only asked for. */
export function noteChanges(): boolean {
  let isAny = false;
  for (let change = current; change; change = change.outer)
    for (const kept of [change.wholes, change.singles])
      for (const { parts, note } of kept.values())
        if (parts.some(isOtherwise)) {
          isAny = true;
          note();
        }
  return isAny;
}

interface Part {
  of: object;
  /** Not for lists. */
  keys?: unknown[];
  values: unknown[];
}

// Copying a bag with hundreds of numbers as a whole would take eight times as long.
function keepParts(of: object, parts: Part[]): void {
  const part = partOf(of);
  parts.push(part);
  for (const value of part.values) if (typeof value === 'object' && value) keepParts(value, parts);
}

function partOf(of: object): Part {
  // Not slice(): it keeps holes, and some() passes over them.
  if (Array.isArray(of)) return { of, values: [...of] };
  if (of instanceof Map) return { of, keys: [...of.keys()], values: [...of.values()] };
  const keys = Object.keys(of);
  return { of, keys, values: keys.map((key) => of[key as never]) };
}

/** Lists are often made anew with the same in them. */
const isAnother = (now: unknown, before: unknown) => now !== before && !isDeepStrictEqual(now, before);

const areOthers = (now: unknown[], before: unknown[]) =>
  now.length !== before.length || now.some((key, i) => key !== before[i]);

function isOtherwise({ of, keys, values }: Part): boolean {
  if (Array.isArray(of)) return of.length !== values.length || values.some((value, i) => isAnother(of[i], value));
  if (of instanceof Map)
    return of.size !== values.length || values.some((value, i) => isAnother(of.get(keys![i]), value));
  return areOthers(Object.keys(of), keys!) || values.some((value, i) => isAnother(of[keys![i] as never], value));
}

function putBack({ of, keys = [], values }: Part): void {
  if (Array.isArray(of)) {
    of.length = 0;
    for (const value of values) of.push(value);
  } else if (of instanceof Map) {
    of.clear();
    keys.forEach((key, i) => of.set(key, values[i]));
  } else {
    const now = Object.keys(of);
    if (areOthers(now, keys)) for (const key of now) delete of[key as never];
    keys.forEach((key, i) => (of[key as never] = values[i] as never));
  }
}

import type { GameServer } from './GameServer';
import { type ObjectCopy, copyParts, copyObject, differs, restore } from './objectCopies';

// Changes that succeed as a whole or not at all. Before something changes, its state is kept in a snapshot. If the
// change fails, the snapshots are restored.
//
// `allOrNothing` runs a change. Slices (named parts of the saved data) take snapshots of themselves when they are
// requested (`snapshotAll`). Large ones take snapshots only of the objects that are about to change (`snapshotObject`).
// At the end, each object that differs from its snapshot is marked for saving.

type Act = () => void;

/**
 * A snapshot of an object. `markForSaving` is called when the object differs from it. It is also called after a
 * rollback, because changes may have been saved while they were in progress.
 */
interface Snapshot {
  copies: ObjectCopy[];
  markForSaving: Act;
}

/** A change in progress, with everything needed to roll it back. */
interface Change {
  outer: Change | null;
  /** Snapshots of `snapshotAll`, with all parts of an object. */
  snapshots: Map<object, Snapshot>;
  /** Snapshots of `snapshotObject`, without the objects in an object. */
  objectSnapshots: Map<object, Snapshot>;
  rollbackActs: Act[];
  successActs: Act[];
}

/** The innermost change that is running. */
let current: Change | null = null;

/**
 * Runs a change completely or not at all. If it throws, slices are restored, and functions of `afterSuccess` do not
 * run, so no message is sent. A change can contain others: to continue after a refusal, run the code that may be
 * refused in an `allOrNothing` of its own. `sendResult` is part of the change: an error in it rolls back everything
 * too.
 */
export function allOrNothing<T>(run: () => T, sendResult?: (result: T, hasChanged: boolean) => void): T {
  const outer = current;
  const change: Change = { outer, snapshots: new Map(), objectSnapshots: new Map(), rollbackActs: [], successActs: [] };
  current = change;
  let result: T;
  try {
    result = run();
    // An inner change always reports false: only the outermost one compares the slices with their snapshots.
    const isOutermost = !outer;
    const hasChanged = isOutermost && markChangesForSaving();
    sendResult?.(result, hasChanged);
  } catch (error) {
    // Undoing must not be tracked as a change itself.
    current = null;
    for (const act of change.rollbackActs.reverse()) act();
    throw error;
  } finally {
    current = outer;
  }
  // An inner change is final only when the outer one has succeeded too.
  if (outer) addToOuter(outer, change);
  // An error in a function of `afterSuccess` no longer rolls the change back.
  else for (const act of change.successActs) act();
  return result;
}

/**
 * Runs one of several independent tasks, such as the update of one player. If it fails, it is rolled back and reported,
 * and the other tasks can still run. Returns whether it succeeded.
 */
export function tryStep(server: GameServer, step: () => void): boolean {
  try {
    allOrNothing(step);
    return true;
  } catch (error) {
    server.report(error);
    return false;
  }
}

/** Makes a change part of the outer one. The outer one keeps its own snapshots, since they are older. */
function addToOuter(outer: Change, inner: Change): void {
  for (const kind of ['snapshots', 'objectSnapshots'] as const)
    for (const [object, snapshot] of inner[kind]) if (!outer[kind].has(object)) outer[kind].set(object, snapshot);
  for (const kind of ['rollbackActs', 'successActs'] as const) for (const act of inner[kind]) outer[kind].push(act);
}

/** Runs `act` when the current change has succeeded. For messages, and for state that is not in slices. */
export function afterSuccess(act: Act): void {
  if (current) current.successActs.push(act);
  else act();
}

/** Adds a function that undoes a change outside of slices if the current change fails. */
export function onRollback(act: Act): void {
  current?.rollbackActs.push(act);
}

/**
 * Takes a snapshot of an object that consists of plain objects, lists and maps. A rollback restores it in place, so
 * references to its parts stay valid. `markForSaving` is called when it has changed. Returns false outside of a change,
 * where nothing is tracked.
 */
export function snapshotAll(whole: object, markForSaving: Act = () => {}): boolean {
  if (!current) return false;
  if (current.snapshots.has(whole)) return true;
  const copies: ObjectCopy[] = [];
  copyParts(whole, copies);
  addSnapshot(current.snapshots, whole, { copies, markForSaving });
  return true;
}

/** Takes a snapshot of this object or list only, without the objects in it. The caller is about to change it. */
export function snapshotObject(original: object, markForSaving: Act): void {
  if (!current) markForSaving();
  else if (!current.objectSnapshots.has(original))
    addSnapshot(current.objectSnapshots, original, { copies: [copyObject(original)], markForSaving });
}

function addSnapshot(among: Map<object, Snapshot>, original: object, snapshot: Snapshot): void {
  among.set(original, snapshot);
  // Undo functions run in reverse order, so the oldest snapshot is restored last.
  onRollback(() => {
    for (const copy of snapshot.copies) restore(copy);
    snapshot.markForSaving();
  });
}

/**
 * Marks every object that has changed since its snapshot. Returns whether there is any: many objects are requested but
 * never changed. The store also calls this in the middle of a change, when the changes around the current one have
 * snapshots of their own.
 */
export function markChangesForSaving(): boolean {
  let hasChanged = false;
  for (let change = current; change; change = change.outer) {
    if (markChanged(change.snapshots)) hasChanged = true;
    if (markChanged(change.objectSnapshots)) hasChanged = true;
  }
  return hasChanged;
}

/** Marks the objects that differ from their snapshots. Returns whether there is any. */
function markChanged(snapshots: Map<object, Snapshot>): boolean {
  let hasChanged = false;
  for (const { copies, markForSaving } of snapshots.values()) {
    if (!copies.some(differs)) continue;
    hasChanged = true;
    markForSaving();
  }
  return hasChanged;
}

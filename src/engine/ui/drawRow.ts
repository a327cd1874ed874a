import type { Controller } from './Controller';
import type { UiObject } from './UiObject';

type Part = UiObject | Controller;

interface ChangedProperty {
  part: Part;
  property: string;
  /** Value that the property had before the row was drawn for the first time. */
  firstValue: unknown;
  /** Number of the `drawRow` call that has set the property last, or `RESTORED`. */
  lastDrawing: number;
}

/** Value of `lastDrawing` after a property has got its first value back, until it is set again. */
const RESTORED = 0;

class RowState {
  readonly changesByPart = new Map<Part, ChangedProperty[]>();
  /** Number of the latest `drawRow` call for this row, from 1. */
  drawingNumber = 0;
}

const rows = new WeakMap<UiObject, RowState>();
let currentRow: RowState | null = null;

/**
 * Draws a row of a list. Rows are reused, and not every entry sets every text, picture and mark. A property that an
 * earlier drawing has set gets its first value back if this drawing does not set it. Listeners stay. While the row is
 * drawn, the setters of its parts record their changes in `currentRow`.
 */
export function drawRow(object: UiObject, draw: () => void): void {
  let row = rows.get(object);
  if (!row) rows.set(object, (row = new RowState()));
  row.drawingNumber++;
  // A row can contain a list whose rows are drawn meanwhile.
  const outerRow = currentRow;
  currentRow = row;
  try {
    draw();
  } finally {
    // What `restoreUnset` changes must not be recorded as a part of any drawing.
    currentRow = null;
    restoreUnset(object, row);
    currentRow = outerRow;
  }
}

/** Called by setters before they change a property, so that `drawRow` can restore its first value. */
export function recordFirstValue(part: Part, property: string): void {
  if (!currentRow) return;
  let changes = currentRow.changesByPart.get(part);
  if (!changes) currentRow.changesByPart.set(part, (changes = []));
  let change = changes.find((earlier) => earlier.property === property);
  if (!change)
    changes.push((change = { part, property, firstValue: part[property as keyof Part], lastDrawing: RESTORED }));
  change.lastDrawing = currentRow.drawingNumber;
}

/**
 * Runs `write`. `drawRow` never restores what `write` changes. Used for changes by controllers, transitions, UI
 * packages and the player.
 */
export function withoutRecording(write: () => void): void {
  const interruptedRow = currentRow;
  currentRow = null;
  try {
    write();
  } finally {
    currentRow = interruptedRow;
  }
}

/** Properties that an earlier drawing of the row has set, and the latest has not. */
function propertiesLeftBehind({ changesByPart, drawingNumber }: RowState): ChangedProperty[] {
  const isLeftBehind = ({ lastDrawing }: ChangedProperty) => lastDrawing !== drawingNumber && lastDrawing !== RESTORED;
  const leftBehind: ChangedProperty[] = [];
  for (const changes of changesByPart.values())
    for (const change of changes) if (isLeftBehind(change)) leftBehind.push(change);
  return leftBehind;
}

/** Removes what the row's previous entry has left behind, for example its red dot, by restoring the first values. */
function restoreUnset(object: UiObject, row: RowState): void {
  const leftBehind = propertiesLeftBehind(row);
  // Controllers come first, because their pages set colours and texts too.
  for (const change of leftBehind) if (isController(change.part)) restore(change, object, row);
  for (const change of leftBehind) if (!isController(change.part)) restore(change, object, row);
}

/** Gives a property its first value back, because the new entry of the reused row `object` has not set it. */
function restore(change: ChangedProperty, object: UiObject, row: RowState): void {
  const { part, property, firstValue } = change;
  change.lastDrawing = RESTORED;
  const wasPartRemoved = !isWithin(object, part);
  if (wasPartRemoved) {
    row.changesByPart.delete(part);
    return;
  }
  Object.assign(part, { [property]: firstValue });
  // The current pages of the parent's controllers may give the part another value.
  if (!isController(part)) part.parent?.applyPages(part, property);
}

const isController = (part: Part): part is Controller => 'selectedPage' in part;

function isWithin(object: UiObject, part: Part): boolean {
  let at: UiObject | null = isController(part) ? part.owner : part;
  while (at && at !== object) at = at.parent ?? at.holder;
  return at !== null;
}

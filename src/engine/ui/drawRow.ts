import type { Controller } from './Controller';
import type { UiObject } from './UiObject';

type Part = UiObject | Controller;

interface ChangedProperty {
  part: Part;
  property: string;
  /** Value that the property had before the row was drawn for the first time. */
  firstValue: unknown;
  /** Number of the `drawRow` call that has set the property last; 0 if the property has its first value again. */
  lastDrawing: number;
}

class RowState {
  readonly changed = new Map<Part, ChangedProperty[]>();
  drawing = 0;
}

const rows = new WeakMap<UiObject, RowState>();
let currentRow: RowState | null = null;

/**
 * Draws a row of a list. Rows are reused, and not every entry sets every text, picture and mark. A property that an
 * earlier drawing has set gets its first value back if this drawing does not set it. Listeners stay.
 */
export function drawRow(object: UiObject, draw: () => void): void {
  let row = rows.get(object);
  if (!row) rows.set(object, (row = new RowState()));
  row.drawing++;
  const outerRow = currentRow;
  currentRow = row;
  try {
    draw();
  } finally {
    currentRow = null;
    restoreUnset(object, row);
    currentRow = outerRow;
  }
}

/** Called by setters before they change a property, so that `drawRow` can restore its first value. */
export function beforeChange(part: Part, property: string): void {
  if (!currentRow) return;
  let changes = currentRow.changed.get(part);
  if (!changes) currentRow.changed.set(part, (changes = []));
  let change = changes.find((earlier) => earlier.property === property);
  if (!change) changes.push((change = { part, property, firstValue: part[property as keyof Part], lastDrawing: 0 }));
  change.lastDrawing = currentRow.drawing;
}

/**
 * Runs `write`. `drawRow` never restores what `write` changes. Used for changes by controllers, transitions, UI
 * packages and the player.
 */
export function keepChanges(write: () => void): void {
  const interruptedRow = currentRow;
  currentRow = null;
  try {
    write();
  } finally {
    currentRow = interruptedRow;
  }
}

/** Restores the first value of all properties that an earlier drawing has set and the last drawing has not. */
function restoreUnset(object: UiObject, { changed, drawing }: RowState): void {
  const unset: ChangedProperty[] = [];
  for (const changes of changed.values())
    for (const change of changes) if (change.lastDrawing && change.lastDrawing !== drawing) unset.push(change);
  // Restore controllers first, because their pages set colours and texts too.
  unset.sort((a, b) => Number(isController(b.part)) - Number(isController(a.part)));
  for (const change of unset) {
    const { part, property, firstValue } = change;
    // 0 means that the property has its first value again.
    change.lastDrawing = 0;
    // The part may have been removed from the row since then: forget its changes.
    if (!isWithin(object, part)) {
      changed.delete(part);
      continue;
    }
    Object.assign(part, { [property]: firstValue });
    // The current pages of the parent's controllers may give the part another value.
    if (!isController(part)) part.parent?.applyPages(part, property);
  }
}

const isController = (part: Part): part is Controller => 'selectedPage' in part;

function isWithin(object: UiObject, part: Part): boolean {
  let at: UiObject | null = isController(part) ? part.owner : part;
  while (at && at !== object) at = at.parent ?? at.holder;
  return at !== null;
}

import type { Controller } from './Controller';
import type { UiObject } from './UiObject';

type Part = UiObject | Controller;

interface Place {
  part: Part;
  property: string;
  /** Value before the row was drawn for the first time. */
  first: unknown;
  /** Number of the drawing that has set the property last; 0 if it has its first value again. */
  written: number;
}

class Row {
  readonly places = new Map<Part, Place[]>();
  drawing = 0;
}

const rows = new WeakMap<UiObject, Row>();
let drawn: Row | null = null;

/**
 * Draws a row of a list. Rows are reused, and not every entry sets every text, picture and mark.
 * Properties that the previous drawing has set, but not this one, get their first value back. Listeners stay.
 */
export function drawRow(object: UiObject, draw: () => void): void {
  let row = rows.get(object);
  if (!row) rows.set(object, (row = new Row()));
  row.drawing++;
  const outer = drawn;
  drawn = row;
  try {
    draw();
  } finally {
    drawn = null;
    clean(object, row);
    drawn = outer;
  }
}

/** Called by setters before they change a property, so that `drawRow` can restore its first value. */
export function beforeWriting(part: Part, property: string): void {
  if (!drawn) return;
  let places = drawn.places.get(part);
  if (!places) drawn.places.set(part, (places = []));
  let place = places.find((one) => one.property === property);
  if (!place) places.push((place = { part, property, first: part[property as keyof Part], written: 0 }));
  place.written = drawn.drawing;
}

/** Runs changes that `drawRow` must not undo: those by controllers, transitions, packages and the player. */
export function aside(write: () => void): void {
  const row = drawn;
  drawn = null;
  try {
    write();
  } finally {
    drawn = row;
  }
}

function clean(object: UiObject, { places, drawing }: Row): void {
  const left: Place[] = [];
  for (const list of places.values())
    for (const place of list) if (place.written && place.written !== drawing) left.push(place);
  // Restore controllers first, because their pages set colours and texts too.
  left.sort((a, b) => Number(isPage(b.part)) - Number(isPage(a.part)));
  for (const place of left) {
    const { part, property, first } = place;
    place.written = 0;
    // Some parts exist only while the row shows a certain entry.
    if (!isWithin(object, part)) {
      places.delete(part);
      continue;
    }
    Object.assign(part, { [property]: first });
    if (!isPage(part)) part.parent?.applyPages(part, property);
  }
}

const isPage = (part: Part): part is Controller => 'selectedPage' in part;

function isWithin(object: UiObject, part: Part): boolean {
  let at: UiObject | null = isPage(part) ? part.owner : part;
  while (at && at !== object) at = at.parent ?? at.holder;
  return at !== null;
}

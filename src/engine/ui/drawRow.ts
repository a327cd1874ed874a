import type { Controller } from './Controller';
import type { UiObject } from './UiObject';

type Part = UiObject | Controller;

interface Place {
  part: Part;
  property: string;
  /** What stood there before the row was drawn for the first time. */
  first: unknown;
  /** The drawing that wrote there last; 0 when it is as at first again. */
  written: number;
}

class Row {
  readonly places = new Map<Part, Place[]>();
  drawing = 0;
}

const rows = new WeakMap<UiObject, Row>();
let drawn: Row | null = null;

/**
 * A row shows one entry after the other, and not every entry has a text, a picture or a mark for each place:
 * what only the last drawing wrote gives way to what stood there at first. Listeners stay.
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

/** Setters tell it what they are about to change. */
export function beforeWriting(part: Part, property: string): void {
  if (!drawn) return;
  let places = drawn.places.get(part);
  if (!places) drawn.places.set(part, (places = []));
  let place = places.find((one) => one.property === property);
  if (!place) places.push((place = { part, property, first: part[property as keyof Part], written: 0 }));
  place.written = drawn.drawing;
}

/** For what pages, transitions, packages and the player write, not who draws the row. */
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
  // Pages bring colours and texts of their own.
  left.sort((a, b) => Number(isPage(b.part)) - Number(isPage(a.part)));
  for (const place of left) {
    const { part, property, first } = place;
    place.written = 0;
    // Some parts come and go with what they show.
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

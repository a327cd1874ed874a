/**
 * Returns the values for an editor after another player has changed the same settings. Values that this player has
 * edited stay; all other values are updated.
 */
export const keepPlayerEdits = <T extends readonly unknown[]>(shown: T, before: T, now: T): T =>
  shown.map((value, i) => (value === before[i] ? now[i] : value)) as unknown as T;

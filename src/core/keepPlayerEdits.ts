/** What an editor shows when others have changed the same settings: what the player has not touched follows them. */
export const keepPlayerEdits = <T extends readonly unknown[]>(shown: T, before: T, now: T): T =>
  shown.map((value, i) => (value === before[i] ? now[i] : value)) as unknown as T;

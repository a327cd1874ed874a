/** The entries of a list that a table or message holds as a text. Empty entries are left out. */
export function splitList(text: unknown, separator = ','): string[] {
  return String(text ?? '')
    .split(separator)
    .filter(Boolean);
}

/** Splits a list whose entries have a meaning by their position. Empty entries are kept. */
export function splitPlaces(text: unknown, separator = ','): string[] {
  const all = String(text ?? '');
  return all ? all.split(separator) : [];
}

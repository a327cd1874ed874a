/** The entries of a list that a table or message holds as a text; none for an empty or missing one. */
export function splitList(text: unknown, separator = ','): string[] {
  return String(text ?? '')
    .split(separator)
    .filter(Boolean);
}

/** The same where its place says what an entry is for: an empty one keeps it. */
export function splitPlaces(text: unknown, separator = ','): string[] {
  const all = String(text ?? '');
  return all ? all.split(separator) : [];
}

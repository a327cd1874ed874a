/** The entries of a list that a table or message holds as a text; none for an empty or missing one. */
export function splitList(text: unknown, separator = ','): string[] {
  return String(text ?? '')
    .split(separator)
    .filter(Boolean);
}

/** Whether a list in a text ("1,12,112") holds an id as a whole entry. */
export function hasId(text: string | number | null | undefined, id: string | number, separator = ','): boolean {
  if (text === null || text === undefined || text === '') return false;
  return String(text)
    .split(separator)
    .some((entry) => entry.trim() === String(id));
}

/**
 * Follows rows from one to the next. Ends at a row that was already visited, so that a loop in the table does no harm.
 */
export function followChain<T>(start: T | null | undefined, next: (row: T) => T | null | undefined): T[] {
  const rows = new Set<T>();
  for (let row = start; row && !rows.has(row); row = next(row)) rows.add(row);
  return [...rows];
}

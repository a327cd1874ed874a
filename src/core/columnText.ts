/** The cell of a table row in a column whose name is computed, such as `cost${quality}`. Empty if there is none. */
export function columnText(row: object | undefined, column: string): string {
  return String((row as Record<string, unknown> | undefined)?.[column] ?? '');
}

/** Stands in a list of files that names every one there is. */
export const WHOLE = '*';

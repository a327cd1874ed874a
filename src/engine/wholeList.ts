/**
 * Key in a manifest that lists all files of the game. Only with this key does a missing path mean that there is no such
 * file.
 */
export const LISTS_ALL_FILES = '*';

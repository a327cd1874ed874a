/** What went wrong at the start, in words for whoever started the server. */
export class StartError extends Error {}

/** One line that says what to do; anything unforeseen keeps its stack. */
export const printError = (error: unknown): void => console.error(error instanceof StartError ? error.message : error);

/** For a program that cannot go on. */
export function giveUp(error: unknown): never {
  printError(error);
  process.exit(1);
}

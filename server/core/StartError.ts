/** An error at the start. Its message tells the person who started the server what to do. */
export class StartError extends Error {}

/** Prints the message of a `StartError`, and any other error with its stack. */
export const printError = (error: unknown): void => console.error(error instanceof StartError ? error.message : error);

/** Prints an error and ends the program. */
export function giveUp(error: unknown): never {
  printError(error);
  process.exit(1);
}

// Texts of refusals that several features give.
const REFUSED = 3;
export const NOT_OPEN = 105211;
export const HIGHEST = 209017;

/** A request that is not granted; the number is the id of the text that the player reads. */
export class Refusal extends Error {
  constructor(readonly errno: number) {
    super(`refused with ${errno}`);
  }
}

/** Without a number the player reads only that the request was refused. */
export function refuse(errno = REFUSED): never {
  throw new Refusal(errno);
}

/** Refuses unless the condition holds. */
export function need(condition: unknown, errno?: number): asserts condition {
  if (!condition) refuse(errno);
}

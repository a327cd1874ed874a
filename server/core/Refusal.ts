import type { TextId } from '../../src/core/texts';

// Texts of refusals that several features give.
const REFUSED = 3;

/** A request that is not granted; the number is the id of the text that the player reads. */
export class Refusal extends Error {
  constructor(readonly errno: TextId) {
    super(`refused with ${errno}`);
  }
}

/** Without a number the player reads only that the request was refused. */
export function refuse(errno: TextId = REFUSED): never {
  throw new Refusal(errno);
}

/** Refuses unless the condition holds. */
export function need(condition: unknown, errno?: TextId): asserts condition {
  if (!condition) refuse(errno);
}

import type { TextId } from '../../src/core/texts';

// Text that the player reads if the refusal has none of its own: "The server refused this request."
const REFUSED_TEXT = 3;

/** Thrown to refuse a request. `errno` is the id of the text that the player reads. */
export class Refusal extends Error {
  constructor(readonly errno: TextId) {
    super(`refused with ${errno}`);
  }
}

/** Refuses the request. Without `errno` the player reads only that it was refused. */
export function refuse(errno: TextId = REFUSED_TEXT): never {
  throw new Refusal(errno);
}

/** Refuses the request unless the condition holds. */
export function need(condition: unknown, errno?: TextId): asserts condition {
  if (!condition) refuse(errno);
}

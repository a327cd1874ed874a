import type { TextId } from '../../src/core/texts';
import { REFUSED } from '../../src/proto/errorNumbers';

/** Thrown to refuse a request. `errno` is the id of the text that the player reads. */
export class Refusal extends Error {
  constructor(readonly errno: TextId) {
    super(`refused with ${errno}`);
  }
}

/** Refuses the request. Without `errno` the player reads only that it was refused. */
export function refuse(errno: TextId = REFUSED): never {
  throw new Refusal(errno);
}

/** Refuses the request unless the condition holds. */
export function need(condition: unknown, errno?: TextId): asserts condition {
  if (!condition) refuse(errno);
}

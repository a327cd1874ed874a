/** A request that is not granted; the number is the id of the text that the player reads. */
export class Refusal extends Error {
  constructor(readonly errno: number) {
    super(`refused with ${errno}`);
  }
}

export function refuse(errno: number): never {
  throw new Refusal(errno);
}

/** Refuses unless the condition holds. */
export function need(condition: unknown, errno: number): asserts condition {
  if (!condition) refuse(errno);
}

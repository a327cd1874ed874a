/**
 * The server's random numbers range from 0 to 9999. They are divided by this value to get a fraction. All clients pick
 * the same elements with the same number.
 */
const SERVER_RANDOM_RANGE = 10000;
/** Passed instead of a random number of the server: the client chooses for itself. */
const AT_RANDOM = -1;

export class ArrayUtil {
  static shuffle<T>(list: T[]): T[] {
    for (let i = list.length - 1; i > 0; i--) {
      const j = Math.floor(Math.random() * (i + 1));
      [list[i], list[j]] = [list[j], list[i]];
    }
    return list;
  }

  /** Picks an element: at random, or with the server's random number `r`, so that all clients pick the same. */
  static randomOne<T>(list: readonly T[], r = AT_RANDOM): T | undefined {
    return list[Math.floor(fraction(r) * list.length)];
  }

  /**
   * Picks up to `n` different elements: at random, or with the server's random number `r`, so that all clients pick the
   * same.
   */
  static randomN<T>(list: readonly T[] | null | undefined, n: number, r = AT_RANDOM): T[] | null {
    if (!list?.length || !(n > 0)) return null;
    // All picks use the same random position: 0.5 always takes the middle one of the remaining candidates.
    const position = fraction(r);
    const candidates = [...list];
    const picked: T[] = [];
    while (candidates.length > 0 && picked.length < n) {
      const index = Math.floor(position * candidates.length);
      picked.push(candidates[index]);
      // The last candidate takes the place of the picked one.
      candidates[index] = candidates[candidates.length - 1];
      candidates.length -= 1;
    }
    return picked;
  }

  static del<T>(list: T[], element: T): void {
    const index = list.indexOf(element);
    if (index >= 0) list.splice(index, 1);
  }
}

/** Converts a random number of the server to a fraction from 0 to below 1. */
function fraction(r: number): number {
  return r === AT_RANDOM ? Math.random() : r / SERVER_RANDOM_RANGE;
}

/**
 * The server's random numbers range from 0 to 9999. They are divided by this value to get a fraction. All clients pick
 * the same elements with the same number.
 */
const SERVER_RANDOM_RANGE = 10000;

export class ArrayUtil {
  static shuffle<T>(list: T[]): T[] {
    for (let i = list.length - 1; i > 0; i--) {
      const j = Math.floor(Math.random() * (i + 1));
      [list[i], list[j]] = [list[j], list[i]];
    }
    return list;
  }

  /** Picks an element with the server's random number `r`, or at random if `r` is -1. */
  static randomOne<T>(list: readonly T[], r = -1): T | undefined {
    return list[Math.floor(fraction(r) * list.length)];
  }

  /**
   * Picks up to `n` different elements with the server's random number `r`, or at random if `r` is -1. The same number
   * determines all of them.
   */
  static randomN<T>(list: readonly T[] | null | undefined, n: number, r = -1): T[] | null {
    if (!list?.length || !(n > 0)) return null;
    const share = fraction(r);
    const candidates = [...list];
    const picked: T[] = [];
    for (let left = list.length; left > 0 && picked.length < n; left--) {
      const index = Math.floor(share * left);
      picked.push(candidates[index]);
      // The last candidate takes the place of the picked one.
      candidates[index] = candidates[left - 1];
    }
    return picked;
  }

  static del<T>(list: T[], element: T): void {
    const index = list.indexOf(element);
    if (index >= 0) list.splice(index, 1);
  }
}

/** Converts a random number of the server to a fraction from 0 to below 1. For -1, the fraction is random. */
function fraction(r: number): number {
  return r === -1 ? Math.random() : r / SERVER_RANDOM_RANGE;
}

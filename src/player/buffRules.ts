/** Buffs of items: their number names a group in the tens and a grade within it in the ones; 0 belongs to no group. */

export function sameGroup(a: number, b: number): boolean {
  return a > 0 && b > 0 && Math.floor(a / 10) === Math.floor(b / 10);
}

/** Whether a buff must wait for a higher grade of its group. */
export function isOutranked(grade: number, running: readonly number[]): boolean {
  return running.some((other) => sameGroup(other, grade) && other > grade);
}

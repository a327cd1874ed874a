/**
 * Groups of item buffs. A buff's number (`gp`) has the group in its tens and the grade in its ones. 0 means no group.
 */

export function sameGroup(a: number, b: number): boolean {
  return a > 0 && b > 0 && Math.floor(a / 10) === Math.floor(b / 10);
}

/** Whether a buff cannot be activated, because a higher grade of its group is active. */
export function isOutranked(grade: number, running: readonly number[]): boolean {
  return running.some((other) => sameGroup(other, grade) && other > grade);
}

/**
 * Pages of the achievement banner, one for each kind of achievement. Two pages are not listed here: 1 for a step of an
 * officer's mission, and 3 for a pair of heroes.
 */
export enum ComAchieveState {
  TASK = 0,
  TASK_ACHIEVEMENT = 2,
  HERO_FIGHTING = 4,
}

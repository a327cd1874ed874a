/** Looks of the short banner. 1 is a step of an officer's mission, 3 a pairing of heroes. */
export enum ComAchieveState {
  TASK = 0,
  TASK_ACHIEVEMENT = 2,
  HERO_FIGHTING = 4,
}

/** Targets of the hints that a hand points at while no tutorial runs. */
export enum GUIDE_WEAK_TYPE {
  BUILD_UPLEVEL = 1,
  GUIDE_MISSION_SIMPLE,
  HERO_TEAM_AUTO,
  HERO_TEAM_COMBAT,
}

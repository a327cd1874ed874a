/** Buttons at which a hand can point as a hint while no tutorial runs. */
export enum GUIDE_WEAK_TYPE {
  BUILD_UPLEVEL = 1,
  GUIDE_MISSION_SIMPLE,
  HERO_TEAM_AUTO,
  HERO_TEAM_COMBAT,
}

/** What the soft hints point at. */
export enum GUIDE_WEAK_TYPE {
  BUILD_UPLEVEL = 1,
  GUIDE_MISSION_SIMPLE,
  HERO_TEAM_AUTO,
  HERO_TEAM_COMBAT,
}

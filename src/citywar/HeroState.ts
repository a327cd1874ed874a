/** Where a troop group is (`nState`). Each value is one bit. */
export enum HeroState {
  NORMAL = 0,
  CITY_WAR = 1,
  RMAP = 2,
  CAMP = 4,
  DYNASTY = 8,
  CITY_AUTO = 16,
}

/** Where the troop group of a hero is; bits of one number. */
export enum HeroState {
  NORMAL = 0,
  CITY_WAR = 1,
  RMAP = 2,
  CAMP = 4,
  DYNASTY = 8,
  CITY_AUTO = 16,
}

/** What the player can use a hero's souls for now: the result of `HeroData.getHeroLocaStates`. */
export enum SoulUse {
  /** The player does not have the hero yet, but enough souls to activate him. */
  ACTIVATE = 1,
  RAISE_STAR,
  NOTHING,
  RAISE_UNION,
}

import type { HeroDataClass } from '../hero/heroes/HeroDataClass';
import { ComSlot } from '../ui/widgets/ComSlot';

/** Pages of the controller `is_show` of a place in a team. */
export enum TeamPlace {
  HERO,
  EMPTY,
}

/** What a slot shows of one of the player's own heroes. */
export const ownHeroSlot = ({ id, lv, star, potential, rank }: HeroDataClass) => ({
  type: ComSlot.HERO,
  itemID: id,
  itemValue: lv,
  star,
  potential,
  heroRank: rank,
});

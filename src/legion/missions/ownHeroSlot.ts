import type { UiComponent } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { ComSlot } from '../../ui/widgets/ComSlot';

/** Shows a hero in a slot, with the level, star and rank that the player's own hero has. */
export function showOwnHero(slot: UiComponent, itemID: number): void {
  const { lv = 1, star, potential, rank } = HeroData.getHeroById(itemID) ?? {};
  ComSlot.createEx(slot, { type: ComSlot.HERO, itemID, itemValue: lv, star, potential, heroRank: rank, isClick: true });
}

import type { UiComponent } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { ComSlot } from '../../ui/widgets/ComSlot';

/** A hero as far as the player has raised him. */
export function showOwnHero(slot: UiComponent, itemID: number): void {
  const { lv = 1, star, potential, rank } = HeroData.getHeroById(itemID) ?? {};
  ComSlot.createEx(slot, { type: ComSlot.HERO, itemID, itemValue: lv, star, potential, heroRank: rank, isClick: true });
}

/*
 * Fills a list with hero slots through a renderer that looks up the hero for each index.
 */
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { ArenaHero } from './arena/RefreshUser';

export interface ShownHero extends Pick<ArenaHero, 'id' | 'level' | 'star' | 'heroQuality'> {
  rank?: number;
}

/** Draws a slot for each hero, and empty slots up to the number `places`. */
export function fillHeroes(list: UiList, heroes: readonly ShownHero[], places = heroes.length): void {
  // The renderer keeps the array itself, so a later redraw reads its contents at that time.
  list.itemRenderer = (index: number, slot: UiComponent) => {
    const hero = heroes[index];
    // With 3 heroes and 5 places, indexes 3 and 4 find no hero and get an empty slot.
    if (hero)
      ComSlot.createEx(slot, {
        type: ComSlot.HERO,
        itemID: hero.id,
        itemValue: hero.level,
        star: hero.star,
        potential: hero.heroQuality,
        heroRank: hero.rank,
      });
    else ComSlot.clear(slot);
  };
  list.numItems = places;
}

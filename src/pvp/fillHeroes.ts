import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { ArenaHero } from './RefreshUser';

/** One slot for each hero of a team. */
export function fillHeroes(list: UiList, heroes: readonly ArenaHero[]): void {
  list.itemRenderer = (index: number, slot: UiComponent) => {
    const { id, level, star, heroQuality } = heroes[index];
    ComSlot.createEx(slot, { type: ComSlot.HERO, itemID: id, itemValue: level, star, potential: heroQuality });
  };
  list.numItems = heroes.length;
}

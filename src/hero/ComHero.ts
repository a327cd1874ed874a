import type { UiComponent } from '../engine/ui/UiComponent';

/** Which hero (or troop type) a head shows, and how. */
export interface ComHeroParam {
  com: UiComponent;
  id: number;
  lv?: number;
  rank?: number;
  star?: number;
  itArmy?: number;
  armyLv?: number;
  potential?: number;
}

export class ComHero {
  static create(_param: ComHeroParam): ComHero {
    return new ComHero();
  }

  static clearSlot(_component: UiComponent): void {}
}

import type { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';

export class PlayerGroupsData {
  private static _inst: PlayerGroupsData | null = null;

  static get inst(): PlayerGroupsData {
    return (PlayerGroupsData._inst ??= new PlayerGroupsData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  getHeroState(_heroId: number): HeroState {
    return HeroState.NORMAL;
  }

  /** The troop group that holds a hero. */
  getGroups(_heroId: number): { nUID: number; nState: HeroState; nStateSecond: HeroCityWarState; strName: string; getCityID(): number } | null {
    return null;
  }

  getAutoGroupsArr(_autoState: number, _withIdle = false): object[] {
    return [];
  }

  AutoCWRewardArr: unknown[] = [];
  AutoQHRewardArr: unknown[] = [];

  AutoCWRewardRedP(): boolean {
    return false;
  }

  AutoQHRewardRedP(): boolean {
    return false;
  }

  getGroupsIsAutoING(): boolean {
    return false;
  }

  checkGuide(_functionId: number, _mark = true): boolean {
    return false;
  }
}

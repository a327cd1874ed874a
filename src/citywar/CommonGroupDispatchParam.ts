import { ComPublicData } from '../core/ComPublicData';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { HeroState } from './HeroState';

/** What a group is chosen for. */
export class CommonGroupDispatchParam extends ComPublicData {
  /** Where it is to go: into a city war, the barracks, or onto one of the maps. */
  nType = HeroState.CITY_WAR;
  /** The battle type that says whether beaten groups can be revived. */
  nFormationID = 0;
  /** In a city war "city,side": 1 attacks, 2 defends. */
  strTypeParam = '';
  /** Starts at the first group that can be revived. */
  isLocationRebirth = false;
  /** On the maps: gets `args`, then the group. */
  caller: object | null = null;
  method: ((...args: never[]) => void) | null = null;
  args: unknown[] | null = null;

  get cityId(): number {
    return Number(this.strTypeParam.split(',')[0]) || 0;
  }

  get side(): number {
    return Number(this.strTypeParam.split(',')[1]) || 0;
  }

  choose(group: PlayerGroupsItemData): void {
    this.method?.apply(this.caller, [...(this.args ?? []), group] as never[]);
  }
}

import { ComPublicData } from '../core/ComPublicData';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { HeroState } from './HeroState';

/** Parameters of the window in which the player chooses a troop group. */
export class CommonGroupDispatchParam extends ComPublicData {
  /** Destination of the group: a city war, the barracks, the treasure map, or the king war. */
  nType = HeroState.CITY_WAR;
  /** Id of the battle type. It decides whether fallen groups can be revived. */
  nFormationID = 0;
  /** Only for a city war: "city,side". Side 1 attacks, 2 defends. */
  strTypeParam = '';
  /** Whether the list scrolls to the first group that can be revived. */
  isLocationRebirth = false;
  /** Only for a field map: `method` is called on `caller` with `args` and the chosen group. */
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

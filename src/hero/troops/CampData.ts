import type { UiComponent } from '../../engine/ui/UiComponent';
import type { Messages } from '../../generated/proto/messages';
import * as ownTroops from './ownTroops';
import * as troopLists from './troopLists';
import { CampFunctions } from './CampFunctions';

/**
 * What the client remembers about the player's troop types while he plays: the refinement level, which troops and skills
 * are new, and values from before an upgrade. `CampFunctions` adds all functions that read the troops.
 */
export class CampData extends CampFunctions {
  private static _inst: CampData | null = null;

  static get inst(): CampData {
    return (CampData._inst ??= new CampData());
  }

  /** Refinement level and experience, which all troop types share. */
  RefreshLv = 0;
  RefreshExp = 0;
  /** Whether the first list of troop types has arrived after the login. */
  firstRefresh = false;
  /** Whether a refinement request is waiting for its result. */
  cantRfresh = false;
  /** `upgradeType` of the last request for levels, see `CampLogic.sendBarracksUpgrade`. */
  continuousUp = 0;
  /** Troop types that the player has got and not looked at yet, by template id. */
  newActiveArmyID: Record<string, boolean> = {};
  /** The last one of these troop types; 0 for none. */
  newArmyID = 0;
  /** Newly unlocked skills. The key is the id of the troop type followed by that of the skill. */
  campStarSkill: Record<string, boolean> = {};
  // Values from before an upgrade. The troop pages compare them with the new ones.
  /** Attributes of the troop type before the last upgrade that the player has requested. */
  campOldProp: Record<string, number> = {};
  /** Attributes and level of the troop type before its last new level. */
  lastAttibute: Record<string, number> = {};
  heroPreviousLv = 0;
  /** Power of the hero who leads the troops, before their last support upgrade. */
  CampBindHeroPower = 0;

  receiveLogin(): void {}

  /** Forgets the player's troop types when he logs out. */
  clearData(): void {
    ownTroops.troopsById.clear();
    troopLists.featured.length = 0;
    this.firstRefresh = false;
    this.newActiveArmyID = {};
    this.newArmyID = 0;
    this.campStarSkill = {};
    this.continuousUp = 0;
    this.campOldProp = {};
    this.lastAttibute = {};
    this.heroPreviousLv = this.CampBindHeroPower = 0;
    this.initRefresh(0, 0);
    this.cantRfresh = false;
  }

  /** Stores the refinement level and its experience. */
  initRefresh(level: number, experience: number): void {
    this.RefreshLv = level;
    this.RefreshExp = experience;
  }

  /** Marks troop types that the player did not own before as new. Before the first list has arrived, none is known. */
  updataActive(infos: readonly Messages['ProtoBarracks.SoldierInfo'][]): void {
    if (!this.firstRefresh) return;
    for (const { soldierId } of infos) {
      if (ownTroops.getIsHadArmy(soldierId)) continue;
      this.newActiveArmyID[soldierId] = true;
      this.newArmyID = soldierId;
    }
  }

  getRedPoint(button: UiComponent, show: boolean, x = 0, y = 0): void {
    button.showRedPoint(show, 0, x, y);
  }
}

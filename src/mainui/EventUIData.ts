import { ActivityArrowLogic } from '../activity/ActivityArrowLogic';
import { DynastyLogic } from '../court/DynastyLogic';
import { EscortData } from '../events/EscortData';
import { EveDemonArmyData } from '../events/EveDemonArmyData';
import { TimeAxisLogic } from '../events/TimeAxisLogic';
import { WorldBossData } from '../events/WorldBossData';
import { TaxesLogic } from '../home/taxes/TaxesLogic';
import { CityData } from '../worldmap/CityData';
import { KingMissions } from '../events/KingMissions';

/** Red dot for the events window. */
export class EventUIData {
  /** Whether the player can claim or do something in any of the events. */
  static isShowRedPoint(): boolean {
    return (
      EventUIData.isShowTaxesRedPoint() ||
      WorldBossData.inst.isShowRedPoint() ||
      // The player can attack the demon army, or claim a reward for his damage.
      EveDemonArmyData.inst.isShowRedPoint() ||
      // Armies of computer players attack cities or march to them.
      CityData.inst.ShowDemonArmyRedPoint() ||
      DynastyLogic.isShowRedDot() ||
      ActivityArrowLogic.isShowRedDot() ||
      EscortData.inst.isShowRedDot() ||
      KingMissions.isShowRedDot() ||
      TimeAxisLogic.isShowRedDot()
    );
  }

  static isShowTaxesRedPoint(): boolean {
    return TaxesLogic.hasFreeLevy();
  }
}

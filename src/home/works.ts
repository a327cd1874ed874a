import { GameDataConfig as D } from '../core/GameDataConfig';
import { numberSetting } from '../core/numberSetting';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { BuildData } from './BuildData';
import { ManorLogic } from './ManorLogic';
import { TechLogic } from './tech/TechLogic';

/** The next level of a building or technology, for windows that show or shorten the work on it. */
export interface Work {
  readonly name: string;
  /** Level before the upgrade. */
  readonly level: number;
  readonly icon: string;
  readonly fullTime: number;
  /** End of the work in server seconds; 0 if nothing is running. */
  readonly endTime: number;
  readonly isFree: boolean;
  /** Number of last seconds that the player can skip for free. */
  readonly freeTime: number;
  /** Type of the shop that sells speed-up items for this work. */
  readonly shopType: number;
  getNeedTime(whole?: boolean): number;
  speedUp(itemID: number, itemValue: number): void;
  finishFree(): void;
  /** Finishes only the upgrade from `level`, even if the next upgrade has started meanwhile. */
  finishForGold(): void;
}

/** The next level of the building on a plot; null if the plot is empty. */
export function buildingWork(landID: number): Work | null {
  const land = BuildData.instance.getBuildInfoByLandID(landID);
  if (!land) return null;
  const { id, level } = land;
  return {
    name: land.name,
    level,
    icon: ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, id),
    fullTime: land.getUpgradeMaxTime(),
    endTime: land.upgradeEndTime,
    isFree: land.isUplevelFree(),
    freeTime: numberSetting(Setting.FREE_BUILDING_SECONDS),
    shopType: D.SHOP_TYPE_BUILD_CD,
    getNeedTime: (whole = true) => land.getUpgradeNeedTime(whole),
    speedUp: (itemID, itemValue) => ManorLogic.sendManorCDBuildReq({ landID, itemID, itemValue }),
    finishFree: () => ManorLogic.sendManorCDBuildReq({ landID }),
    finishForGold: () => ManorLogic.sendTimelyUplevelBuild({ buildID: id, landID, buildLv: level }),
  };
}

/** The next level of a technology. */
export function researchWork(techID: number): Work {
  const { data } = TechLogic;
  const { techLevel, upEndtime, upMaxTime } = data.getTech(techID);
  return {
    name: TemplateReader.getTemplateById(TemplateReader.TECH_TREE, techID)?.name ?? '',
    level: techLevel,
    icon: ResConfig.getTechTreeIconUrl(techID),
    fullTime: upMaxTime,
    endTime: upEndtime,
    isFree: upEndtime > 0 && data.isTechUplevelFree(techID),
    freeTime: numberSetting(Setting.FREE_RESEARCH_SECONDS),
    shopType: D.SHOP_TYPE_TECH_CD,
    getNeedTime: (whole = true) => {
      const secondsLeft = data.getTechUplevelNeedTime(techID);
      return whole ? Math.ceil(secondsLeft) : secondsLeft;
    },
    speedUp: (itemID, itemValue) => TechLogic.sendTechUplevelCD({ techID, itemID, itemValue }),
    finishFree: () => TechLogic.sendTechUplevelCD({ techID }),
    finishForGold: () => TechLogic.sendTechImmediatelyUplevel(techID, techLevel),
  };
}

/*
 * Builds a city with lands, technologies, shops and player attributes, and supplies the arguments
 * of the panels that show it. city() is the common base of the samples, and stores() adds stock
 * and production after it where a panel needs them. End times are counted from the server time at
 * the moment of the call, so the upgrade and the research are still running when the panel opens.
 */
import { GameDataConfig as D } from '../../../src/core/GameDataConfig';
import { SysGameConfig } from '../../../src/core/SysGameConfig';
import { BuildData } from '../../../src/home/BuildData';
import { TaxesLogic } from '../../../src/home/taxes/TaxesLogic';
import { TechLogic } from '../../../src/home/tech/TechLogic';
import { PropertySLogic } from '../../../src/player/PropertySLogic';
import { CharData } from '../../../src/player/CharData';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';
import { fullShop } from './shop';

const HALL = 1;

/** The hall is being upgraded, and a technology is being researched. */
export function city(): void {
  heroes();
  // Rounded down because BigInt throws a RangeError on a fraction, and this value goes into BigInt
  // fields below.
  const now = Math.floor(CharData.getCurServerTime());
  // With ends left at 0 the end time is 0n and no queue is used. With 2400 it is now + 2400 in
  // queue 1.
  const land = (manorId: number, buildId: number, level: number, ends = 0) => ({
    playerUid: 1n,
    manorId,
    buildId,
    level,
    upgradeEndTime: BigInt(ends && now + ends),
    upgradeQueue: ends ? 1 : 0,
    foodSilverLastAcqTime: BigInt(now - 9000),
    totalProduceTime: 0n,
    addProsperity: 0n,
    acqResourceNum: 0,
  });
  // Clearing first keeps lands of an earlier sample from mixing with the ones below.
  BuildData.instance.clearData();
  BuildData.instance.initData([
    land(HALL, D.BUILD_ID_DA_DIAN, 5, 2400),
    land(2, D.BUILD_ID_XUE_YUAN, 5),
    land(3, D.BUILD_ID_BARRACK, 4),
    land(4, D.BUILD_ID_TAX, 3),
    land(12, D.BUILD_ID_RES_WAREHOUSE, 3),
    land(23, D.BUILD_ID_NONG_TIAN, 4),
    land(24, D.BUILD_ID_FA_MU_CHANG, 2),
  ]);
  // Follows the same rule as land: ends of 0 means that no research is running.
  const tech = (techId: number, techLv: number, ends = 0) => ({
    techId,
    techLv,
    techUpGradeEndTime: BigInt(ends && now + ends),
    upgradeQueue: ends ? 1 : 0,
    addProsperity: 0n,
  });
  // Only 10201 is in progress, with 1500 left to run.
  TechLogic.data.init([tech(10101, 10), tech(10201, 4, 1500), tech(10202, 3), tech(10302, 1), tech(20101, 2)]);
  for (const type of [D.SHOP_TYPE_BUILD_CD, D.SHOP_TYPE_TECH_CD, D.SHOP_TYPE_RES_BUNDLE]) fullShop(type);
  // Assigning by index changes these three attributes and leaves the other entries of the array
  // alone.
  Object.assign(CharData.m_aryBaseAttr, {
    [SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV]: 4,
    [SysGameConfig.PLAYER_ATTR_HOME_BOOM_EXP]: 520,
    [SysGameConfig.PLAYER_ATTR_TERRITORY_LEVEL]: 2,
  });
}

/** The resources that the city holds and produces, and some packs in the bag. */
function stores(): void {
  // All five resources have a stock of 1e9, but production is given only for food, wood and money.
  PropertySLogic.recvUpdateInfo({
    propertySInfo: {
      totalAttr: { smoney: 1e9, sfood: 1e9, swood: 1e9, sstone: 1e9, siron: 1e9, mfood: 2, mwood: 1.5, mmoney: 0.5 },
      techAttr: [],
      factionAttr: [],
      buildAttr: [],
      createBuildAttr: [],
    },
  });
}

export const panels: PanelSamples = {
  BUILD_UPLEVEL_CD_WND: () => {
    city();
    return { landID: HALL };
  },
  BUILD_UPLEVEL_DLG: () => {
    city();
    stores();
    return { id: D.BUILD_ID_RES_WAREHOUSE, landID: D.BUILD_ID_RES_WAREHOUSE };
  },
  BUILDQUEUElST: city,
  BUILD_CREATE_LIST_WND: () => {
    city();
    return { data: BuildData.getBuildInfoByBuildID(D.BUILD_ID_KONG_DI), targetBuildID: D.BUILD_ID_TIE_KUANG_CHANG };
  },
  HOME_BOOM: () => {
    city();
    return { tab: 0 };
  },
  TERRITORY_LEVEL_UP: city,
  WAREHOUSE_DLG: () => {
    city();
    stores();
    return { resID: D.RESOURCE_ID_MU };
  },
  BUILD_RESOURCE_ADD_WND: () => {
    city();
    stores();
    return { needResType: D.RESOURCE_ID_SILVER, needResValue: 900_000_000 };
  },
  BUILD_RESOURCE_AUTO_ADD_WND: () => {
    city();
    // stores() is not called here, so this sample sets no stock of its own.
    return {
      needResType: D.RESOURCE_ID_SILVER,
      needResValue: 900_000_000,
      maxValue: 1,
      aryItemUse: [
        { itemID: 30116, itemNum: 2 },
        { itemID: 30126, itemNum: 5 },
      ],
    };
  },
  TECH_DLG: () => {
    city();
    return { techID: 1 };
  },
  TECH_UPLEVEL_WND: () => {
    city();
    // 10301 is not in the list that city() passes to TechLogic, so this technology has no entry of
    // its own, unlike 10302.
    return { techID: 10301 };
  },
  BUILD_AUTO_CREATE_RESULT: () => {
    city();
    // Set after city(). The panel gets no argument and depends on these fields of BuildData.
    BuildData.m_nAutoCreateEndTime = CharData.getCurServerTime() + 20_000;
    BuildData.m_strAutoCreateLog = '12:12:0:2:3,2:2:2:5:6';
  },
  CHANGE_SKIN_DLG: () => {
    city();
    BuildData.actSkinArray = [30150, 30151];
  },
  TAXES_DLG: () => {
    city();
    // Rounding comes before the multiplication, so the result is a whole number of seconds
    // expressed in milliseconds, 27,000 seconds ahead.
    TaxesLogic.recvGetInfo({
      resetResourcesFreeTime: BigInt(Math.floor(CharData.getCurServerTime() + 27_000) * 1000),
      LevyResourcesInfo: [
        { type: 'lfood', resourcesLevyTimes: 0, resourcesCost: 10, resourcesFreeTimes: 2 },
        { type: 'lmoney', resourcesLevyTimes: 1, resourcesCost: 20, resourcesFreeTimes: 0 },
      ],
      critPoint: 140,
      freePointCrit: 35,
    });
  },
  BUILD_INFO_DLG: () => {
    city();
    // Land 23 is one of those that city() fills, at level 4.
    return { buildData: BuildData.instance.getBuildInfoByLandID(23) };
  },
};

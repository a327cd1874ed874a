import { ActivityLogic } from '../activity/ActivityLogic';
import { AutoState } from '../citywar/AutoState';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TimeUtil } from '../core/TimeUtil';
import { EscortData } from '../events/EscortData';
import { GodHeroLogic } from '../events/GodHeroLogic';
import { ServerMissionLogic } from '../events/ServerMissionLogic';
import { WorldBossData, BossState } from '../events/WorldBossData';
import { BuildData } from '../home/BuildData';
import { ManorLogic } from '../home/ManorLogic';
import { TaxesLogic } from '../home/taxes/TaxesLogic';
import { LegionData } from '../legion/LegionData';
import type { CrusadeInfo } from '../legion/crusadeRecords';
import { LegionLogic } from '../legion/LegionLogic';
import { CityData } from '../worldmap/CityData';
import { ConditionButton as B } from './ConditionButton';
import { EventTab, TroopsTab, OpeningNotice } from '../core/panelTabs';
import { isShowGTPop } from '../court/palaceDots';

// The shortcuts of `MainUnderCondition`: `CONDITIONS` says when each is shown, and `TAP_ACTIONS` what a tap on it does.
// A crusade is a planned attack on a city by a legion. The player is asked to join each crusade of his legion.

/**
 * Values of `responseStatus` with which the player can still join a crusade (a planned attack on a city by his legion):
 * no response, or ignored.
 */
const RESPONSES_BEFORE_JOINING = [0, 2];
const GOD_HERO_CHAPTER = 4;

/** Cities that need the player: lists of `isNoIgnoreFire`, and tabs of the window `COMMON_CONVERGE`. */
enum Cities {
  RALLIED,
  DECLARED_WAR,
  THREATENED,
}

/** Tabs of the window `HOME_BOOM`. */
enum BoomTab {
  PROSPERITY,
  TERRITORY,
}

/** A shortcut whose condition is met. */
export interface Condition {
  id: B;
  /** Group. Only the most important shortcut of a group is shown. */
  gid: number;
  /** Importance within the group. */
  sort: number;
  /** 1: the shortcut disappears after the player has used it. */
  red: number;
  /** 1: the list can contain the shortcut several times. */
  mul: number;
  funid: number;
  icon: string;
  name: string;
  /** The crusade that the player is asked to join. */
  TFInfo?: CrusadeInfo;
}

const isOpen = (entry: Condition) => !entry.funid || FunctionManage.inst.IsOpen(entry.funid);
const godHero = () => ActivityLogic.inst.getDataByDefineType(ActivityDefineType.GOD_HERO);
const hasCities = (list: Cities) => CityData.inst.isNoIgnoreFire()[list].length > 0;

/** Conditions under which the shortcuts are shown, in the order in which they are checked. */
export const CONDITIONS: [B, (entry: Condition, scene: SceneType) => boolean][] = [
  [B.LegionGift, () => LegionData.isGiftShowRedDot()],
  [B.LegionConverge, () => hasCities(Cities.RALLIED)],
  [B.LegionCityDeclare, () => hasCities(Cities.DECLARED_WAR)],
  [B.CityBeAttacked, () => hasCities(Cities.THREATENED)],
  [B.Taxes, (entry) => isOpen(entry) && TaxesLogic.isShowRedDot()],
  [B.Escort, (entry) => isOpen(entry) && EscortData.inst.isShowEscortRedDot()],
  [B.WorldBoss, (_, scene) => scene !== SceneType.RMAP && isWorldBossOpen()],
  [
    B.EveQA,
    (entry) => {
      const activity = isOpen(entry) ? ActivityLogic.inst.getDataByDefineType(ActivityDefineType.QA) : null;
      return (
        !!activity &&
        (ActivityLogic.inst.isNotice(activity.activityId) || ActivityLogic.inst.isStart(activity.activityId))
      );
    },
  ],
  [
    B.BuildHarvest,
    (_, scene) => scene === SceneType.HOME && BuildData.instance.isHarvest() && !SysGameConfig.GUIDE_ONGOING,
  ],
  [B.CityHarvest, () => LegionLogic.isHarvestShowRedDot() && !SysGameConfig.GUIDE_ONGOING],
  [B.HomeBoom, () => ManorLogic.isHomeBoomRedDot() || ManorLogic.isShowTerritoryRedDot()],
  [
    B.CAuto,
    (entry) =>
      isOpen(entry) &&
      PlayerGroupsData.AutoCWRewardArr.length > 0 &&
      !PlayerGroupsData.inst.getAutoGroupsArr(AutoState.CITY).length,
  ],
  [
    B.RAuto,
    (entry) =>
      isOpen(entry) &&
      PlayerGroupsData.AutoQHRewardArr.length > 0 &&
      !PlayerGroupsData.inst.getAutoGroupsArr(AutoState.RMAP).length,
  ],
  [
    B.CityOfficerTips,
    (entry) =>
      isOpen(entry) && CityData.inst.bInitInfo && !CityData.inst.getMyOfficerInfo() && !CityData.isOfficerFreeTime(),
  ],
  [B.CityOfficer_GTPop, (entry) => isOpen(entry) && isShowGTPop()],
  [
    B.WeekGodHero,
    (entry) => {
      const activity = isOpen(entry) ? godHero() : null;
      return !!activity && ActivityLogic.inst.isStart(activity.activityId);
    },
  ],
  [
    B.ServerMissionGodHero,
    (entry) => {
      const now = TimeUtil.curStimeStamp;
      const missions = ServerMissionLogic.inst;
      return (
        isOpen(entry) &&
        now >= missions.getChapterStarTime(GOD_HERO_CHAPTER) &&
        now <= missions.getChapterEndTime(GOD_HERO_CHAPTER)
      );
    },
  ],
  [B.GODBOX, (entry) => isOpen(entry) && GodHeroLogic.getGodBoxRedp()],
];

const isBossOnFieldMap = () => WorldBossData.inst.worldBossOpenId !== WorldBossData.WMAPBoss;

/** Whether the player has unlocked the current boss, and its fight is announced or running. */
export function isWorldBossOpen(): boolean {
  const { worldBossStatuInfo: boss } = WorldBossData.inst;
  if (!boss || (boss.state !== BossState.WAITS && boss.state !== BossState.FIGHTS)) return false;
  return FunctionManage.inst.IsOpen(isBossOnFieldMap() ? FunctionManageIdx.RMAP_BOSS : FunctionManageIdx.WORLD_BOSS);
}

/** What a tap on each shortcut does. */
export const TAP_ACTIONS: Partial<Record<B, (entry: Condition) => unknown>> = {
  [B.LegionHelp]: () => openPanel(P.LEGION_INTERIOR_HELP),
  [B.LegionGift]: () => openPanel(P.LEGION_INTERIOR_GIFT),
  [B.LegionConverge]: () => openPanel(P.COMMON_CONVERGE),
  [B.LegionCityDeclare]: () => openPanel(P.COMMON_CONVERGE, { tab: Cities.DECLARED_WAR }),
  [B.CityBeAttacked]: () => openPanel(P.COMMON_CONVERGE, { tab: Cities.THREATENED }),
  [B.Taxes]: () => openPanel(P.TAXES_DLG),
  [B.Escort]: () => openPanel(P.AC_EVENT, { tab: EventTab.ESCORT }),
  [B.WorldBoss]: () =>
    openPanel(P.AC_EVENT, { tab: isBossOnFieldMap() ? EventTab.FIELD_MAP_BOSS : EventTab.WORLD_BOSS }),
  [B.EveQA]: () => openPanel(P.AC_EVENT, { tab: EventTab.QUIZ }),
  [B.BuildHarvest]: harvestAll,
  [B.CityHarvest]: () => openPanel(P.LEGION_MAP_HARVEST),
  [B.LegionTFAnswer]: (entry) => openPanel(P.LEGION_TF_ANSWER, { TFInfo: entry.TFInfo }),
  [B.LegionTF]: () => openPanel(P.LEGION_TF),
  [B.HomeBoom]: () =>
    openPanel(P.HOME_BOOM, { tab: ManorLogic.isHomeBoomRedDot() ? BoomTab.PROSPERITY : BoomTab.TERRITORY }),
  [B.CAuto]: () => openPanel(P.FORCE_MAIN, { tab: TroopsTab.AUTOMATIC_CITY_WARS }),
  [B.RAuto]: () => openPanel(P.FORCE_MAIN, { tab: TroopsTab.AUTOMATIC_FIELD_MAP }),
  [B.CityOfficerTips]: () => openPanel(P.MAP_CITY_OFFICER),
  [B.CityOfficer_GTPop]: () => openPanel(P.PALACE_VISIT_GT_POP),
  [B.WeekGodHero]: () => {
    const activity = godHero();
    if (!activity) return;
    openPanel(P.ACTIVITY_OPENING, {
      ActivityNowID: OpeningNotice.LEGENDARY_HEROES_RUNNING,
      ActivityStartTime: activity.startTime,
    });
  },
  [B.ServerMissionGodHero]: () => openPanel(P.SERVER_MISSION, { tab: GOD_HERO_CHAPTER - 1 }),
  [B.GODBOX]: () => openPanel(P.ACTIVITY_OPENING, { ActivityNowID: OpeningNotice.FIELD_MAP_CHESTS }),
};

/** Harvests all fields that are ripe, and moves the city map to the first one. */
function harvestAll(): void {
  const ripeFields = BuildData.instance.getLandList().filter((land) => land.isHarvest());
  if (ripeFields.length) GameEventManager.event(E.BUILD_SEE_BUILD, ripeFields[0].id);
  for (const field of ripeFields) ManorLogic.sendManorAcqSilverFoodAndResourcesReq(field);
}

export const canJoinCrusade = ({ battleEndTime, responseStatus, startTime }: CrusadeInfo): boolean =>
  !battleEndTime && RESPONSES_BEFORE_JOINING.includes(responseStatus) && TimeUtil.curStimeStamp < startTime;
export const isAheadOrRunning = ({ battleEndTime, startTime }: CrusadeInfo): boolean =>
  !battleEndTime && TimeUtil.curStimeStamp <= LegionData.getTFMaxEndTime(startTime);

/**
 * Whether the event of the shortcut has ended since it was drawn, so that a tap opens nothing. This can happen only
 * with the hunt for legendary heroes.
 */
export const isOver = ({ id }: Condition): boolean => id === B.WeekGodHero && !godHero();

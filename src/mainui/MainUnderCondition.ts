import { ActivityLogic } from '../activity/ActivityLogic';
import { AutoState } from '../citywar/AutoState';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { GameDataConfig } from '../core/GameDataConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { PalaceLogic } from '../court/PalaceLogic';
import { report } from '../engine/report';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { EscortData } from '../events/EscortData';
import { GodHeroLogic } from '../events/GodHeroLogic';
import { ServerMissionLogic } from '../events/ServerMissionLogic';
import { WorldBossData, BossState } from '../events/WorldBossData';
import { BuildData } from '../home/BuildData';
import { ManorLogic } from '../home/ManorLogic';
import { TaxesLogic } from '../home/TaxesLogic';
import { LegionData } from '../legion/LegionData';
import type { CrusadeInfo } from '../legion/legionRecords';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { CityData } from '../worldmap/CityData';
import { ConditionButton as B } from './ConditionButton';
import { HudFolder } from './HudFolder';
import { Page } from '../ui/framework/Page';
import { EventTab, TroopsTab, OpeningNotice } from '../core/panelTabs';

const { API } = Proto;
/**
 * Values of `responseStatus` with which the player can still join a crusade (a planned attack on a city by his legion):
 * no response, or ignored.
 */
const RESPONSES_BEFORE_JOINING = [0, 2];
const GOD_HERO_CHAPTER = 4;
/** Attributes that affect the prosperity or the next level of the territory. */
const BOOM_ATTRIBUTES = new Set<number>([
  GameDataConfig.RESOURCE_ID_MU,
  GameDataConfig.RESOURCE_ID_SHI,
  SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV,
  SysGameConfig.PLAYER_ATTR_HOME_BOOM_EXP,
  SysGameConfig.PLAYER_ATTR_TERRITORY_LEVEL,
  20155,
  20156,
]);
const MAX_SHORTCUTS = 2;
const MORE_TEXT = 102115;
const HIDING_PANELS = new Set<number>([P.MAP_CITYOPERATIONG, P.RMAP_FIELD_INFO]);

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
interface Condition {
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

type Item = UiOf<'MainInterface/MainInterface_Condition.lst_condition_item'>;

/** Shortcuts to game features that need the player's attention now. */
export class MainUnderCondition extends Page<'MainInterface/MainInterface_Condition'> {
  private static _inst: MainUnderCondition | null = null;

  m_aryCondition: Condition[] = [];
  m_aryConditionByGroup: Condition[] = [];
  /** Shortcuts that the player has used and that are therefore hidden, as "player:button". */
  private readonly had_display = new Set<string>();
  private m_isBuildHarvest = false;
  private isBossOpen = false;
  private readonly list = this.view.getChild('lst_condition');
  /** Contains the shortcuts for which the list has no room. */
  private readonly folder = new HudFolder<Condition>(
    this.view.getChild('com_folder'),
    (entry, row) => this.draw(entry, row as UiObject as Item),
    (row) => this.onClickBtn(row),
  );

  constructor() {
    super('MainInterface/MainInterface_Condition');
    MainUnderCondition._inst = this;
    this.list.setRenderer(this, this.onRender);
    this.list.onRowSwitch(this, this.onClickBtn);
  }

  static get inst(): MainUnderCondition {
    return (MainUnderCondition._inst ??= new MainUnderCondition());
  }

  /** Shows the shortcuts and updates them after each event that can change their conditions. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.list.visible = true;
    this.updateMidConditionlst();
    const on = (method: (...args: never[]) => void, ...types: E[]) =>
      types.forEach((type) => GameEventManager.on(type, this, method, []));
    on(
      this.rebuild,
      E.PLAYER_LV_PANEL_HIDE_SUCCESS,
      E.ACTIVITY_UPDATE,
      E.CITY_UPDATE,
      E.CITY_UPDATE_ALL,
      E.CITY_RESOURCE_UPDATE,
      E.LEGION_INTERIOR_HELP_UPDATE,
      E.LEGION_TF_UPDATE,
      E.LEGION_INTERIOR_UPDATE,
      E.LEGION_EXIT,
      E.LEGION_HARVEST_UPDATE,
      E.LEGION_INTERIOR_GIFT,
      E.LEGION_JOB_MARK_CHANGE,
      E.BAG_UPDATE,
      E.BUILD_HARVEST,
      E.GUIDE_PLAY,
      E.GUIDE_OVER,
      E.PALACE_VISIT_GT_POP,
      E.EVENT_PUBLIC_TIMER_INTEGRAL_HOUR,
      E.SERVER_MISSION_UPDATE_CHAPTER,
      E.TAXES_UPDATE,
      E.TAXESINFO_UPDATE,
      E.PLAYERGROUPS_UPDATE,
      E.ESCORT_DOUBLE_TIME,
    );
    for (const code of [
      API.ProtoCityPos_CityPosCommonReq,
      API.ProtoGodHero_TreasureGodHeroGetIntoReq,
      API.ProtoGroups_GroupsUpdateAutoInfoReq,
      API.ProtoGroups_GroupsReceiveAutoGroupAwardReq,
      API.ProtoEscort_EscortEscortMarchSetOffReq,
      API.ProtoEscort_EscortReceiveEscortAwardReq,
      API.ProtoEscort_EscortReceiveEscortLvAwardReq,
    ])
      GameEventManager.onMsg(code, this, this.rebuild);
    on(this.checkEachSecond, E.EVENT_PUBLIC_TIMER_1S);
    on(this.attributeChanged, E.PLAYER_ATTR_UPDATE_SPECIFY);
    GameEventManager.on(E.PANEL_SHOW_SUCCESS, this, this.onPanel, [false]);
    GameEventManager.on(E.PANEL_HIDE_SUCCESS, this, this.onPanel, [true]);
    GameEventManager.on(E.BUILD_OPEN_MENU, this, this.showList, [false]);
    GameEventManager.on(E.BUILD_CLOSE_MENU, this, this.showList, [true]);
    return true;
  }

  /** The button of a shortcut. For a shortcut in the folder: the button of the folder, which has the last place. */
  getBtnByFunid(id: B): UiObject | null {
    const index = this.m_aryConditionByGroup.findLastIndex((entry) => entry.id === id);
    return index < 0 ? null : this.list.getChildAt(Math.min(index, MAX_SHORTCUTS - 1));
  }

  /** Rebuilds the list only once a frame, even after several events. */
  private rebuild(): void {
    timer.callLater(this, this.updateMidConditionlst);
  }

  /** Checks every second the conditions that change without an event. */
  private checkEachSecond(): void {
    const canHarvest = BuildData.instance.isHarvest();
    const isBossOpen = isWorldBossOpen();
    if (canHarvest === this.m_isBuildHarvest && isBossOpen === this.isBossOpen) return;
    this.m_isBuildHarvest = canHarvest;
    this.isBossOpen = isBossOpen;
    this.rebuild();
  }

  private attributeChanged(changed?: { resID: number }): void {
    if (changed && BOOM_ATTRIBUTES.has(changed.resID)) this.rebuild();
  }

  /** Hides the shortcuts while a panel is open that needs their place. */
  private onPanel(visible: boolean, panel: ComponentBasis): void {
    if (HIDING_PANELS.has(panel.panelID)) this.showList(visible);
  }

  private showList(visible: boolean): void {
    this.folder.close();
    this.list.visible = visible;
  }

  // Selecting and drawing the shortcuts

  /** Checks all conditions and shows the shortcuts whose condition is met. */
  updateMidConditionlst(): void {
    const scene = ManageBasis.SceneManage.CurrSceneID;
    if (scene <= SceneType.LOGIN) return;
    this.view.setPage('c_scene', scene);
    this.m_aryCondition = [];
    for (const [id, isMet] of CONDITIONS) {
      const entry = this.getBtnInfo(id);
      if (entry) this.aryConditionAdd(entry, isMet(entry, scene as SceneType));
    }
    this.checkLegionTF();
    this.redraw();
  }

  /**
   * Adds the shortcuts to the crusades (planned attacks on cities) of the player's legion: one for each crusade that he
   * can still join, and one to all crusades while any is planned or running.
   */
  private checkLegionTF(): void {
    const crusades = LegionData.inst.m_aryTF;
    if (!crusades || SysGameConfig.GUIDE_ONGOING) return;
    for (const crusade of crusades) {
      const answerShortcut = this.getBtnInfo(B.LegionTFAnswer);
      if (!answerShortcut) break;
      answerShortcut.TFInfo = crusade;
      this.aryConditionAdd(answerShortcut, canJoinCrusade(crusade));
    }
    const shortcutToAll = this.getBtnInfo(B.LegionTF);
    this.aryConditionAdd(shortcutToAll, crusades.some(isAheadOrRunning));
  }

  /** Reads a shortcut from the button table. The last two digits of its id are its importance, the others its group. */
  private getBtnInfo(id: B): Condition | null {
    const row = TemplateReader.getTemplateById(TemplateReader.BUTTON, id);
    if (!row) {
      report(`no button ${id}`);
      return null;
    }
    return {
      id,
      icon: row.icon,
      name: row.name,
      mul: row.mul,
      funid: row.funid,
      red: Number(row.red),
      gid: Math.floor(id / 100),
      sort: id % 100,
    };
  }

  /** Adds a shortcut to the list if its condition is met, otherwise removes it from there. */
  aryConditionAdd(entry: Condition | null, isMet: boolean, redraw = false): void {
    if (!entry) return;
    const isUsedUp = disappearsAfterUse(entry) && this.had_display.has(usedKey(entry.id));
    if (isMet && !isUsedUp) this.addToList(entry);
    else this.removeFromList(entry);
    if (redraw) this.redraw();
  }

  private addToList(entry: Condition): void {
    // `mul` is 1 for the answer to a crusade. The list has one such shortcut for each crusade.
    const canRepeat = entry.mul === 1;
    if (canRepeat || this.placeInList(entry) < 0) this.m_aryCondition.push(entry);
  }

  private removeFromList(entry: Condition): void {
    const place = this.placeInList(entry);
    if (place >= 0) this.m_aryCondition.splice(place, 1);
  }

  /** Index of the same shortcut in the list, for crusades that of the same crusade; -1 if it is not listed. */
  private placeInList({ id, TFInfo: crusade }: Condition): number {
    return this.m_aryCondition.findIndex(
      (listed) => listed.id === id && listed.TFInfo?.crusadeCityUid === crusade?.crusadeCityUid,
    );
  }

  /** Shows the most important shortcut of each group. */
  private redraw(): void {
    const bestOfGroup = new Map<number, Condition>();
    for (const entry of this.m_aryCondition)
      if (entry.sort > (bestOfGroup.get(entry.gid)?.sort ?? -1)) bestOfGroup.set(entry.gid, entry);
    this.m_aryConditionByGroup = [...bestOfGroup.values()].sort((a, b) => b.gid - a.gid);
    this.list.numItems = Math.min(this.m_aryConditionByGroup.length, MAX_SHORTCUTS);
    this.list.resizeToFit();
    if (this.folder.isOpen) this.openFolder();
  }

  /**
   * The shortcuts in the folder. If there are more than `MAX_SHORTCUTS` shortcuts, the last place of the list opens the
   * folder.
   */
  private get folderEntries(): Condition[] {
    return this.m_aryConditionByGroup.length > MAX_SHORTCUTS ? this.m_aryConditionByGroup.slice(MAX_SHORTCUTS - 1) : [];
  }

  private openFolder(): void {
    if (this.folderEntries.length) this.folder.open(this.folderEntries, this.list.getChildAt(MAX_SHORTCUTS - 1)!);
    else this.folder.close();
  }

  /** Draws a shortcut, or in the last place the folder with the shortcuts for which the list has no room. */
  private onRender(index: number, row: UiObject): void {
    const item = row as Item;
    const isFolder = this.folderEntries.length > 0 && index >= MAX_SHORTCUTS - 1;
    if (isFolder) this.drawFolder(item);
    else this.draw(this.m_aryConditionByGroup[index], item);
  }

  private drawFolder(item: Item): void {
    item.data = null;
    item.getChild('icon').url = ResConfig.getMainInterfaceRes('hourglass');
    item.getChild('title').text = TemplateReader.getLanguageById(MORE_TEXT);
    item.getChild('lbl_tips').visible = this.folderEntries.some(isMarked);
  }

  private draw(entry: Condition, item: Item): void {
    item.data = entry;
    item.getChild('icon').url = ResConfig.getMainInterfaceRes(entry.icon);
    item.getChild('title').text = entry.name;
    // The mark has another name in the rows of the folder.
    const mark = item.findChild('lbl_tips') ?? item.findChild('red_dot')!;
    mark.visible = isMarked(entry);
  }

  /** Opens what the tapped shortcut leads to. A shortcut that can be used only once disappears. */
  private onClickBtn(item: UiObject): void {
    const entry = item.data as Condition | null;
    const wasFolderOpen = this.folder.isOpen;
    // This event closes the folder and all other open menus.
    GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    const isFolder = !entry;
    if (isFolder) {
      if (!wasFolderOpen) this.openFolder();
      return;
    }
    TAP_ACTIONS[entry.id]?.(entry);
    if (disappearsAfterUse(entry) && !isOver(entry)) {
      this.had_display.add(usedKey(entry.id));
      this.updateMidConditionlst();
    }
  }
}

const canJoinCrusade = ({ battleEndTime, responseStatus, startTime }: CrusadeInfo): boolean =>
  !battleEndTime && RESPONSES_BEFORE_JOINING.includes(responseStatus) && TimeUtil.curStimeStamp < startTime;
const isAheadOrRunning = ({ battleEndTime, startTime }: CrusadeInfo): boolean =>
  !battleEndTime && TimeUtil.curStimeStamp <= LegionData.getTFMaxEndTime(startTime);

/** Whether the shortcut has a red mark. Only the shortcuts to the legendary heroes can have one. */
const isMarked = ({ id }: Condition): boolean =>
  (id === B.ServerMissionGodHero && GodHeroLogic.getSeverMissionRedPoint()) ||
  (id === B.WeekGodHero && GodHeroLogic.getWeekRedPoint());
const disappearsAfterUse = ({ red }: Condition): boolean => red === 1;
/**
 * Whether the event of the shortcut has ended since it was drawn, so that a tap opens nothing. This can happen only with
 * the hunt for legendary heroes.
 */
const isOver = ({ id }: Condition): boolean => id === B.WeekGodHero && !godHero();
const usedKey = (id: B) => `${CharData.playerUid}:${id}`;
const isOpen = (entry: Condition) => !entry.funid || FunctionManage.inst.IsOpen(entry.funid);
const godHero = () => ActivityLogic.inst.getDataByDefineType(ActivityDefineType.GOD_HERO);
const hasCities = (list: Cities) => CityData.inst.isNoIgnoreFire()[list].length > 0;

/** Conditions under which the shortcuts are shown, in the order in which they are checked. */
const CONDITIONS: [B, (entry: Condition, scene: SceneType) => boolean][] = [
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
  [B.CityOfficer_GTPop, (entry) => isOpen(entry) && PalaceLogic.isShowGTPop()],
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
function isWorldBossOpen(): boolean {
  const { worldBossStatuInfo: boss } = WorldBossData.inst;
  if (!boss || (boss.state !== BossState.WAITS && boss.state !== BossState.FIGHTS)) return false;
  return FunctionManage.inst.IsOpen(isBossOnFieldMap() ? FunctionManageIdx.RMAP_BOSS : FunctionManageIdx.WORLD_BOSS);
}

/** What a tap on each shortcut does. */
const TAP_ACTIONS: Partial<Record<B, (entry: Condition) => unknown>> = {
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

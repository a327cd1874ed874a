import { ActivityLogic } from '../activity/ActivityLogic';
import { rowById, type ActivityRow, firstRows } from '../activity/activityRows';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { mayInterrupt } from '../core/mayInterrupt';
import { num } from '../core/num';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { isSeenToday, markSeenToday } from '../core/seenToday';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { openIfFree, openWhenFree } from '../core/openWhenFree';
import { EventTab } from '../core/panelTabs';
import { DynastyLogic } from '../court/DynastyLogic';
import { timer } from '../engine/Timers';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { CLAIMABLE, OPEN, TAKEN } from '../tasks/TaskData';
import { TaskLogic } from '../tasks/TaskLogic';
import { TaskType } from '../tasks/TaskType';
import { CityData } from '../worldmap/CityData';
import { GodHeroLogic } from './GodHeroLogic';
import { NpcCounterattackLogic } from './NpcCounterattackLogic';

// All players of a new server work on missions together, chapter by chapter. The chapters begin at fixed times, which
// the server sends (`m_mapChapterTime`). They end when the counterattack of the computer players resets the world for
// the first time.
//
// The first part of this class answers questions about the chapters and their missions. The second part opens windows
// by itself: after the login (`popPanel`), when a new chapter begins (`popPanelPrelude`), and when the war for the
// throne begins (`popPanelActive`).

const P = PanelManageIdx;
const ANY_PAGE = -1;
const MISSIONS_SEEN_KEY = 'server missions';
const CITIES_PAGE = 1;
const GOD_HEROES_PAGE = 4;
/**
 * Number of the page about the war for the throne in the window of the server missions, before and after the first
 * reset of the world.
 */
const THRONE_PAGE = { first: 5, later: 2 } as const;
/**
 * First chapter that the counterattack (event in which computer players attack the cities) does not unlock. All earlier
 * chapters are unlocked when it begins.
 */
const FIRST_LOCKED_CHAPTER = 4;

/** Missions that all players of the server work on together. */
export class ServerMissionLogic {
  private static _inst: ServerMissionLogic | null = null;

  static get inst(): ServerMissionLogic {
    return (ServerMissionLogic._inst ??= new ServerMissionLogic());
  }

  /** Start time of the latest war for the throne for which the window has opened automatically. */
  m_nActivePopDynastyTime = 0;
  /** Times of the chapters in seconds, by the `type` of the chapter. */
  m_mapChapterTime = new Map<number, { start: number; end: number }>();

  receiveLogin(): void {}

  clearData(): void {
    this.m_nActivePopDynastyTime = 0;
    timer.clearAll(this);
    GameEventManager.offAllCaller(this);
  }

  // Dates of the chapters

  private get missionActivity() {
    return ActivityLogic.inst.getDataByDefineType(ActivityDefineType.SERVER_MISSION);
  }

  private rowOf(chapter: number): ActivityRow | undefined {
    const { missionActivity: activity } = this;
    return activity ? rowById(activity, chapter) : undefined;
  }

  private timesOf(row: ActivityRow | undefined) {
    return this.m_mapChapterTime.get(Number(row?.type));
  }

  static recvActivityEpicTaskGetResp({ tasks }: Reply<'ProtoActivity_ActivityEpicTaskGetReq'>): void {
    ServerMissionLogic.inst.m_mapChapterTime = new Map(
      tasks.map(({ tp, start, end }) => [tp, { start: num(start) / 1000, end: num(end) / 1000 }]),
    );
  }

  /** Id of the latest chapter that has begun; before that, the first chapter. */
  getChapterID(): number {
    const { missionActivity: activity } = this;
    let chapter = 1;
    const chapters = activity ? firstRows(activity) : [];
    for (const row of chapters) {
      const start = this.timesOf(row)?.start;
      if (start === undefined || CharData.time < start) break;
      chapter = row.id;
    }
    return chapter;
  }

  getChapterCount(): number {
    const { missionActivity: activity } = this;
    return activity ? firstRows(activity).length : 0;
  }

  getChapterName(chapter: number): string {
    return String(this.rowOf(chapter)?.name ?? '');
  }

  getChapterServerMissionID(chapter: number): string[] {
    return splitList(this.rowOf(chapter)?.chapterreward as string | undefined);
  }

  /** Chapter that contains a mission; 0 if there is none. */
  getChapterIDByServerMissionID(mission: number | string): number {
    const { missionActivity: activity } = this;
    const rows = activity ? firstRows(activity) : [];
    return rows.find(({ id }) => this.getChapterServerMissionID(id).includes(String(mission)))?.id ?? 0;
  }

  getChapterStarTime(chapter: number): number {
    return this.timesOf(this.rowOf(chapter))?.start ?? 0;
  }

  getChapterEndTime(chapter: number): number {
    const row = this.rowOf(chapter);
    return row ? (this.timesOf(row)?.end ?? 0) : (this.missionActivity?.endTime ?? 0);
  }

  /** Key of the chapter's reward in `TaskLogic.m_mapChapterReward`. */
  static getChapterTypeID(chapter: number): number {
    const row = ServerMissionLogic.inst.rowOf(chapter);
    return row ? Number(row.type) % 100 : chapter;
  }

  // Progress of the missions

  /**
   * True until the world is reset for the first time. Then the legions lose their cities, and the chapters of missions
   * end.
   */
  isFirstRound(): boolean {
    return !NpcCounterattackLogic.inst.m_sInfo.resetTimes;
  }

  isCounterattackOver(): boolean {
    return NpcCounterattackLogic.inst.m_sInfo.isEnd;
  }

  /** Whether the missions of a chapter are still hidden because it has not begun. */
  isHideTask(chapter: number): boolean {
    const isUnlocked = chapter < FIRST_LOCKED_CHAPTER && NpcCounterattackLogic.inst.m_sInfo.isStart;
    return !isUnlocked && this.getChapterID() < chapter;
  }

  /**
   * Whether a mission is still to be done; always false after the first reset of the world (legions lose their cities).
   * `index` is the mission's index in the chapter, from 0.
   */
  isMissionOpen(chapter: number, index: number): boolean {
    if (CrossServerLogic.inst.isCrossService() || !this.isFirstRound()) return false;
    return stateOf(this.getChapterServerMissionID(chapter)[index]) === OPEN;
  }

  /**
   * Whether the first mission of chapter 3 is still to be done. False after the first reset of the world (legions lose
   * their cities).
   */
  isFirstWarMissionOpen(): boolean {
    return this.isMissionOpen(3, 0);
  }

  /** Whether all missions of the chapter are done. */
  static isChapterReward(chapter: number): boolean {
    return !ServerMissionLogic.inst.getChapterServerMissionID(chapter).some((id) => stateOf(id) === OPEN);
  }

  /**
   * Whether the player can still do a server mission or claim a reward for one. False after the first reset of the
   * world (legions lose their cities).
   */
  static isMappingMainInterface(): boolean {
    if (!ServerMissionLogic.inst.isFirstRound()) return false;
    const hasChapterReward = Object.values(TaskLogic.m_mapChapterReward).some((state) => state < TAKEN);
    return hasChapterReward || TaskLogic.m_mapTask[TaskType.ServerMission].some(({ nStatus }) => nStatus < TAKEN);
  }

  /** Whether a page in the window of the server missions has something to claim. Without `page`: any of the pages. */
  static isShowRedDot(page = ANY_PAGE): boolean {
    const { inst } = ServerMissionLogic;
    const mustCheck = (checkedPage: number) => page === ANY_PAGE || page === checkedPage;
    // After the first reset of the world, only the rewards for freed cities are left.
    if (!inst.isFirstRound()) return mustCheck(CITIES_PAGE) && hasFreedCity();
    if (mustCheck(CITIES_PAGE) && hasCityReward()) return true;
    // The page of a chapter has the same number as the chapter.
    for (let chapter = 1; chapter <= inst.getChapterID(); chapter++)
      if (mustCheck(chapter) && hasReward(chapter)) return true;
    return mustCheck(GOD_HEROES_PAGE) && GodHeroLogic.getSeverMissionRedPoint();
  }

  // Windows that open by themselves

  /** Called when the pop-ups after the login have ended. From now on, this class opens windows when something begins. */
  openInspectPop(): void {
    timer.loop(1000, this, this.popPanelActive);
    GameEventManager.on(GameEventType.TASK_UPDATE, this, this.scheduleAnnouncement);
  }

  private scheduleAnnouncement(): void {
    timer.callLater(this, this.announceWhenFree);
  }

  private announceWhenFree(): void {
    openWhenFree('news', this.announceChapter);
  }

  private readonly announceChapter = () => this.popPanelPrelude(true, true);

  /**
   * Announces a new chapter, once. With `force` the window opens at once, otherwise in its turn among the pop-ups after
   * the login. With `show` false, its UI package is only loaded in advance. Returns whether there is a new chapter.
   */
  popPanelPrelude(show = true, force = false): boolean {
    if (show && !mayInterrupt()) return false;
    const panels = ManageBasis.PanelManage;
    const isEventOpen = panels.IsPanelShow(P.ACTIVITY_ARROW) || panels.IsPanelShow(P.AC_EVENT);
    if (isEventOpen || !this.hasNewChapter()) return false;
    if (force) panels.showPanel(P.SERVER_MISSION_POP);
    else popUp(show, P.SERVER_MISSION_POP);
    return true;
  }

  /** Whether a chapter of the server missions has begun that was not announced to the player yet. */
  private hasNewChapter(): boolean {
    const isSeason = CrossServerLogic.inst.isCrossService();
    const hasChapters = isOpen() && !isSeason && this.isFirstRound();
    if (!hasChapters) return false;
    const wasAnnounced = seenChapter() >= this.getChapterID();
    return !wasAnnounced;
  }

  /**
   * Shows the animation of a reset of the world (legions lose their cities) to a player who was offline when it
   * happened.
   */
  popPanelPreludeReset(show = true): boolean {
    const hasMissedReset = CharData.m_bCityShowReset;
    if ((show && !mayInterrupt()) || CrossServerLogic.inst.isCrossService() || !hasMissedReset) return false;
    ManageBasis.PopPanelLogic.pop(show, P.EPICTASKS_WRTINGOFF);
    return true;
  }

  /**
   * Opens the window of the server missions among the pop-ups after the login. With `show` false, only preloads it. With
   * `inTurn`, adds it to the pop-ups without any condition. Returns whether it counts as one of the few pop-ups.
   */
  popPanel(show = true, inTurn = false): boolean {
    if (!isOpen()) return false;
    if (inTurn) {
      ManageBasis.PopPanelLogic.pop(show, P.SERVER_MISSION);
      return false;
    }
    if (isWarForThrone() && this.popThrone(show)) return true;
    return this.popMissions(show);
  }

  /** Opens the window once a day, while there are missions or a season (contest of four servers). */
  private popMissions(show: boolean): boolean {
    const isSeason = !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_COMPETING);
    const hasContent = this.isFirstRound() || isSeason;
    if (!hasContent || isSeenToday(MISSIONS_SEEN_KEY)) return false;
    if (show) markSeenToday(MISSIONS_SEEN_KEY);
    return popUp(show, P.SERVER_MISSION);
  }

  /** Opens the page of the war for the throne, or only preloads its window. Returns false if the window was open already. */
  private popThrone(show: boolean): boolean {
    return show ? this.showThrone((panel, record) => popUp(true, panel, record)) : popUp(false, P.SERVER_MISSION);
  }

  /**
   * Called every second. When a war for the throne begins, opens the page about this war, once for each war. Returns
   * whether a window was opened.
   */
  popPanelActive(): boolean {
    const { CurrSceneID: scene } = ManageBasis.SceneManage;
    if (scene === SceneType.LOGIN || scene === SceneType.BATTLE || !isOpen()) return false;
    const start = DynastyLogic.inst.getStarTime();
    const wasWarShown = start === this.m_nActivePopDynastyTime;
    if (!isWarForThrone() || wasWarShown) return false;
    const isPlayerInWar = scene === SceneType.HEGEMONY;
    if (isPlayerInWar) {
      // The page must not open when he comes back from there.
      this.markWarAsShown(start);
      return false;
    }
    return this.showThroneWhenFree(start);
  }

  private markWarAsShown(start: number): void {
    this.m_nActivePopDynastyTime = start;
  }

  /**
   * Opens the page of the war that begins at `start`, unless the player is busy. Returns whether a window was opened.
   */
  private showThroneWhenFree(start: number): boolean {
    // An open window that only changes its page need not wait until other windows are closed.
    const onlyChangesPage = ManageBasis.PanelManage.IsPanelShow(P.SERVER_MISSION) && !isSeasonAhead();
    return openIfFree(onlyChangesPage ? 'urgent' : 'result', () => {
      this.markWarAsShown(start);
      return this.showThrone((panel, record) => ManageBasis.PanelManage.showPanel(panel, record));
    });
  }

  /**
   * Shows the page of the war for the throne. If its window is open already, only changes the page and returns false.
   * Otherwise opens the window with the function `open`.
   */
  private showThrone(open: (panel: PanelManageIdx, record: ComPublicData) => void): boolean {
    const atTab = (tab: number) => Object.assign(new ComPublicData(), { tab });
    // Before a season (contest of four servers), the window of the server missions has no page for this war.
    if (isSeasonAhead()) {
      open(P.AC_EVENT, atTab(EventTab.KING_WAR));
      return true;
    }
    const { thronePage } = this;
    const isWindowOpen = ManageBasis.PanelManage.IsPanelShow(P.SERVER_MISSION);
    if (isWindowOpen) GameEventManager.event(GameEventType.SERVER_MISSION_UPDATE_CHAPTER, thronePage);
    // Pages are counted from 1, tabs from 0.
    else open(P.SERVER_MISSION, atTab(thronePage - 1));
    return !isWindowOpen;
  }

  /** The chapters of missions have pages before this one, which are gone after the first reset of the world. */
  private get thronePage(): number {
    return this.isFirstRound() ? THRONE_PAGE.first : THRONE_PAGE.later;
  }
}

const stateOf = (mission: number | string | undefined) =>
  TaskLogic.getTaskData(TaskType.ServerMission, Number(mission))?.nStatus;

const hasCityReward = (): boolean => TaskLogic.m_mapTask[TaskType.City].some(({ nStatus }) => nStatus === CLAIMABLE);

/** Whether the player can claim the reward of a mission in the chapter, or the reward for the whole chapter. */
function hasReward(chapter: number): boolean {
  const missions = ServerMissionLogic.inst.getChapterServerMissionID(chapter);
  if (missions.some((id) => stateOf(id) === CLAIMABLE)) return true;
  const chapterRewardState = TaskLogic.m_mapChapterReward[ServerMissionLogic.getChapterTypeID(chapter)];
  return chapterRewardState === OPEN && ServerMissionLogic.isChapterReward(chapter);
}

/** Whether the player can still claim a reward for a city that he or his legion has freed. */
function hasFreedCity(): boolean {
  const ownLegion = LegionData.inst.m_nID;
  return TemplateReader.getTemplateArray(TemplateReader.CITY).some(({ id }) => {
    const city = CityData.isNormalCity(id) ? CityData.inst.getCityInfo(id)?.m_rest : null;
    if (!city?.isLiberate() || city.mapRewardUids.has(CharData.playerUid)) return false;
    const isFreedByLegion = city.nKillFactionUid > 0 && city.nKillFactionUid === ownLegion;
    return city.nKillPlayerUid === CharData.playerUid || isFreedByLegion;
  });
}

/** The highest chapter that was announced to the player. */
export const seenChapter = (): number =>
  Number(GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_SERVER_MISSION) ?? 0);

const isOpen = () => FunctionManage.inst.IsOpen(FunctionManageIdx.SERVER_MISSION);

function isWarForThrone(): boolean {
  const { inst } = DynastyLogic;
  return (
    !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.DYNASTY) &&
    inst.getStarTime() <= CharData.time &&
    CharData.time <= inst.getEndTime()
  );
}

/** In the days before a season (contest of four servers), the window of the server missions shows only the season. */
const isSeasonAhead = () => !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_PREHEAT);

/** Opens a panel. While the pop-ups after the login are being collected, the panel is added to them instead. */
function popUp(show: boolean, panel: PanelManageIdx, record: ComPublicData | null = null): boolean {
  const popups = ManageBasis.PopPanelLogic;
  if (!show || popups.m_isPreviewPanel) popups.pop(show, panel, record);
  else ManageBasis.PanelManage.showPanel(panel, record);
  return true;
}

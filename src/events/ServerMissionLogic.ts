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
import { num } from '../core/num';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { isSeenToday, markSeenToday } from '../core/seenToday';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { openIfFree, openWhenFree } from '../core/openWhenFree';
import { DynastyLogic } from '../court/DynastyLogic';
import { timer } from '../engine/Timers';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { CLAIMABLE, OPEN, TAKEN } from '../tasks/TaskData';
import { TaskLogic } from '../tasks/TaskLogic';
import { TaskType } from '../tasks/TaskType';
import { CityData } from '../worldmap/CityData';
import { GodHeroLogic } from './GodHeroLogic';
import { NpcCounterattackLogic } from './NpcCounterattackLogic';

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
/** Id of the war for the throne in the table of events. */
const THRONE_WAR_EVENT_ID = 3;
/**
 * First chapter that the counterattack (event in which computer players attack the cities) does not unlock. All earlier
 * chapters are unlocked when it begins.
 */
const FIRST_LOCKED_CHAPTER = 4;

/**
 * Chapters of missions that all players of the server work on together. The chapters end when the counterattack resets
 * the world for the first time.
 */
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

  private get activity() {
    return ActivityLogic.inst.getDataByDefineType(ActivityDefineType.SERVER_MISSION);
  }

  private rowOf(chapter: number): ActivityRow | undefined {
    const { activity } = this;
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
    const { activity } = this;
    let chapter = 1;
    for (const row of activity ? firstRows(activity) : []) {
      const start = this.timesOf(row)?.start;
      if (start === undefined || CharData.time < start) break;
      chapter = row.id;
    }
    return chapter;
  }

  getChapterCount(): number {
    const { activity } = this;
    return activity ? firstRows(activity).length : 0;
  }

  getChapterName(chapter: number): string {
    return String(this.rowOf(chapter)?.name ?? '');
  }

  getChapterServerMissionID(chapter: number): string[] {
    return splitList(this.rowOf(chapter)?.chapterreward as string | undefined);
  }

  getChapterIDByServerMissionID(mission: number | string): number {
    const { activity } = this;
    const rows = activity ? firstRows(activity) : [];
    return rows.find(({ id }) => this.getChapterServerMissionID(id).includes(String(mission)))?.id ?? 0;
  }

  getChapterStarTime(chapter: number): number {
    return this.timesOf(this.rowOf(chapter))?.start ?? 0;
  }

  getChapterEndTime(chapter: number): number {
    const row = this.rowOf(chapter);
    return row ? (this.timesOf(row)?.end ?? 0) : (this.activity?.endTime ?? 0);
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

  isHideTask(chapter: number): boolean {
    const isFree = chapter < FIRST_LOCKED_CHAPTER && NpcCounterattackLogic.inst.m_sInfo.isStart;
    return !isFree && this.getChapterID() < chapter;
  }

  /**
   * Whether a mission is still to be done; always false after the first reset of the world (legions lose their cities).
   * `place` is the mission's index in the chapter, from 0.
   */
  isMissionOpen(chapter: number, place: number): boolean {
    if (CrossServerLogic.inst.isCrossService() || !this.isFirstRound()) return false;
    return stateOf(this.getChapterServerMissionID(chapter)[place]) === OPEN;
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
    return (
      ServerMissionLogic.inst.isFirstRound() &&
      (Object.values(TaskLogic.m_mapChapterReward).some((state) => state < TAKEN) ||
        TaskLogic.m_mapTask[TaskType.ServerMission].some(({ nStatus }) => nStatus < TAKEN))
    );
  }

  /** Whether a page in the window of the server missions has something to claim. Without `page`: any of the pages. */
  static isShowRedDot(page = ANY_PAGE): boolean {
    const { inst } = ServerMissionLogic;
    const on = (wanted: number) => page === ANY_PAGE || page === wanted;
    if (!inst.isFirstRound()) return on(CITIES_PAGE) && hasFreedCity();
    if (on(CITIES_PAGE) && TaskLogic.m_mapTask[TaskType.City].some(({ nStatus }) => nStatus === CLAIMABLE)) return true;
    for (let chapter = 1; chapter <= inst.getChapterID(); chapter++) if (on(chapter) && hasReward(chapter)) return true;
    return on(GOD_HEROES_PAGE) && GodHeroLogic.getSeverMissionRedPoint();
  }

  // Windows that open by themselves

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
   * the login.
   */
  popPanelPrelude(show = true, force = false): boolean {
    const panels = ManageBasis.PanelManage;
    if ((show && isElsewhere()) || !isOpen() || CrossServerLogic.inst.isCrossService() || !this.isFirstRound())
      return false;
    if (panels.IsPanelShow(P.ACTIVITY_ARROW) || panels.IsPanelShow(P.AC_EVENT)) return false;
    const chapter = this.getChapterID();
    if (!chapter || seenChapter() >= chapter) return false;
    if (force) panels.showPanel(P.SERVER_MISSION_POP);
    else popUp(show, P.SERVER_MISSION_POP);
    return true;
  }

  /**
   * Shows the animation of a reset of the world (legions lose their cities) to a player who was offline when it
   * happened.
   */
  popPanelPreludeReset(show = true): boolean {
    if ((show && isElsewhere()) || CrossServerLogic.inst.isCrossService() || !CharData.m_bCityShowReset) return false;
    ManageBasis.PopPanelLogic.pop(show, P.EPICTASKS_WRTINGOFF);
    return true;
  }

  popPanel(show = true, inTurn = false): boolean {
    if (!isOpen()) return false;
    if (inTurn) {
      ManageBasis.PopPanelLogic.pop(show, P.SERVER_MISSION);
      return false;
    }
    if (isWarForThrone() && (show ? this.showThrone(popUp) : popUp(false, P.SERVER_MISSION))) return true;
    const isSeason = !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_COMPETING);
    if ((!this.isFirstRound() && !isSeason) || isSeenToday(MISSIONS_SEEN_KEY)) return false;
    if (show) markSeenToday(MISSIONS_SEEN_KEY);
    return popUp(show, P.SERVER_MISSION);
  }

  /** Called every second. When a war for the throne begins, opens the page about this war, once for each war. */
  popPanelActive(): boolean {
    const { CurrSceneID: scene } = ManageBasis.SceneManage;
    if (scene === SceneType.LOGIN || scene === SceneType.BATTLE || !isOpen()) return false;
    const start = DynastyLogic.inst.getStarTime();
    if (!isWarForThrone() || start === this.m_nActivePopDynastyTime) return false;
    if (scene === SceneType.HEGEMONY) {
      // The player is already in the war for the throne. The page must not open when he comes back from there.
      this.m_nActivePopDynastyTime = start;
      return false;
    }
    const isAtHand = ManageBasis.PanelManage.IsPanelShow(P.SERVER_MISSION) && !isSeasonAhead();
    let isShown = false;
    openIfFree(isAtHand ? 'urgent' : 'result', () => {
      this.m_nActivePopDynastyTime = start;
      isShown = this.showThrone((_show, panel, record) => ManageBasis.PanelManage.showPanel(panel, record));
    });
    return isShown;
  }

  /**
   * Opens the page of the war for the throne. Returns false if the window was open already and has only changed its
   * page.
   */
  private showThrone(open: typeof popUp): boolean {
    const page = this.isFirstRound() ? THRONE_PAGE.first : THRONE_PAGE.later;
    const at = (tab: number) => Object.assign(new ComPublicData(), { tab });
    if (isSeasonAhead()) open(true, P.AC_EVENT, at(THRONE_WAR_EVENT_ID));
    else if (ManageBasis.PanelManage.IsPanelShow(P.SERVER_MISSION)) {
      GameEventManager.event(GameEventType.SERVER_MISSION_UPDATE_CHAPTER, page);
      return false;
    } else open(true, P.SERVER_MISSION, at(page - 1));
    return true;
  }
}

const stateOf = (mission: number | string | undefined) =>
  TaskLogic.getTaskData(TaskType.ServerMission, Number(mission))?.nStatus;

function hasReward(chapter: number): boolean {
  const { inst } = ServerMissionLogic;
  return (
    inst.getChapterServerMissionID(chapter).some((id) => stateOf(id) === CLAIMABLE) ||
    (TaskLogic.m_mapChapterReward[ServerMissionLogic.getChapterTypeID(chapter)] === 0 &&
      ServerMissionLogic.isChapterReward(chapter))
  );
}

/** Whether the player can still claim a reward for a city that he or his legion has freed. */
function hasFreedCity(): boolean {
  const legion = LegionData.inst.m_nID;
  return TemplateReader.getTemplateArray(TemplateReader.CITY).some(({ id }) => {
    const freed = CityData.isNormalCity(id) ? CityData.inst.getCityInfo(id)?.m_rest : null;
    return (
      !!freed?.isLiberate() &&
      !freed.mapRewardUids.has(CharData.playerUid) &&
      (freed.nKillPlayerUid === CharData.playerUid || (freed.nKillFactionUid > 0 && freed.nKillFactionUid === legion))
    );
  });
}

/** The highest chapter that was announced to the player. */
export const seenChapter = (): number =>
  Number(GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_SERVER_MISSION) ?? 0);

const isOpen = () => FunctionManage.inst.IsOpen(FunctionManageIdx.SERVER_MISSION);

function isElsewhere(): boolean {
  const { IsChangeScene, CurrSceneID: scene } = ManageBasis.SceneManage;
  return SysGameConfig.GUIDE_ONGOING || IsChangeScene || scene === SceneType.LOGIN || scene === SceneType.BATTLE;
}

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

import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { PopUpState } from '../ui/framework/PopPanelLogic';
import { CityData } from '../worldmap/CityData';
import { NpcCounterattackInfo, NpcCounterattackResourceData } from './counterattack/NpcCounterattackInfo';
import { ResetShow } from './cityReset/ResetShow';
import { GodHeroLogic } from './GodHeroLogic';
import { Legends } from './godHeroRules';

// In the counterattack, armies of computer players attack the cities of the legions in several rounds. At the end of
// the event, the world is reset: the legions lose their cities, and the server gets a higher level.
//
// `recvCityWarGetActInfoResp` receives the progress of the event, and notices a reset. `isPopPanel` opens the page of
// the event for the player, once for each round.

/** Whether a legion must declare war before it can attack cities of this grade. */
export const needsDeclaration = (grade: number | undefined): boolean =>
  grade === CityData.CITY_TYPE_3 || grade === CityData.CITY_TYPE_4;

const SERVER_LEVEL_TYPE = 2;
/**
 * Number of the page about the counterattack (computer players attack the cities) in the window of the server missions.
 */
const COUNTERATTACK_PAGE = 3;
const SECONDS_ANNOUNCED_AHEAD = 900;
/** Value of `oldresetTimes` until the server has sent the number of resets after a login. */
const UNKNOWN_RESETS = -1;
/** `mode` of `isPopPanel` that also announces a round shortly before it begins. */
const WITH_ANNOUNCEMENT = 0;

/** The counterattack of the computer players. */
export class NpcCounterattackLogic {
  private static _inst: NpcCounterattackLogic | null = null;

  static get inst(): NpcCounterattackLogic {
    return (NpcCounterattackLogic._inst ??= new NpcCounterattackLogic());
  }

  readonly m_sInfo = new NpcCounterattackInfo();
  readonly m_sResource = new NpcCounterattackResourceData();
  /** Number of the round for which the window has already opened; -1 for none. */
  m_nPopPanelRound = -1;
  /** Whether the server has sent data about the event since the login. */
  m_isShow = false;

  receiveLogin(): void {}

  /**
   * Stores the progress of the counterattack. If its end has just reset the world (legions lose their cities), shows the
   * animation of the reset.
   */
  static recvCityWarGetActInfoResp({ cityWarInfo, actRet }: Reply<'ProtoCityWar_CityWarGetActInfoReq'>): void {
    const { inst } = NpcCounterattackLogic;
    // The event is known from now on, so its page can be shown.
    inst.m_isShow = true;
    inst.m_sInfo.init(cityWarInfo);
    inst.m_sResource.init(actRet);
    const { resetTimes } = inst.m_sInfo;
    const { oldresetTimes: previousResets } = CharData;
    const wasWorldReset = previousResets !== UNKNOWN_RESETS && previousResets !== resetTimes;
    NpcCounterattackLogic.storeResets(resetTimes);
    GameEventManager.event(GameEventType.NPC_COUNTERATTACK_UPDATE);
    if (wasWorldReset) {
      ResetShow.beginWhenFree();
      // The server level is shown beside the player's picture.
      GameEventManager.event(GameEventType.PLAYER_HEAD_UPDATE);
    }
    // The first reset ends the server missions, to which these legendary heroes belong.
    const areServerMissionsRunning = !resetTimes;
    if (areServerMissionsRunning) GodHeroLogic.sendHeroAttackResetReq(Legends.MISSION);
  }

  /** Stores how often the world was reset, and the server's level, which rises with each reset. */
  private static storeResets(resets: number): void {
    CharData.oldresetTimes = resets;
    const levels = NpcCounterattackLogic.getServerLvAry();
    const serverLevel = levels[Math.min(resets, levels.length - 1)]?.minLv;
    if (serverLevel !== undefined) CharData.severLv = serverLevel;
  }

  /**
   * Opens the page of the event, once for each round: with `mode` 0 from 15 minutes before the round on, otherwise from
   * its start on. With `show` false, only preloads the page. Returns whether a window was opened.
   */
  isPopPanel(mode = WITH_ANNOUNCEMENT, show = true): boolean {
    if (!this.isPageDue(mode)) return false;
    const mustWaitForTutorial = SysGameConfig.GUIDE_ONGOING && this.m_sInfo.startTime <= CharData.time;
    if (show && mustWaitForTutorial) return false;
    this.m_nPopPanelRound = this.m_sInfo.getCurRound();
    if (show) return this.openPage();
    const { PopPanelLogic, PanelManage } = ManageBasis;
    PopPanelLogic.m_aryPreloadingRes.push(...(PanelManage.getPanelData(this.eventWindow)?.resName ?? []));
    return false;
  }

  /** Whether a round that was not shown yet has begun or, with `mode` 0, begins in less than 15 minutes. */
  private isPageDue(mode: number): boolean {
    const haveLoginPopUpsEnded = ManageBasis.PopPanelLogic.m_nState === PopUpState.STOPPED;
    const wasRoundShown = this.m_nPopPanelRound === this.m_sInfo.getCurRound();
    if (!haveLoginPopUpsEnded || wasRoundShown || !this.isFought()) return false;
    const secondsAhead = mode === WITH_ANNOUNCEMENT ? SECONDS_ANNOUNCED_AHEAD : 0;
    return this.m_sInfo.startTime - CharData.time <= secondsAhead;
  }

  /** Whether the player takes part in a counterattack that is announced or running and has enough cities to attack. */
  private isFought(): boolean {
    return (
      isOpen(FunctionManageIdx.NPC_COUNTER_ATTACK) &&
      this.isStart() &&
      !this.m_sInfo.isEnd &&
      NpcCounterattackLogic.getHeldCityNum() >= numberSetting(Setting.COUNTERATTACK_CITIES)
    );
  }

  /** Returns false if the window was open already. The window of the server missions then changes to the page. */
  private openPage(): boolean {
    const { eventWindow: window } = this;
    const isWindowOpen = ManageBasis.PanelManage.IsPanelShow(window);
    if (window === PanelManageIdx.NPC_COUNTERATTACK) return !isWindowOpen && openPanel(window);
    if (!isWindowOpen) return openPanel(window, { tab: COUNTERATTACK_PAGE - 1 });
    GameEventManager.event(GameEventType.SERVER_MISSION_UPDATE_CHAPTER, COUNTERATTACK_PAGE);
    return false;
  }

  /** Window with the page of the event. After the first reset, the server missions are over and do not contain it. */
  private get eventWindow() {
    return this.m_sInfo.resetTimes ? PanelManageIdx.NPC_COUNTERATTACK : PanelManageIdx.SERVER_MISSION;
  }

  clearData(): void {
    this.endEvent();
    this.m_sInfo.init();
  }

  /** Clears the data at the end of the event. `resetTimes` is kept. */
  endEvent(): void {
    const { resetTimes } = this.m_sInfo;
    this.m_nPopPanelRound = -1;
    this.m_isShow = false;
    Object.assign(this.m_sInfo.init(), { resetTimes, isEnd: true });
    this.m_sResource.init();
  }

  /** Whether the first counterattack is still running. Until it ends, there is no war for the throne. */
  isBeforeThrone(): boolean {
    const { isEnd, resetTimes } = this.m_sInfo;
    return this.m_isShow && !isEnd && !resetTimes;
  }

  /** Whether the event is announced or running, so that its page can be shown. */
  isStart(): boolean {
    const { isEnd, endTime } = this.m_sInfo;
    return this.m_isShow && !(isEnd && CharData.time >= endTime);
  }

  /**
   * Number of ordinary cities that computer players do not hold. With too few of them, the counterattack does not begin.
   * Cities that can only be attacked after a declaration of war do not count.
   */
  static getHeldCityNum(): number {
    const cities = [...CityData.inst.m_mapCity.values()];
    return cities.filter(
      (city) =>
        CityData.isNormalCity(city.m_nCityID) && !city.isNpcCity() && !needsDeclaration(city.m_temCity?.cityType),
    ).length;
  }

  /**
   * Table rows of the server levels. The server gets the next level with each reset of the world (legions lose their
   * cities).
   */
  static getServerLvAry() {
    return TemplateReader.getTemplateArray(TemplateReader.WORLD_EXP_RATE)
      .filter(({ type }) => type === SERVER_LEVEL_TYPE)
      .sort((a, b) => a.id - b.id);
  }
}

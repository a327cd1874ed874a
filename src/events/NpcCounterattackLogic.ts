import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { CityData } from '../worldmap/CityData';
import { ResetShow } from './cityReset/ResetShow';
import { nextRound } from './counterattack/counterattackRules';
import { GodHeroLogic } from './GodHeroLogic';

type State = Reply<'ProtoCityWar_CityWarGetActInfoReq'>;

const SERVER_LEVELS = 2;
/** Of the window of the server missions. */
const PAGE = 3;
const ANNOUNCED_AHEAD = 900;
const POPUPS_ARE_OVER = 3;
const MISSION_HEROES = 1;

/** How far the counterattack has come; times in seconds. */
export class NpcCounterattackInfo {
  /** Its rounds have begun. */
  isStart = false;
  isEnd = false;
  /** Of the round that goes on or comes next. */
  startTime = 0;
  endTime = 0;
  curRound = 0;
  maxRound = 0;
  /** How often the world was thrown back. */
  resetTimes = 0;

  init(info?: State['cityWarInfo']): this {
    return Object.assign(this, {
      isStart: info?.isStart === 1,
      isEnd: info?.isEnd === 1,
      startTime: num(info?.startTime) / 1000,
      endTime: num(info?.endTime) / 1000,
      curRound: info?.curRound ?? 0,
      maxRound: info?.maxRound ?? 0,
      resetTimes: info?.resetTimes ?? 0,
    });
  }

  /** Until the day of the first one the server says that it is over, too. */
  isStillToCome(): boolean {
    return this.isEnd && this.startTime > CharData.time;
  }

  /** The server announces the next round before it begins. */
  getCurRound(): number {
    return this.startTime > CharData.time ? Math.max(0, this.curRound - 1) : this.curRound;
  }

  /** 0 after the last one. */
  getNextRoundTime(): number {
    const { startTime } = this;
    if (startTime > CharData.time) return startTime;
    if (this.curRound >= this.maxRound) return 0;
    const hours = TemplateReader.getGameConfig(Setting.COUNTERATTACK_HOURS);
    return nextRound(startTime, TimeUtil.getMidNightTime(startTime), hours);
  }
}

/** What all have done against it. */
export class NpcCounterattackResourceData {
  killNum = 0;
  totalGold = 0;
  aryItem: readonly { name: string; totalGold: number }[] = [];

  init(result?: State['actRet']): this {
    return Object.assign(this, {
      killNum: result?.killNum ?? 0,
      totalGold: result?.totalGold ?? 0,
      aryItem: result?.warAct ?? [],
    });
  }
}

/** The armies of the land strike back at the cities, round after round, until the world is thrown back. */
export class NpcCounterattackLogic {
  private static _inst: NpcCounterattackLogic | null = null;

  static get inst(): NpcCounterattackLogic {
    return (NpcCounterattackLogic._inst ??= new NpcCounterattackLogic());
  }

  readonly m_sInfo = new NpcCounterattackInfo();
  readonly m_sResource = new NpcCounterattackResourceData();
  /** The round for which the window has come up. */
  m_nPopPanelRound = -1;
  /** The server has told of it since the login. */
  m_isShow = false;

  receiveLogin(): void {}

  clearData(): void {
    this.end();
    this.m_sInfo.init();
  }

  /** Over for now; how often the world was thrown back stays known. */
  end(): void {
    const { resetTimes } = this.m_sInfo;
    this.m_nPopPanelRound = -1;
    this.m_isShow = false;
    Object.assign(this.m_sInfo.init(), { resetTimes, isEnd: true });
    this.m_sResource.init();
  }

  /** Nobody fights for the throne while the land strikes back for the first time. */
  isBeforeThrone(): boolean {
    const { isEnd, resetTimes } = this.m_sInfo;
    return this.m_isShow && !isEnd && !resetTimes;
  }

  /** There is something to see of it, before its first round too. */
  isStart(): boolean {
    const { isEnd, endTime } = this.m_sInfo;
    return this.m_isShow && !(isEnd && CharData.time >= endTime);
  }

  /** Cities that the land has to fear; those of the two highest grades do not count. */
  static getHeldCityNum(): number {
    const { CITY_TYPE_3, CITY_TYPE_4 } = CityData;
    return [...CityData.inst.m_mapCity.values()].filter(
      (city) =>
        CityData.isNormalCity(city.m_nCityID) &&
        !city.isNpcCity() &&
        city.m_temCity?.cityType !== CITY_TYPE_3 &&
        city.m_temCity?.cityType !== CITY_TYPE_4,
    ).length;
  }

  /** Levels of the server, one for each time the world was thrown back. */
  static getServerLvAry() {
    return TemplateReader.getTemplateArray(TemplateReader.WORLD_EXP_RATE)
      .filter(({ type }) => type === SERVER_LEVELS)
      .sort((a, b) => a.id - b.id);
  }

  static recvCityWarGetActInfoResp({ cityWarInfo, actRet }: State): void {
    const { inst } = NpcCounterattackLogic;
    inst.m_isShow = true;
    inst.m_sInfo.init(cityWarInfo);
    inst.m_sResource.init(actRet);
    const { resetTimes } = inst.m_sInfo;
    const levels = NpcCounterattackLogic.getServerLvAry();
    const before = CharData.oldresetTimes;
    CharData.oldresetTimes = resetTimes;
    CharData.severLv = levels[Math.min(resetTimes, levels.length - 1)]?.minLv ?? CharData.severLv;
    GameEventManager.event(GameEventType.NPC_COUNTERATTACK_UPDATE);
    if (before !== -1 && before !== resetTimes) {
      ResetShow.beginAtRest();
      GameEventManager.event(GameEventType.PLAYER_HEAD_UPDATE);
    }
    if (!resetTimes) GodHeroLogic.sendHeroAttackResetReq(MISSION_HEROES);
  }

  /** Brings up its page once a round; in mode 0 also shortly before the round. Without `show` only the packages are noted. */
  isPopPanel(mode = 0, show = true): boolean {
    const { PopPanelLogic } = ManageBasis;
    const { m_sInfo: info } = this;
    if (
      PopPanelLogic.m_nState !== POPUPS_ARE_OVER ||
      this.m_nPopPanelRound === info.getCurRound() ||
      !isOpen(FunctionManageIdx.NPC_COUNTER_ATTACK) ||
      !this.isStart() ||
      info.isEnd ||
      NpcCounterattackLogic.getHeldCityNum() < numberSetting(Setting.COUNTERATTACK_CITIES)
    )
      return false;
    const wait = info.startTime - CharData.time;
    if (wait > 0 && (mode !== 0 || wait > ANNOUNCED_AHEAD)) return false;
    // Whoever is led through the tutorial sees it afterwards.
    if (wait <= 0 && show && SysGameConfig.GUIDE_ONGOING) return false;
    this.m_nPopPanelRound = info.getCurRound();
    const { PanelManage } = ManageBasis;
    // Once the chapters have closed, their window has no page for it.
    const panel = info.resetTimes ? PanelManageIdx.NPC_COUNTERATTACK : PanelManageIdx.SERVER_MISSION;
    if (!show) {
      PopPanelLogic.m_aryPreloadingRes.push(...(PanelManage.getPanelData(panel)?.resName ?? []));
      return false;
    }
    if (info.resetTimes) return !PanelManage.IsPanelShow(panel) && openPanel(panel);
    if (!PanelManage.IsPanelShow(PanelManageIdx.SERVER_MISSION))
      return openPanel(PanelManageIdx.SERVER_MISSION, { tab: PAGE - 1 });
    GameEventManager.event(GameEventType.SERVER_MISSION_UPDATE_CHAPTER, PAGE);
    return false;
  }
}

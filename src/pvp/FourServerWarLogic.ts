/*
 * Holds the groups of the four-server war and derives its timetable, red dot and truce from them.
 * After login, activity events trigger a request; the reply fills the shared `m_data` and then
 * announces the update. The times build on one another: the battle start comes from the activity
 * start and the current stage, the battle end from the battle start, and the activity end from the
 * battle end. Until a reply brings groups, `isOpen` is false and there is no truce.
 */
import { DAY } from '../core/day';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { Truce } from '../worldmap/cityRules';
import { truceOfWar } from '../worldmap/truceOfWar';
import { CrossServerLogic } from './CrossServerLogic';
import { FourServerData } from './FourServerData';
import { FourServerWarData } from './FourServerWarData';

const { API } = Proto;
const WAR_EVENT_ID = 15;
/** Setting with the lengths of the two halves of the battle, in seconds. */
const HALF_LENGTHS_SETTING = 802046;
/** `SERVER_FLAGS` contains the flags of the four areas and, at this index, the flag of the player's own server. */
const OWN_FLAG_INDEX = 4;
const TRUCE_SOON_TEXT = 601939;

/**
 * A part that is not a number counts as 0, so sums of the parts never become NaN.
 */
const numbers = (text: string) => text.split(',').map((part) => Number(part) || 0);

/** The war between the four servers that compete in a season: its times, and the truce that it brings. */
export class FourServerWarLogic {
  private static _inst: FourServerWarLogic | null = null;

  static get inst(): FourServerWarLogic {
    return (FourServerWarLogic._inst ??= new FourServerWarLogic());
  }

  m_data = new FourServerWarData();
  /** Start of the battle, in seconds after midnight: 21:00. */
  readonly m_nCombatStarTime = 75600;

  receiveLogin(): void {
    for (const event of [GameEventType.ACTIVITY_INIT, GameEventType.ACTIVITY_INIT_DYNASTY] as const)
      GameEventManager.on(event, this, FourServerWarLogic.sendGetFactionsInfoReq);
  }

  /**
   * Also drops the listeners of `receiveLogin`, which must run again before activity events
   * trigger requests.
   */
  clearData(): void {
    this.m_data = new FourServerWarData();
    GameEventManager.offAllCaller(this);
  }

  static sendGetFactionsInfoReq(): void {
    if (CharData.RMapStatus) Requests.send(API.ProtoCrossFactionKing_CrossFactionKingGetFactionsInfoReq);
  }

  static recvGetFactionsInfoReq({
    factions,
    activityStartTime,
  }: Reply<'ProtoCrossFactionKing_CrossFactionKingGetFactionsInfoReq'>): void {
    const { m_data } = FourServerWarLogic.inst;
    // Object keys are strings, so they are sorted as numbers: group 10 comes after group 2.
    // `getGroupIdx` returns positions in this order.
    m_data.aryGroup = Object.keys(factions)
      .map(Number)
      .sort((a, b) => a - b)
      .map((key) =>
        factions[key].groupInfo
          .map((info) => new FourServerData().init(info))
          .sort((a, b) => FourServerWarLogic.onSortFunByPower(a, b)),
      );
    // Converted from milliseconds, because the other times here are in seconds. Stored before the
    // event, so that listeners read the new start.
    m_data.starTime = num(activityStartTime) / 1000;
    GameEventManager.event(GameEventType.FOUR_SERVER_WAR_UPDATE);
  }

  static onSortFunByPower(a: Pick<FourServerData, 'basePower'>, b: Pick<FourServerData, 'basePower'>): number {
    return b.basePower - a.basePower;
  }

  /**
   * Each stage moves the battle one day on: in stage 3 it starts two days after the activity's
   * first day, at 21:00. A custom time of 0 or one that is not a number falls back to 21:00.
   */
  getStarTime(): number {
    const custom = Number(CharData.m_mapCustom.crossFactionKingStartTime) || 0;
    const { starTime } = this.m_data;
    return (
      TimeUtil.getMidNightTime(starTime) + (this.m_data.getCurState() - 1) * DAY + (custom || this.m_nCombatStarTime)
    );
  }

  /**
   * With "1200,900" and a start at 21:00, the battle ends at 21:35. A missing second half adds
   * nothing.
   */
  getEndTime(): number {
    const [first, second = 0] = numbers(TemplateReader.getGameConfig(HALF_LENGTHS_SETTING));
    return this.getStarTime() + first + second;
  }

  getActStarTime(): number {
    return this.m_data.starTime;
  }

  /**
   * Midnight after the current stage's battle, so it moves on with the stage.
   */
  getActEndTime(): number {
    return TimeUtil.getMidNightTime(this.getEndTime()) + DAY;
  }

  isOpen(): boolean {
    return (
      this.m_data.aryGroup.length > 0 &&
      FunctionManage.inst.IsOpen(FunctionManageIdx.FOUR_SERVER_WAR) &&
      CharData.time <= this.getActEndTime()
    );
  }

  static isShowRedDot(): boolean {
    const { inst } = FourServerWarLogic;
    const now = CharData.time;
    return inst.isOpen() && now >= inst.getStarTime() && now <= inst.getEndTime();
  }

  getTruceState(mode = 0): Truce {
    const { aryGroup } = this.m_data;
    // A single legion in a single group has no opponent, so it brings no truce.
    if (!aryGroup.length || (aryGroup.length === 1 && aryGroup[0].length === 1) || !this.isOpen()) return Truce.NONE;
    const name = TemplateReader.getTemplateById(TemplateReader.EVENT, WAR_EVENT_ID)?.name ?? '';
    return truceOfWar(
      { name, start: this.getStarTime(), lockSetting: Setting.FOUR_SERVERS_LOCK, nearText: TRUCE_SOON_TEXT },
      mode,
    );
  }

  /**
   * Searches the current groups, not `aryLastGroup`. Place 0 would match a legion without a place.
   */
  getDataByRank(place: number): FourServerData | null {
    return this.m_data.aryGroup.flat().find(({ lastRank }) => lastRank === place) ?? null;
  }

  /** Flag of a server; `area` is its starting area, from 0. */
  getServiceFlatInfo(area: number, serverId: number): string {
    const flags = TemplateReader.getGameConfig(Setting.SERVER_FLAGS).split(',');
    return flags[serverId === CrossServerLogic.inst.getOwnServiceID() ? OWN_FLAG_INDEX : area] ?? '';
  }
}

import { DAY } from '../../core/day';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { Truce, TruceMessages } from '../../worldmap/cityRules';
import { truceOfWar } from '../../worldmap/truceOfWar';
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

const numbers = (text: string) => text.split(',').map((part) => Number(part) || 0);

/**
 * The war between the four servers that compete in a season: the legions that fight in it, its times, and the truce
 * around it, in which no city can be attacked (`getTruceState`). The legions are requested whenever the activities of
 * the season are known or have changed.
 */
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

  clearData(): void {
    this.m_data = new FourServerWarData();
    GameEventManager.offAllCaller(this);
  }

  /** Requests the legions that fight in the current war. */
  static sendGetFactionsInfoReq(): void {
    if (CharData.RMapStatus) Requests.send(API.ProtoCrossFactionKing_CrossFactionKingGetFactionsInfoReq);
  }

  /** Stores the groups of the war in the order of their keys. Within a group the strongest legion comes first. */
  static recvGetFactionsInfoReq(reply: Reply<'ProtoCrossFactionKing_CrossFactionKingGetFactionsInfoReq'>): void {
    const { factions: groups, activityStartTime } = reply;
    const { m_data } = FourServerWarLogic.inst;
    m_data.aryGroup = Object.keys(groups)
      .map(Number)
      .sort((a, b) => a - b)
      .map((key) =>
        groups[key].groupInfo
          .map((legion) => new FourServerData().init(legion))
          .sort((a, b) => FourServerWarLogic.onSortFunByPower(a, b)),
      );
    m_data.starTime = num(activityStartTime) / 1000;
    GameEventManager.event(GameEventType.FOUR_SERVER_WAR_UPDATE);
  }

  static onSortFunByPower(a: Pick<FourServerData, 'basePower'>, b: Pick<FourServerData, 'basePower'>): number {
    return b.basePower - a.basePower;
  }

  /** Start of the battle in the war's current stage, in server seconds. */
  getStarTime(): number {
    // The server can set another hour. Both are in seconds after midnight.
    const customStart = Number(CharData.m_mapCustom.crossFactionKingStartTime) || 0;
    const firstMidnight = TimeUtil.getMidNightTime(this.m_data.starTime);
    const daysSinceFirst = this.m_data.getCurState() - 1;
    return firstMidnight + daysSinceFirst * DAY + (customStart || this.m_nCombatStarTime);
  }

  /** End of the battle in the war's current stage, in server seconds. */
  getEndTime(): number {
    const [firstHalf, secondHalf = 0] = numbers(TemplateReader.getGameConfig(HALF_LENGTHS_SETTING));
    return this.getStarTime() + firstHalf + secondHalf;
  }

  getActStarTime(): number {
    return this.m_data.starTime;
  }

  /** The war is shown until midnight after the battle. */
  getActEndTime(): number {
    return TimeUtil.getMidNightTime(this.getEndTime()) + DAY;
  }

  /** Whether there is a war, and the player has unlocked it. */
  isOpen(): boolean {
    const hasLegions = this.m_data.aryGroup.length > 0;
    return (
      hasLegions &&
      FunctionManage.inst.IsOpen(FunctionManageIdx.FOUR_SERVER_WAR) &&
      CharData.time <= this.getActEndTime()
    );
  }

  /** Whether the battle is being fought now. */
  static isShowRedDot(): boolean {
    const { inst } = FourServerWarLogic;
    const now = CharData.time;
    return inst.isOpen() && now >= inst.getStarTime() && now <= inst.getEndTime();
  }

  /**
   * Whether the cities have a truce because of the war. `messages` says which truces are also reported to the player.
   */
  getTruceState(messages = TruceMessages.NONE): Truce {
    const { aryGroup: groups } = this.m_data;
    const hasNoOpponents = groups.length === 0 || (groups.length === 1 && groups[0].length === 1);
    if (hasNoOpponents || !this.isOpen()) return Truce.NONE;
    const name = TemplateReader.getTemplateById(TemplateReader.EVENT, WAR_EVENT_ID)?.name ?? '';
    return truceOfWar(
      { name, start: this.getStarTime(), lockSetting: Setting.FOUR_SERVERS_LOCK, nearText: TRUCE_SOON_TEXT },
      messages,
    );
  }

  /** The server that had a place in the previous war. */
  getDataByRank(place: number): FourServerData | null {
    return this.m_data.aryGroup.flat().find(({ lastRank }) => lastRank === place) ?? null;
  }

  /**
   * Flag of a server on the map of the war; `area` is its starting area, from 0. The player's own has a flag of its
   * own.
   */
  getServiceFlatInfo(area: number, serverId: number): string {
    const flags = TemplateReader.getGameConfig(Setting.SERVER_FLAGS).split(',');
    const isOwnServer = serverId === CrossServerLogic.inst.getOwnServiceID();
    return flags[isOwnServer ? OWN_FLAG_INDEX : area] ?? '';
  }
}

import type { ActivityInfo } from '../activity/ActivityInfo';
import { DAY } from '../core/day';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { Setting, type SettingId } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { Truce, TruceMessages } from '../worldmap/cityRules';
import { truceOfWar } from '../worldmap/truceOfWar';
import { DynastyData } from './DynastyData';
import { DynastyLegionData } from './DynastyLegionData';

const { API } = Proto;

const TRUCE_NEAR_TEXT = 601562;

const numbersOf = (id: SettingId) =>
  TemplateReader.getGameConfig(id)
    .split(',')
    .map((part) => Number(part) || 0);

/**
 * The throne war between legions, which lasts two evenings. On the first one, the legions fight in two groups, each on
 * a map of its own; on the second one, the best two of each group fight for the throne. `m_data.getCurState` says which
 * evening is next or now (1 or 2), and `getStarTime` when its battle begins. Around the battles there is a truce, in
 * which no city can be attacked (`getDynastyTruceState`).
 *
 * When the activity of the war is known or has changed, its groups are requested. The server sends the result of the
 * last war without a request.
 */
export class DynastyLogic {
  private static _inst: DynastyLogic | null = null;

  static get inst(): DynastyLogic {
    return (DynastyLogic._inst ??= new DynastyLogic());
  }

  m_data = new DynastyData();
  /**
   * The activity of the war to which the groups in `m_data` belong; null between two wars. `getStarTime` needs it,
   * because the evening is known from these groups.
   */
  m_actData: ActivityInfo | null = null;
  /** Time of day at which every battle begins, in seconds after midnight: 20:00. */
  readonly m_nCombatStarTime = 72000;

  receiveLogin(): void {
    GameEventManager.on(GameEventType.ACTIVITY_INIT, this, DynastyLogic.sendGetFactionsInfoReq);
    GameEventManager.on(GameEventType.ACTIVITY_INIT_DYNASTY, this, DynastyLogic.sendGetFactionsInfoReq);
  }

  clearData(): void {
    this.m_data = new DynastyData();
    this.m_actData = null;
    GameEventManager.offAllCaller(this);
  }

  /**
   * The activity of the present war: that of a season (contest of four servers) or of this server. `m_actData` follows
   * when the groups are requested.
   */
  private static get activity(): ActivityInfo | null {
    const activities = ManageBasis.ActivityLogic;
    return activities?.getDataByDefineType(activities.getDynastyActivityType()) ?? null;
  }

  // Groups and results

  /** Requests the groups of the present war. Called when the activity of a war is known or has changed. */
  static sendGetFactionsInfoReq(): void {
    DynastyLogic.inst.m_actData = DynastyLogic.activity;
    if (DynastyLogic.inst.m_actData) Requests.send(API.ProtoFactionKing_FactionKingGetFactionsInfoReq);
    else DynastyLogic.sendGetHistoryInfoReq();
  }

  /** Stores the groups in the order of their keys. Within a group the strongest legion comes first. */
  static recvGetFactionsInfoReq({ factions }: Reply<'ProtoFactionKing_FactionKingGetFactionsInfoReq'>): void {
    DynastyLogic.inst.m_data.aryGroup = Object.keys(factions)
      .map(Number)
      .sort((a, b) => a - b)
      .map((key) =>
        factions[key].groupInfo.map((info) => new DynastyLegionData(info)).sort((a, b) => b.basePower - a.basePower),
      );
    GameEventManager.event(GameEventType.DYNASTY_LOGIC_UPDATE);
  }

  /** Does nothing: the server sends the result of the last war (`recvGetHistoryInfoReq`) without a request. */
  static sendGetHistoryInfoReq(): void {}

  static recvGetHistoryInfoReq({ nextTime, groupInfo }: Reply<'ProtoFactionKing_FactionKingHistoryInfoReq'>): void {
    const { m_data } = DynastyLogic.inst;
    m_data.nNextStarTime = num(nextTime);
    m_data.aryLastGroup = groupInfo.map((info) => new DynastyLegionData(info));
    GameEventManager.event(GameEventType.DYNASTY_LOGIC_UPDATE);
  }

  /** The player's legion in the current throne war; null if there is no war or his legion does not take part. */
  getOwnData(): DynastyLegionData | null {
    const ownLegion = ManageBasis.classes.LegionData.inst.legionID;
    if (!DynastyLogic.activity || !ownLegion) return null;
    return this.m_data.aryGroup.flat().find((legion) => legion.factionUid === ownLegion) ?? null;
  }

  /** The legion, or in a season the server, with this final rank; null until the war is decided. */
  getDataByRank(rank: number): DynastyLegionData | null {
    return this.m_data.aryGroup.flat().find((legion) => legion.lastRank === rank) ?? null;
  }

  // Time of the battles, and the truce around them

  /** Time at which this evening's battle begins: 20:00 on the first or the second day of the throne war. */
  getStarTime(): number {
    if (!this.m_actData) return 0;
    const evening = this.m_data.getCurState();
    return TimeUtil.getMidNightTime(this.m_actData.startTime) + (evening - 1) * DAY + this.m_nCombatStarTime;
  }

  /** Time at which this evening's battle ends. The legions first prepare and then fight. */
  getEndTime(): number {
    const [preparationSeconds, fightSeconds = 0] = numbersOf(Setting.KING_WAR_PHASES);
    return this.getStarTime() + preparationSeconds + fightSeconds;
  }

  /**
   * Returns whether the throne war stops attacks on cities now or soon, and shows the message about it that `mode`
   * allows.
   */
  static getDynastyTruceState(mode = TruceMessages.NONE): Truce {
    const { inst } = DynastyLogic;
    // There are no battles if there are no opponents, so attacks on cities continue.
    if (!inst.hasOpponents) return Truce.NONE;
    const { activity } = DynastyLogic;
    // The truce also applies to players who have not unlocked the throne war.
    const evenIfLocked = true;
    if (!activity || !ManageBasis.ActivityLogic.isStart(activity.activityId, evenIfLocked)) return Truce.NONE;
    const { name } = activity.temActivityDefine;
    return truceOfWar(
      { name, start: inst.getStarTime(), lockSetting: Setting.THRONE_LOCK, nearText: TRUCE_NEAR_TEXT },
      mode,
    );
  }

  /** Whether at least two legions take part in the throne war. */
  private get hasOpponents(): boolean {
    const { aryGroup: groups } = this.m_data;
    const isOnlyLegion = groups.length === 1 && groups[0].length === 1;
    return groups.length > 0 && !isOnlyLegion;
  }

  /**
   * Whether battles for the throne are running now. Outside a season (a contest of four servers), only members of the
   * legions that take part see the red dot.
   */
  static isShowRedDot(): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.DYNASTY_HEGMONY)) return false;
    const { inst, activity } = DynastyLogic;
    if (!activity || !ManageBasis.ActivityLogic.isStart(activity.activityId)) return false;
    const now = CharData.time;
    const isRunning = inst.getStarTime() <= now && now <= inst.getEndTime();
    const isSeason = ManageBasis.CrossServerLogic?.isCrossService();
    return isRunning && (!!isSeason || inst.m_data.getGroupIdx() >= 0);
  }
}

import { canPay } from '../core/costs';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { timer } from '../engine/Timers';
import { WorldBossData } from '../events/WorldBossData';
import { getMarchingDataByUid } from '../fieldmap/marchIndex';
import type { LegionBaseInfo } from '../legion/LegionBaseInfo';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { BaseMinisterGraceData } from './BaseMinisterGraceData';
import { BaseMinisterPowerClass } from './BaseMinisterPowerClass';
import { BaseTreasureClass, BOSS_TREASURE, KINGS_TREASURE, TreasureStage } from './BaseTreasureClass';
import type { MinisterLogic } from './MinisterLogic';

const BOSS_TEAM = '-2';
const KEYS_PER_SERVER = 1000;

const isAnnouncedOrOpen = (stage: TreasureStage) => stage === TreasureStage.ANNOUNCED || stage === TreasureStage.OPEN;

/**
 * Whether the powers of the posts at court are active. The UI controller "c_open" shows the layout with this number.
 */
export enum PowersState {
  ACTIVE,
  INACTIVE,
  /** The powers are inactive, but the player is the king and can activate them. */
  CAN_ACTIVATE,
}

/** The legion that holds the throne of the player's server. */
export function kingsLegion(): LegionBaseInfo | undefined {
  const { LegionData } = ManageBasis.classes;
  return LegionData.AllLegionSimpleInfo[LegionData.getServerKingUID()];
}

const isKing = () => kingsLegion()?.leaderUid === CharData.playerUid;

/**
 * State of the palace, as last received from the server:
 * - the court's log, and who has paid his respects to the king today;
 * - the powers of the posts at court, which strengthen all players once the king has activated them;
 * - the treasures on the field map, which are closed, announced, open and over (`TreasureStage`). A timer reports when one
 *   of them ends (`TreasureEnd`).
 *
 * `PalaceLogic` and `MinisterLogic` send the requests and store the replies here.
 */
export class PalaceData {
  private static _inst: PalaceData | null = null;

  static get inst(): PalaceData {
    return (PalaceData._inst ??= new PalaceData());
  }

  /** Whether the player has paid his respects to the king today. */
  IsFlag = true;
  /** Names of the players who have paid their respects today, the latest first. */
  FlagDesc: string[] = [];
  Times = 0;
  /** Entries of the court's log, as "text:time:values…", the latest first. */
  jobDesc: string[] = [];
  /** Treasures of the player's own server by type, those of another server by 1000 × server id + type. */
  TreasureInfoMap = new Map<number, BaseTreasureClass>();
  TSeasor = 0;
  TQualityRefreshNum = 0;
  /** Events around the kings' treasures in each season (a contest of four servers), the oldest first. */
  treasureLog: Reply<'ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureEventLogReq'>['treasureSeasonEventLog'] =
    [];
  TAreaRefreshNum = 0;
  MinisterPowerInfo: BaseMinisterPowerClass | null = null;
  GraceData = new BaseMinisterGraceData();
  /** `MinisterLogic.inst`; null until the login. */
  MinisterLogic: MinisterLogic | null = null;

  receiveLogin(): void {}

  /** Forgets everything when the player logs out. */
  clearData(): void {
    // Shows no reminder to pay respects to the king until the server has said whether the player has done so today.
    this.IsFlag = true;
    this.FlagDesc = [];
    this.jobDesc = [];
    this.Times = 0;
    this.TreasureInfoMap.clear();
    this.TSeasor = this.TQualityRefreshNum = this.TAreaRefreshNum = 0;
    this.MinisterPowerInfo = null;
    this.GraceData = new BaseMinisterGraceData();
    timer.clearAll(this);
  }

  /**
   * Stores the court's log, and whether the player (`IsFlag`) and others (`FlagDesc`) have paid their respects to the king
   * today. A reply with a `respType` above 0 only adds new entries to the log.
   */
  setPalaceInfo(reply: Reply<'ProtoMinister_MinisterGetWorshipReq'>): void {
    const logEntries = [...reply.jobDesc].reverse();
    const hasOnlyNewEntries = reply.respType > 0;
    if (hasOnlyNewEntries) {
      this.jobDesc.unshift(...logEntries);
      return;
    }
    this.IsFlag = reply.flag;
    this.FlagDesc = [...reply.desc].reverse();
    this.Times = reply.times;
    this.jobDesc = logEntries;
  }

  IsShowIdleRed(): boolean {
    return isKing() && !!this.MinisterLogic?.getIsIdleMinister();
  }

  // Powers of the posts

  setBaseMinisterPowerInfo(reply: Reply<'ProtoMinister_MinisterPowerUpgradeReq'>): void {
    (this.MinisterPowerInfo ??= new BaseMinisterPowerClass()).setInfo(reply);
  }

  setBaseMinisterPowerAct({ isActivate }: Reply<'ProtoMinister_MinisterPowerActivateReq'>): void {
    (this.MinisterPowerInfo ??= new BaseMinisterPowerClass()).isActivate = isActivate;
  }

  checkMinisterPowerIsOpen(): PowersState {
    if (this.MinisterPowerInfo?.isActivate === 1) return PowersState.ACTIVE;
    return isKing() ? PowersState.CAN_ACTIVATE : PowersState.INACTIVE;
  }

  checkMinisterPowerBtn(): boolean {
    return (
      this.checkMinisterPowerIsOpen() === PowersState.CAN_ACTIVATE &&
      FunctionManage.inst.IsOpen(FunctionManageIdx.PALACE_MINISTER_INFORATION)
    );
  }

  /** Whether the player can raise one of the powers, or as the king activate them. */
  getMinisterPowerRed(): boolean {
    const state = this.checkMinisterPowerIsOpen();
    if (state === PowersState.CAN_ACTIVATE) return true;
    if (state === PowersState.INACTIVE) return false;
    return TemplateReader.getTemplateArray(TemplateReader.MINISTER).some(({ id }) =>
      this.getBaseMinisterPowerRedById(id),
    );
  }

  /** Whether the player can pay for his next level in the power of a post at court. */
  getBaseMinisterPowerRedById(post: number): boolean {
    if (this.checkMinisterPowerIsOpen() !== PowersState.ACTIVE) return false;
    const cost = this.MinisterPowerInfo?.arySortMyPower.find(({ id }) => id === post)?.cost;
    return canPay(cost);
  }

  // Treasures on the field map

  getTreasureStateNum(treasure: BaseTreasureClass | undefined, time: number): TreasureStage {
    return treasure?.stage(time) ?? TreasureStage.CLOSED;
  }

  /**
   * Stage of the treasure of a type. With `across`, a treasure of another server is preferred if it is announced or
   * open.
   */
  TreasureState(type: number, time = -1, across = false): TreasureStage {
    const now = timeOrNow(time);
    const activeTreasure =
      across &&
      [...this.TreasureInfoMap.values()].find(
        (treasure) => treasure.Type === type && isAnnouncedOrOpen(treasure.stage(now)),
      );
    return this.getTreasureStateNum(activeTreasure || this.TreasureInfoMap.get(type), now);
  }

  /** Whether the treasure is announced or open. */
  TreasureState2(type: number, time = -1, across = false): boolean {
    return isAnnouncedOrOpen(this.TreasureState(type, time, across));
  }

  getTreasureInfo(type: number, time = -1): BaseTreasureClass | null {
    const now = timeOrNow(time);
    return [...this.TreasureInfoMap.values()].find((treasure) => treasure.Type === type && treasure.stage(now)) ?? null;
  }

  private announcedOrOpenAt(time: number): BaseTreasureClass[] {
    const now = timeOrNow(time);
    return [...this.TreasureInfoMap.values()].filter((treasure) => isAnnouncedOrOpen(treasure.stage(now)));
  }

  TreasureOpenNum(time = -1): number {
    return this.announcedOrOpenAt(time).length;
  }

  getTreasureByIdx(index: number, time = -1): BaseTreasureClass | null {
    return this.announcedOrOpenAt(time)[index] ?? null;
  }

  private treasure(key: number, type = key): BaseTreasureClass {
    const existing = this.TreasureInfoMap.get(key);
    if (existing) return existing;
    const created = new BaseTreasureClass(type);
    this.TreasureInfoMap.set(key, created);
    return created;
  }

  setBaseFactionKingTreasureInfo({
    treasureInfo,
    otherTreasureInfo: other,
  }: Reply<'ProtoFactionKingTreasure_FactionKingTreasureGetBaseFactionKingTreasureInfoReq'>): void {
    for (const info of treasureInfo) this.treasure(info.treasureType).setInfo(info);
    if (other) this.treasure(KEYS_PER_SERVER * other.serverId + other.treasureType).setInfo(other);
    this.setTreaserDeleteHan();
  }

  /** Stores the treasure of the player's own king, with the searches and moves that the king has used. */
  setFactionKingTreasureInfo(
    reply: Reply<'ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureInfoReq'>,
  ): void {
    const { season, refreshTreasureNum: searches, refreshTreasureAreaNum: moves } = reply;
    this.TSeasor = season;
    this.TQualityRefreshNum = searches;
    this.TAreaRefreshNum = moves;
    const isNew = !this.TreasureInfoMap.has(KINGS_TREASURE);
    const treasure = this.treasure(KINGS_TREASURE);
    // A known treasure has got these two from `setBaseFactionKingTreasureInfo`.
    if (isNew) {
      treasure.LimitTime = Number(reply.treasureLimitTime) / 1000;
      treasure.AreaPos = reply.treasureAreaPointStr;
    }
    treasure.treasureId = reply.treasureId;
    treasure.setArea(reply.treasureAreaStr);
    treasure.setOpenTime(Number(reply.treasureOpenTime));
    // The new opening time also changes when the treasure ends.
    this.setTreaserDeleteHan();
  }

  setTreasureArea(reply: Reply<'ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq'>): void {
    this.treasure(KINGS_TREASURE).AreaPos = reply.treasureAreaPointStr;
    this.TAreaRefreshNum = reply.refreshTreasureAreaNum;
  }

  /** Starts the timers that send `PALACE_TREASURE_DELETE` when treasures end. */
  private setTreaserDeleteHan(): void {
    timer.clearAll(this);
    for (const treasure of this.announcedOrOpenAt(-1)) this.TreasureEnd(treasure);
  }

  /** Sends `PALACE_TREASURE_DELETE` as soon as the treasure's time is over. */
  private TreasureEnd(treasure: BaseTreasureClass): void {
    const { time } = CharData;
    // `false` gives each treasure its own timer. If the timer fires slightly early, this check starts it again.
    if (isAnnouncedOrOpen(treasure.stage(time)))
      timer.once(1000 * (treasure.EndTime - time) + 1, this, this.TreasureEnd, [treasure], false);
    else GameEventManager.event(GameEventType.PALACE_TREASURE_DELETE, treasure.Type);
  }

  /** The server has ended the treasure event: close all treasures. */
  PalaceEnd(): void {
    const activeTreasures = this.announcedOrOpenAt(-1);
    timer.clearAll(this);
    for (const treasure of activeTreasures) {
      treasure.setArea('');
      this.TreasureEnd(treasure);
    }
  }

  /** Whether the player is the king and can open his treasure now. */
  IsShowKingPalaceRedPiont(): boolean {
    const { time } = CharData;
    const isClosed = this.TreasureState(KINGS_TREASURE, time) === TreasureStage.CLOSED;
    return isKing() && isClosed && !this.isPalaceTreasureNoOpen(time);
  }

  /**
   * Whether the king cannot open his treasure now: on days with a world boss on the field map, he must wait until the
   * boss and its treasure are gone.
   */
  isPalaceTreasureNoOpen(time: number): boolean {
    if (WorldBossData.inst.worldBossOpenId !== WorldBossData.RMAPBoss) return false;
    const [hour, minute] = TemplateReader.getGameConfig(Setting.BOSS_COMES).split(':');
    const bossComes = TimeUtil.getAppointTime(time, hour, minute);
    if (time < bossComes - numberSetting(Setting.BARRED_BEFORE_BOSS)) return false;
    const isBossThere = !!getMarchingDataByUid(BOSS_TEAM, 0);
    return isBossThere || this.TreasureState(BOSS_TREASURE, time) !== TreasureStage.OVER;
  }
}

const timeOrNow = (time: number) => (time < 0 ? CharData.time : time);

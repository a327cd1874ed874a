import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { timer } from '../engine/Timers';
import { WorldBossData } from '../events/WorldBossData';
import { getMarchingDataByUid } from '../fieldmap/marchIndex';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { BaseTreasureClass, BOSS_TREASURE, KINGS_TREASURE, TreasureStage } from './BaseTreasureClass';
import { isKing } from './kingsLegion';

/** Key in the march index under which the world boss stands on the field map. */
const BOSS_TEAM = '-2';
const KEYS_PER_SERVER = 1000;

/**
 * The treasures on the field map. A treasure is an area that is closed, announced, open and over (`TreasureStage`). There
 * are two types: the king opens one for all players (`KINGS_TREASURE`), the world boss leaves the other
 * (`BOSS_TREASURE`). During a season (a contest of four servers), the treasure of another server can be there as well.
 *
 * The functions `set…` store what the server sends, and start a timer for each treasure, which reports its end
 * (`TreasureEnd`). Windows and the map ask for the stage with `TreasureState`.
 *
 * Functions with a parameter `time` take server seconds; -1 means now.
 */
export class PalaceTreasures {
  /** Treasures of the player's own server by type, those of another server by 1000 × server id + type. */
  TreasureInfoMap = new Map<number, BaseTreasureClass>();
  /** Number of the season to which the king's treasure belongs. */
  TSeasor = 0;
  /** How often the king has searched for a better treasure before opening it. */
  TQualityRefreshNum = 0;
  /** How often the king has moved the area of his treasure before opening it. */
  TAreaRefreshNum = 0;
  /** Events around the kings' treasures in each season, the oldest first. */
  treasureLog: Reply<'ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureEventLogReq'>['treasureSeasonEventLog'] =
    [];

  clearData(): void {
    this.TreasureInfoMap.clear();
    this.TSeasor = this.TQualityRefreshNum = this.TAreaRefreshNum = 0;
    timer.clearAll(this);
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

  /** The stored treasure with this key. Created on first use. */
  private treasure(key: number, type = key): BaseTreasureClass {
    const existing = this.TreasureInfoMap.get(key);
    if (existing) return existing;
    const created = new BaseTreasureClass(type);
    this.TreasureInfoMap.set(key, created);
    return created;
  }

  // End of the treasures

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

  // Questions of the windows and the map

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

/** Whether players see the area of the treasure on the map. */
const isAnnouncedOrOpen = (stage: TreasureStage) => stage === TreasureStage.ANNOUNCED || stage === TreasureStage.OPEN;

import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { BaseTreasureClass, KINGS_TREASURE, TreasureStage } from './BaseTreasureClass';

const KEYS_PER_SERVER = 1000;

/**
 * The treasures on the field map: areas in which players can dig for a limited time. There are two types. The king opens
 * one for all players (`KINGS_TREASURE`, 1), and the world boss leaves the other (`BOSS_TREASURE`, 2). During a season (a
 * contest of four servers), the treasure of another server can be there as well.
 *
 * A treasure is first closed, then announced, open and over (`TreasureStage`). An announced or open one is called
 * active here: players see its area on the map (`setArea`), and in it the cell of the treasure (`AreaPos`). The server
 * sends the treasures when they change (`set…`), but not their ends, so a timer for each active treasure sends
 * `PALACE_TREASURE_DELETE`.
 *
 * Functions with a parameter `time` take server seconds; -1 means now.
 */
export class PalaceTreasures {
  /**
   * The treasures in the order in which the server has sent them. The key is the type for the player's own server, and
   * 1000 × server id + type for another one: 2 and 7002 are the treasures that the world boss has left on two servers.
   */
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

  /** Stores the treasures of all types that players can see, with that of another server. */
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

  /** Stores the new place of the king's treasure after the king has moved it. */
  setTreasureArea(reply: Reply<'ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq'>): void {
    this.treasure(KINGS_TREASURE).AreaPos = reply.treasureAreaPointStr;
    this.TAreaRefreshNum = reply.refreshTreasureAreaNum;
  }

  /** The stored treasure with this key of `TreasureInfoMap`, or a new one, whose data the caller sets. */
  private treasure(key: number): BaseTreasureClass {
    const existing = this.TreasureInfoMap.get(key);
    if (existing) return existing;
    const created = new BaseTreasureClass(key);
    this.TreasureInfoMap.set(key, created);
    return created;
  }

  // End of the treasures

  /** Sets the timers for the ends of all active treasures again, because the times may have changed. */
  private setTreaserDeleteHan(): void {
    timer.clearAll(this);
    for (const treasure of this.activeTreasures()) this.waitForEnd(treasure);
  }

  private waitForEnd(treasure: BaseTreasureClass): void {
    const replacesOtherTimers = false;
    const msToEnd = 1000 * (treasure.EndTime - CharData.time) + 1;
    timer.once(msToEnd, this, this.TreasureEnd, [treasure], replacesOtherTimers);
  }

  /** Called when a treasure ends. */
  private TreasureEnd(treasure: BaseTreasureClass): void {
    const hasTimerFiredEarly = isActive(treasure.stage(CharData.time));
    if (hasTimerFiredEarly) this.waitForEnd(treasure);
    else GameEventManager.event(GameEventType.PALACE_TREASURE_DELETE, treasure.Type);
  }

  /** The server has ended the treasure event: close all treasures. */
  PalaceEnd(): void {
    const treasuresToClose = this.activeTreasures();
    timer.clearAll(this);
    for (const treasure of treasuresToClose) {
      // Without an area, a treasure is over.
      treasure.setArea('');
      this.TreasureEnd(treasure);
    }
  }

  // Questions of the windows and the map. They differ in what they return (a stage, yes or no, a treasure) and in
  // whether a treasure that is over counts.

  /** Stage of this treasure; closed if there is none. */
  getTreasureStateNum(treasure: BaseTreasureClass | undefined, time: number): TreasureStage {
    return treasure?.stage(time) ?? TreasureStage.CLOSED;
  }

  /**
   * Stage of the treasure of a type on the player's own server. With `across`, an active treasure of this type counts on
   * any server.
   */
  TreasureState(type: number, time = -1, across = false): TreasureStage {
    const now = timeOrNow(time);
    const activeTreasure = across && this.activeTreasures(now).find((treasure) => treasure.Type === type);
    return this.getTreasureStateNum(activeTreasure || this.TreasureInfoMap.get(type), now);
  }

  /** Whether the treasure of a type is active. `across` as in `TreasureState`. */
  TreasureState2(type: number, time = -1, across = false): boolean {
    return isActive(this.TreasureState(type, time, across));
  }

  /** The first treasure of a type, on any server, that is not closed. It may be over. */
  getTreasureInfo(type: number, time = -1): BaseTreasureClass | null {
    const now = timeOrNow(time);
    return [...this.TreasureInfoMap.values()].find((treasure) => treasure.Type === type && treasure.stage(now)) ?? null;
  }

  private activeTreasures(time = -1): BaseTreasureClass[] {
    const now = timeOrNow(time);
    return [...this.TreasureInfoMap.values()].filter((treasure) => isActive(treasure.stage(now)));
  }

  /** Number of active treasures. */
  TreasureOpenNum(time = -1): number {
    return this.activeTreasures(time).length;
  }

  /** One of the active treasures, by its index among them. */
  getTreasureByIdx(index: number, time = -1): BaseTreasureClass | null {
    return this.activeTreasures(time)[index] ?? null;
  }
}

const timeOrNow = (time: number) => (time < 0 ? CharData.time : time);

const isActive = (stage: TreasureStage) => stage === TreasureStage.ANNOUNCED || stage === TreasureStage.OPEN;

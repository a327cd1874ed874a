import { numberSetting } from '../core/numberSetting';
import { type SettingId, Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import type { Messages } from '../generated/proto/messages';

export const KINGS_TREASURE = 1;
export const BOSS_TREASURE = 2;

export enum TreasureStage {
  CLOSED,
  ANNOUNCED,
  OPEN,
  OVER,
}

const MS_PER_SECOND = 1000;
const NOTICE_SETTINGS: Record<number, SettingId> = { [BOSS_TREASURE]: Setting.BOSS_TREASURE_NOTICE };
const DURATION_SETTINGS: Record<number, SettingId> = { [BOSS_TREASURE]: Setting.BOSS_TREASURE_LASTS };

/** A treasure that appears in an area of the field map for a limited time. Times are in seconds. */
export class BaseTreasureClass {
  Type = 0;
  treasureId = 0;
  ServerId = 0;
  /** Bounds of the treasure's area in cells, as "left,right,top,bottom"; empty when the treasure has no area. */
  AreaStr = '';
  /** Cell of the treasure, as "x:y". */
  AreaPos = '';
  AreaRect = { x: 0, y: 0, width: 0, height: 0 };
  OpenTime = 0;
  NoticeTime = 0;
  EndTime = 0;
  /** Latest time at which the king can open his treasure. */
  LimitTime = 0;

  constructor(type = 0) {
    this.Type = type;
  }

  setInfo(info: Messages['ProtoFactionKingTreasure.BaseTreasureInfo']): void {
    this.Type = info.treasureType;
    this.treasureId = info.treasureId;
    this.LimitTime = Number(info.treasureLimitTime) / MS_PER_SECOND;
    this.AreaPos = info.treasureAreaPointStr;
    this.ServerId = info.serverId;
    this.setOpenTime(Number(info.treasureOpenTime));
    this.setArea(info.treasureAreaStr);
  }

  setArea(text: string): void {
    this.AreaStr = text;
    const [left, right, top, bottom] = text ? splitList(text).map(Number) : [0, 0, 0, 0];
    this.AreaRect = { x: left, y: top, width: right - left, height: bottom - top };
  }

  /**
   * Sets the opening time, the end of the announcement (`NoticeTime`) and the end of the treasure (`EndTime`). 0 means
   * that the treasure has not been opened.
   */
  setOpenTime(milliseconds: number): void {
    const announcedSeconds = numberSetting(NOTICE_SETTINGS[this.Type] ?? Setting.TREASURE_NOTICE);
    const openSeconds = numberSetting(DURATION_SETTINGS[this.Type] ?? Setting.TREASURE_LASTS);
    this.OpenTime = milliseconds / MS_PER_SECOND;
    this.NoticeTime = milliseconds ? this.OpenTime + announcedSeconds : 0;
    this.EndTime = milliseconds ? this.NoticeTime + openSeconds : 0;
  }

  /** Whether the treasure is closed, announced, open or over at the time `now`. */
  stage(now: number): TreasureStage {
    const isOpened = this.OpenTime > 0;
    if (!isOpened) {
      // The king must open his treasure in time.
      const hasKingMissedIt = this.Type === KINGS_TREASURE && now >= this.LimitTime;
      return hasKingMissedIt ? TreasureStage.OVER : TreasureStage.CLOSED;
    }
    // A treasure that ends early loses its area.
    const hasEndedEarly = !this.AreaRect.width || !this.AreaRect.height;
    if (hasEndedEarly) return TreasureStage.OVER;
    if (now < this.NoticeTime) return TreasureStage.ANNOUNCED;
    return now < this.EndTime ? TreasureStage.OPEN : TreasureStage.OVER;
  }
}

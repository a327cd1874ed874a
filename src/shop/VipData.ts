import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { VipGifts, type VipRow } from './VipGifts';

type Id = number | string;

/** Column with the price of ten draws. Unlike the other limits, it also counts while payment is hidden. */
const TEN_DRAW_RATE = 'tenRecruitRate';

/**
 * Limits of the VIP levels, and how often the player has bought and used limited features today. The base class keeps
 * the gifts of the VIP levels.
 *
 * A limited feature, such as matches in the arena, has a row in the table `PURCHASE`, and its `id` is the type of the
 * battle. A player can use it `freetime` times a day and buy further uses, as often as his VIP level allows
 * (`getSurplusValue`). The columns of the VIP table hold these and other limits (`getVipAnyTimes`).
 */
export class VipData extends VipGifts {
  /** Column of the VIP table with the number of additional elite trials that the player may buy. */
  static readonly TYPE_SHILIANELITE = 'buyShilianElite';
  /** How often the player has bought more uses of a limited feature today, by the feature's id. */
  static mapBuyCountInfo = new Map<string, number>();
  /** How often the player has used a limited feature today, by the feature's id. */
  static mapChallengeCount = new Map<string, number>();
  private static _inst: VipData | null = null;

  static get inst(): VipData {
    return (VipData._inst ??= new VipData());
  }

  static get vipAllInfo(): VipRow[] {
    return TemplateReader.getTemplateArray(TemplateReader.VIP);
  }

  receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.everyDayReset);
  }

  clearData(): void {
    GameEventManager.off(GameEventType.EVERY_DAY_RESET, this, this.everyDayReset);
    for (const map of [VipData.m_mapData, VipData.mapBuyCountInfo, VipData.mapChallengeCount]) map.clear();
  }

  private everyDayReset(): void {
    for (const row of TemplateReader.getTemplateArray(TemplateReader.PURCHASE)) {
      if (!row.reset_time) continue;
      VipData.setBuyCountInfo(row.id, 0);
      VipData.setChallengeCount(row.id, 0);
    }
  }

  // Today's purchases and uses of limited features

  static getBuyCount(id: Id): number {
    return VipData.mapBuyCountInfo.get(String(id)) ?? 0;
  }

  static getChallengeCount(id: Id): number {
    return VipData.mapChallengeCount.get(String(id)) ?? 0;
  }

  static setBuyCountInfo(id: Id, count: number): void {
    VipData.mapBuyCountInfo.set(String(id), count);
  }

  static setChallengeCount(id: Id, count: number): void {
    VipData.mapChallengeCount.set(String(id), count);
  }

  /** How often players can use feature `id` each day without buying more. */
  static getFreeValue(id: Id): number {
    return TemplateReader.getTemplateById(TemplateReader.PURCHASE, id)?.freetime ?? 0;
  }

  /** How often the player may buy more uses of feature `id` in a day, at his VIP level. */
  static getMaxBuyValue(id: Id): number {
    if (SysGameConfig.NOSHOWPAYFLAG) return 0;
    const column = TemplateReader.getTemplateById(TemplateReader.PURCHASE, id)?.vip_item as keyof VipRow | undefined;
    return column ? Number(VipData.ownRow?.[column] ?? 0) : 0;
  }

  /**
   * How often the player can still use feature `id` today. `byAllowance`: includes the uses that he could still buy at
   * his VIP level.
   */
  static getSurplusValue(id: Id, byAllowance = false): number {
    const row = TemplateReader.getTemplateById(TemplateReader.PURCHASE, id);
    if (!row) return 0;
    const bought = byAllowance ? VipData.getMaxBuyValue(id) : VipData.getBuyCount(id);
    return Math.max(0, row.freetime + bought * row.time - VipData.getChallengeCount(id));
  }

  // Limits that depend on the VIP level

  private static get ownRow(): VipRow | undefined {
    return TemplateReader.getTemplateById(TemplateReader.VIP, CharData?.vipLv ?? 0);
  }

  /**
   * Value of a column of the VIP table, which limits a feature: at the player's VIP level or, with `ofTopLevel`, at the
   * highest one.
   */
  static getVipAnyTimes(column: keyof VipRow, ofTopLevel = false): number {
    if (SysGameConfig.NOSHOWPAYFLAG && column !== TEN_DRAW_RATE) return 0;
    const row = ofTopLevel ? VipData.inst.getVipInfo(VipData.getVipMaxLv()) : VipData.ownRow;
    return Number(row?.[column] ?? 0);
  }

  /** Lowest VIP level whose value in `column` is above `threshold`; -1 if there is none. */
  static getNextVipLv(column: keyof VipRow, threshold: Id = CharData.vipLv): number {
    return VipData.vipAllInfo.find((row) => Number(row[column]) > Number(threshold))?.id ?? -1;
  }

  /** Lowest VIP level that has the privilege in `column`. */
  static getVipOpenFuncLv(column: keyof VipRow): number {
    return VipData.vipAllInfo.find((row) => Number(row[column]) > 0)?.id ?? 1;
  }

  static isCreateLeginon(): boolean {
    return Number(VipData.ownRow?.createFactionValid) === 1;
  }

  static getVipMaxLv(): number {
    return VipData.vipAllInfo.length - 1;
  }

  /** Texts about the privileges of a level, after a heading. */
  isTimesInfo(level: number): string[] {
    return (this.getVipInfo(level)?.describe ?? '').split('|');
  }

  /** Texts about the privileges that come new with a level, after a heading. */
  isNewTimesInfo(level: number): string[] | null {
    const texts = this.getVipInfo(level)?.describeNew;
    return texts ? texts.split('|') : null;
  }
}

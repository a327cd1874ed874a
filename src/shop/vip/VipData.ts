import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { VipGifts, type VipRow } from './VipGifts';
import { columnText } from '../../core/columnText';

type Id = number | string;

/** Column with the price of ten draws. Unlike the other limits, it also counts while payment is hidden. */
const TEN_DRAW_RATE = 'tenRecruitRate';

/**
 * Limits of the VIP levels, and how often the player has bought and used limited features today. The base class keeps
 * the gifts of the VIP levels.
 *
 * A limited feature, such as matches in the arena, has a row in the table `PURCHASE`, and its `id` is the type of the
 * battle. The words for it, each with its function:
 * - free uses that every player has each day (`getFreeValue`);
 * - purchases of further uses: made today (`getBuyCount`), and allowed at the player's VIP level (`getMaxBuyValue`);
 * - uses that were made today (`getChallengeCount`), and that are left (`getSurplusValue`).
 *
 * `getVipAnyTimes` reads any other limit from the VIP table, by its column.
 */
export class VipData extends VipGifts {
  /** Column of the VIP table with the number of additional elite trials that the player may buy. */
  static readonly TYPE_SHILIANELITE = 'buyShilianElite';
  /** Purchases of further uses that the player has made today, by the feature's id. */
  static mapBuyCountInfo = new Map<string, number>();
  /** Uses that the player has made today, by the feature's id. */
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

  /** Free uses of a feature in a day. */
  static getFreeValue(id: Id): number {
    return TemplateReader.getTemplateById(TemplateReader.PURCHASE, id)?.freetime ?? 0;
  }

  /** Purchases of further uses that the player's VIP level allows in a day. */
  static getMaxBuyValue(id: Id): number {
    if (SysGameConfig.NOSHOWPAYFLAG) return 0;
    const column = TemplateReader.getTemplateById(TemplateReader.PURCHASE, id)?.vip_item ?? '';
    return Number(columnText(VipData.ownRow, column));
  }

  /**
   * Uses that the player has left today. `byAllowance`: as if he had already made all purchases that his VIP level allows.
   */
  static getSurplusValue(id: Id, byAllowance = false): number {
    const row = TemplateReader.getTemplateById(TemplateReader.PURCHASE, id);
    if (!row) return 0;
    const { freetime: freeUses, time: usesPerPurchase } = row;
    const purchases = byAllowance ? VipData.getMaxBuyValue(id) : VipData.getBuyCount(id);
    return Math.max(0, freeUses + purchases * usesPerPurchase - VipData.getChallengeCount(id));
  }

  // Limits that depend on the VIP level

  /** Row of the VIP table for the player's level. */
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

  /**
   * Lowest VIP level whose value in `column` is above `threshold`; -1 if there is none. Callers pass the player's own
   * limit, to find out whether a higher level allows more.
   */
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

  // Texts that the VIP window shows, despite their names. The first one is a heading.

  /** Privileges of a level. */
  isTimesInfo(level: number): string[] {
    return (this.getVipInfo(level)?.describe ?? '').split('|');
  }

  /** Privileges that are new at a level; null if there are none. */
  isNewTimesInfo(level: number): string[] | null {
    const texts = this.getVipInfo(level)?.describeNew;
    return texts ? texts.split('|') : null;
  }
}

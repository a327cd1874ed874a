import { ComFunConfig } from '../core/ComFunConfig';
import { canPay } from '../core/costs';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { BagData, held } from './BagData';
import type { BagItem } from './BagItem';
import { EQUIP_RED_TYPE } from './EQUIP_RED_TYPE';
import { EquipModel } from './EquipModel';
import { gemPrice, gemUpgrade, intensifyRowId } from './equipRules';
import { gemKinds, gemRow } from './gems';
import { itemRow } from './itemRow';

const POSITIONS = Array.from({ length: GameDataConfig.LORD_EQUIPPOSITION_COUNT }, (_, i) => i + 1);
const SEEN_PIECES = 'MAP_IGNORE_EQUIP';
/** When the bag was looked into on this day, and when a suit's levels were. */
export const BAG_SEEN = 'BAG_RED_EVERYDAY_VIEWTIME';
export const LEVELS_SEEN = 'BAG_RED_INTENSITY';
const DOT_ENDS_AT = 930060;

const quality = (item: BagItem) => Number(item.temItem?.quality ?? 0);

/** The lord's equipment with what the player can do about it now. */
export class EquipData extends EquipModel {
  private static _inst: EquipData | null = null;

  /** Better pieces that the player has seen, by suit and place. */
  mapIgnoreEquip: Record<number, Record<number, number[]>> = {};
  /** How many of each gem the upgrade that was examined last has to make. */
  mapNeed: Record<number, number> = {};

  static get inst(): EquipData {
    return (EquipData._inst ??= new EquipData());
  }

  initData(): void {
    this.mapIgnoreEquip = ComFunConfig.LoadLocalUserData(SEEN_PIECES) || {};
  }

  override clearData(): void {
    super.clearData();
    this.mapIgnoreEquip = {};
    this.mapNeed = {};
  }

  /** Leads to the window of the bag where the lord is dressed. */
  jumpSetEquip(): void {
    openPanel(PanelManageIdx.BAG_DLG, { idx: 0, jumpStr: 'JumpSetEquip' });
  }

  /** The last open suit with an empty place that a piece of the bag fits (type 1), else the first empty place (type 0). */
  getSetEquipParam(): { suitIdx: number; posId: number; type: number } {
    const target = { suitIdx: 0, posId: 0, type: 0 };
    for (const suit of this.suitIds.filter((id) => this.isOpenBySuitId(id))) {
      const empty = POSITIONS.filter((position) => !this.getCurSuitEquip(suit, position));
      const fitting = empty.find((position) => this.getNotWearEquipNumByFunid(position) > 0);
      if (fitting) Object.assign(target, { suitIdx: suit - 1, posId: fitting, type: 1 });
      else if (!target.posId && empty.length) Object.assign(target, { suitIdx: suit - 1, posId: empty[0] });
    }
    return target;
  }

  // Red dots

  getRedByRedType(kind: number, a = 0, b = 0): boolean {
    switch (kind) {
      case EQUIP_RED_TYPE.RED_EQUIP_ENTER:
        return (
          this.haveCanMerge() ||
          this.haveCanUse() ||
          this.haveCanIntensify() ||
          this.suitIds.some((suit) => this.getRedTabBySuitId(suit))
        );
      case EQUIP_RED_TYPE.RED_EQUIP_TAB:
        return this.getRedTabBySuitId(a);
      case EQUIP_RED_TYPE.RED_POS:
        return this.getRedSuit(a, b);
      default:
        return false;
    }
  }

  getRedTabBySuitId(suit: number): boolean {
    return (
      this.isOpenBySuitId(suit) &&
      (POSITIONS.some((position) => this.getRedSuit(suit, position)) || this.getRedStongBySuit(suit))
    );
  }

  /** An empty place that could be filled, or a better piece that the player has not seen yet. */
  getRedSuit(suit: number, position: number): boolean {
    if (!this.isOpenBySuitId(suit)) return false;
    const worn = this.getCurSuitEquip(suit, position);
    return worn ? this.isCanSetEquip(worn.itemID, suit, position) : this.getNotWearEquipNumByFunid(position) > 0;
  }

  isCanSetEquip(wornId: number, suit: number, position: number): boolean {
    const seen = this.mapIgnoreEquip[suit]?.[position] ?? [];
    return this.betterPieces(wornId, position).some((item) => !seen.includes(item.itemID));
  }

  private betterPieces(wornId: number, position: number): BagItem[] {
    const worn = itemRow(wornId);
    return worn ? BagData.inst.getEquipArrayByPos(position).filter((item) => quality(item) > Number(worn.quality)) : [];
  }

  /** The player has looked at this place: the better pieces of today no longer call him. */
  setRedPIgnored(suit: number, position: number): void {
    const seen = ((this.mapIgnoreEquip[suit] ??= {})[position] ??= []);
    const worn = this.getCurSuitEquip(suit, position);
    for (const { itemID } of worn ? this.betterPieces(worn.itemID, position) : [])
      if (!seen.includes(itemID)) seen.push(itemID);
    ComFunConfig.SaveLocalUserData(SEEN_PIECES, this.mapIgnoreEquip);
    GameEventManager.event(GameEventType.BAG_EQUIP_RED_UPDATE);
  }

  /** Until the bag has been looked into on this day. */
  checkCanUse(itemId: number): boolean {
    const { CharData } = ManageBasis;
    const row = itemRow(itemId);
    if (
      CharData.m_isViewBagDlg ||
      Number(row?.type) !== GameDataConfig.ITEM_TYPE_USE ||
      Number(row?.funid) === GameDataConfig.ITEM_USE_FUNID_15
    )
      return false;
    return CharData.lv >= Number(row?.useLv) && !seenToday(BAG_SEEN) && held(itemId) > 0;
  }

  checkCanMerge(itemId: number): boolean {
    const row = itemRow(itemId);
    return BagData.isReadyToMerge(row, held(itemId));
  }

  haveCanUse(): boolean {
    return BagData.inst
      .getItemArrayByItemType(GameDataConfig.ITEM_TYPE_USE)
      .some((item) => this.checkCanUse(item.itemID));
  }

  haveCanMerge(): boolean {
    return BagData.inst.getItemArrayByBagType(BagData.BAG_TYPE_CONSUME).some((item) => this.checkCanMerge(item.itemID));
  }

  /** A worn piece whose place can rise. Without `force` only until the player has looked at the suit on this day. */
  isIntensityRedp(suit: number, position: number, force = false): boolean {
    if (!this.getCurSuitEquip(suit, position) || (!force && seenToday(LEVELS_SEEN + suit))) return false;
    if (!ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.EQUIP_INTENSIFY)) return false;
    const level = this.getCurSuitIntensify(suit, position);
    if (level >= numberSetting(DOT_ENDS_AT)) return false;
    const next = TemplateReader.getTemplateById(TemplateReader.EQUIPPOSITION, intensifyRowId(suit, level + 1));
    return canPay(next?.cost);
  }

  /** Without a suit: in any. */
  haveCanIntensify(suit = 0, force = false): boolean {
    return (suit ? [suit] : this.suitIds).some((id) =>
      POSITIONS.some((position) => this.isIntensityRedp(id, position, force)),
    );
  }

  // Gems

  getRedStongBySuit(suit: number): boolean {
    return gemKinds().some((kind) => this.getRedStone(suit, kind));
  }

  /** An empty slot that could be filled, or a gem that could be better. */
  getRedStone(suit: number, kind: number): boolean {
    if (!this.isGemOpen(suit)) return false;
    const gem = this.getCurSuitStone(suit, kind);
    return gem
      ? this.isCanMergeStone(gem) || this.isCanChangeStone(gem)
      : BagData.inst.getDiamondsAryByFunid(kind).length > 0;
  }

  isCanMergeStone(gem: number): boolean {
    const upgrade = gemUpgrade(gem, held, gemRow);
    return !!upgrade && ManageBasis.CharData.silver >= gemPrice(upgrade.made, gemRow);
  }

  isCanChangeStone(gem: number): boolean {
    const row = itemRow(gem);
    return (
      !!row &&
      BagData.inst.getDiamondsAryByFunid(row.funid).some((item) => Number(item.temItem?.level) > Number(row.level))
    );
  }

  /** Whether the gems at hand raise a set gem by one level; `isEnoughMoney` then tells whether the silver does. */
  isStoneAutoUpEnough(gem: number): boolean {
    const upgrade = gemUpgrade(gem, held, gemRow);
    this.mapNeed = Object.fromEntries(upgrade?.made ?? []);
    return !!upgrade;
  }

  isEnoughMoney(): boolean {
    const made = new Map(Object.entries(this.mapNeed).map(([gem, count]) => [Number(gem), count]));
    return ManageBasis.CharData.silver >= gemPrice(made, gemRow);
  }
}

function seenToday(key: string): boolean {
  const time = Number(GameLocalStorage.getItem(key) ?? 0);
  return time > 0 && TimeUtil.isSameDay(time, ManageBasis.CharData.time);
}

import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import { Proto } from '../proto/Proto';
import { BagData } from './BagData';
import type { BagItem, RewardItem } from './BagItem';
import { EquipData } from './EquipData';
import { forgeChances, setOf } from './equipRules';
import { itemRow, qualityOf } from './itemRow';

type SuitRow = RowOf<typeof TemplateReader.EQUIPSUIT>;

/**
 * Chances from this value on count as 100 percent: rounding can make the sum of several chances slightly less than 1.
 */
const SURE = 1 - 1e-9;

/** A piece of equipment that the player could forge for a place of a suit, such as the helmet. */
export interface ForgeHint {
  sid: number;
  ruleId: number;
  /** Quality of the piece that is worn there now; 0 for none. */
  curQuality: number;
}

const ruleRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.EQUIPRULE, id);
const ids = (text: unknown) => BagData.ItemTemplateDataToArray(text).map((item) => item.itemID);

/** Red dots for equipment that can be forged, and the materials that the player has chosen for each forging rule. */
export class SmithyData {
  private static _inst: SmithyData | null = null;

  /** Ids of the sets and forging rules that have a red dot. */
  m_ShowRedP_Suit: number[] = [];
  m_ShowRedP_Equip: number[] = [];
  MapMtr = new Map<number, RewardItem[]>();
  /** True if the last search found nothing to forge and the bag has not changed since. Saves the next search. */
  private nothingFound = false;

  static get inst(): SmithyData {
    return (SmithyData._inst ??= new SmithyData());
  }

  private constructor() {
    GameEventManager.on(GameEventType.BAG_GET_MATERIAL, this, this.upShowRedDot);
    GameEventManager.onMsg(Proto.API.ProtoSmithy_SmithyForgingEquipReq, this, this.upShowRedDot);
    GameEventManager.on(GameEventType.BAG_UPDATE, this, () => (this.nothingFound = false));
  }

  receiveLogin(): void {}

  clearData(): void {
    this.m_ShowRedP_Suit = [];
    this.m_ShowRedP_Equip = [];
    this.MapMtr.clear();
    this.nothingFound = false;
  }

  getMaterial(ruleId: number): RewardItem[] | undefined {
    return this.MapMtr.get(ruleId);
  }

  setMaterial(ruleId: number, materials: RewardItem[]): void {
    this.MapMtr.set(ruleId, materials);
  }

  // Red dots of equipment that can be forged

  aryRedSuit(): number[] {
    this.isShowRedDot();
    return this.m_ShowRedP_Suit;
  }

  aryRedEquip(): number[] {
    this.isShowRedDot();
    return this.m_ShowRedP_Equip;
  }

  upShowRedDot(): void {
    this.clearData();
    this.isShowRedDot();
  }

  isShowRedDot(): boolean {
    if (this.m_ShowRedP_Suit.length) return true;
    if (this.nothingFound) return false;
    for (const row of TemplateReader.getTemplateArray(TemplateReader.EQUIPSUIT))
      if (this.isHaveCanForge(row)) this.m_ShowRedP_Suit.push(row.sid);
    this.nothingFound = !this.m_ShowRedP_Suit.length;
    return !this.nothingFound;
  }

  /**
   * Whether a forging rule of the set can make a better piece than the player owns. `position` limits the search to one
   * place of a suit, such as the helmet; 0 means any place.
   */
  isHaveCanForge(suit: SuitRow, position = 0): boolean {
    if (!suit.open) return false;
    const rules = suit.rulesids.split(',').map((id) => ruleRow(Number(id)));
    let found = false;
    for (const rule of rules) {
      // A set with an unknown rule is ignored completely.
      if (!rule) return false;
      const pieces = ids(rule.equipid);
      const top = pieces.at(-1) ?? 0;
      if ((position && Number(itemRow(top)?.funid) !== position) || BagData.inst.getEquipHave(top)) continue;
      const best = Math.max(0, ...pieces.filter((id) => BagData.inst.getEquipHave(id)).map(qualityOf));
      const materials = this.checkFullNeed(BagData.ItemTemplateDataToArray(rule.rules));
      if (!materials || materials.maxForgeQuality <= best) continue;
      found = true;
      if (!this.m_ShowRedP_Equip.includes(rule.id)) this.m_ShowRedP_Equip.push(rule.id);
    }
    return found;
  }

  isCanForgeByFunid(position: number): boolean {
    return TemplateReader.getTemplateArray(TemplateReader.EQUIPSUIT).some((row) => this.isHaveCanForge(row, position));
  }

  /** Whether a suit has an empty place for which the player owns no piece, but could forge one. */
  isShowSmithyCanForge(): boolean {
    const equips = EquipData.inst;
    const suits = equips.suitIds.filter((suit) => equips.isOpenBySuitId(suit));
    for (let position = 1; position <= GameDataConfig.LORD_EQUIPPOSITION_COUNT; position++) {
      const empty = suits.filter((suit) => !equips.getCurSuitEquip(suit, position)).length;
      if (equips.getNotWearEquipNumByFunid(position) < empty && this.isCanForgeByFunid(position)) return true;
    }
    return false;
  }

  // Choosing materials and the piece to forge

  /**
   * The best available quality of each material, or null if one is missing. The ids in `materials` end with 0 in place
   * of the quality.
   */
  checkFullNeed(materials: readonly RewardItem[]): { aryResult: RewardItem[]; maxForgeQuality: number } | null {
    const aryResult: RewardItem[] = [];
    for (const material of materials) {
      let quality = GameDataConfig.MAX_EQUIP_QUALITY;
      while (quality && BagData.inst.getItemNum(Number(material.itemID) + quality) < material.itemNum) quality--;
      if (!quality) return null;
      aryResult.push({ ...material, itemID: String(Number(material.itemID) + quality) });
    }
    return { aryResult, maxForgeQuality: Math.max(0, ...aryResult.map(({ itemID }) => qualityOf(itemID))) };
  }

  getPossible(weights: string, materials: readonly RewardItem[]): Record<number, number> {
    return forgeChances(
      weights,
      materials.map(({ itemID, itemNum }) => ({ quality: qualityOf(itemID), count: itemNum })),
    );
  }

  /**
   * The piece to forge for a place of a suit, such as the helmet. If a piece is worn there, the new one must be certain
   * to be better.
   */
  static checkEquipForge(worn: BagItem | null | undefined, position: number): ForgeHint | false {
    if (worn) return SmithyData.betterThan(worn, position);
    if (!position) {
      report('posId is error !!');
      return false;
    }
    const smithy = SmithyData.inst;
    for (const rule of TemplateReader.getTemplateArray(TemplateReader.EQUIPRULE)) {
      const ruleId = rule.id;
      const sid = Math.floor(ruleId / 10);
      if (ruleId % 10 !== position || !Number(TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, sid)?.open))
        continue;
      if (smithy.checkFullNeed(BagData.ItemTemplateDataToArray(rule.rules))) return { sid, ruleId, curQuality: 0 };
    }
    return false;
  }

  private static betterThan(worn: BagItem, position: number): ForgeHint | false {
    const curQuality = qualityOf(worn.itemID);
    const sid = setOf(worn.itemID);
    const ruleId = 10 * sid + position;
    const rule = ruleRow(ruleId);
    if (
      !rule ||
      curQuality >= GameDataConfig.MAX_EQUIP_QUALITY ||
      ids(rule.equipid).some((id) => BagData.inst.getEquipCanSet(id))
    )
      return false;
    const smithy = SmithyData.inst;
    const materials = smithy.checkFullNeed(BagData.ItemTemplateDataToArray(rule.rules));
    if (!materials || materials.maxForgeQuality <= curQuality) return false;
    const chances = smithy.getPossible(rule.weight, materials.aryResult);
    const better = Object.entries(chances).reduce(
      (sum, [quality, chance]) => (Number(quality) > curQuality ? sum + chance : sum),
      0,
    );
    return better > SURE ? { sid, ruleId, curQuality } : false;
  }
}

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
/** The id of a forging rule is that of its set, followed by the place of the piece: 12 forges the helmet (2) of set 1. */
const ruleIdOf = (set: number, place: number) => 10 * set + place;
const setOfRule = (ruleId: number) => Math.floor(ruleId / 10);
const placeOfRule = (ruleId: number) => ruleId % 10;
/** Item ids in a reward text. The pieces of a forging rule are sorted by quality, the lowest first. */
const itemIdsIn = (text: unknown) => BagData.ItemTemplateDataToArray(text).map((item) => item.itemID);

/**
 * Red dots for equipment that can be forged, and the materials that the player has chosen for each forging rule. A rule
 * makes the piece of a set for one place: rule 12 makes the helmet (2) of set 1. The qualities of the materials decide
 * the chances for the quality of the piece.
 *
 * `isShowRedDot` searches for pieces that the player can forge better than those that he owns, and keeps the result.
 * The result is forgotten when he gets a material or has forged a piece. For an empty or weak place of a suit,
 * `checkEquipForge` advises what to forge.
 */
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
   * Whether the player can forge a better piece of the set than he owns. Also gives the forging rules of these pieces a
   * red dot. `position` limits the search to one place of a suit, such as the helmet; 0 means any place.
   */
  isHaveCanForge(suit: SuitRow, position = 0): boolean {
    if (!suit.open) return false;
    const rules = suit.rulesids.split(',').map((id) => ruleRow(Number(id)));
    let canForgeAny = false;
    for (const rule of rules) {
      // No piece of the set counts as forgeable if a rule is unknown.
      if (!rule) return false;
      if (!this.canForgeBetter(rule, position)) continue;
      canForgeAny = true;
      if (!this.m_ShowRedP_Equip.includes(rule.id)) this.m_ShowRedP_Equip.push(rule.id);
    }
    return canForgeAny;
  }

  /** Whether the player has materials to forge the piece of this rule in a better quality than he owns. */
  private canForgeBetter(rule: NonNullable<ReturnType<typeof ruleRow>>, position: number): boolean {
    const pieces = itemIdsIn(rule.equipid);
    // The pieces are sorted by quality.
    const bestPiece = pieces.at(-1) ?? 0;
    const isForOtherPlace = position !== EquipData.EQUIP_POS_ALL && Number(itemRow(bestPiece)?.funid) !== position;
    if (isForOtherPlace || BagData.inst.getEquipHave(bestPiece)) return false;
    const ownedPieces = pieces.filter((id) => BagData.inst.getEquipHave(id));
    const ownedQuality = Math.max(0, ...ownedPieces.map(qualityOf));
    const materials = this.checkFullNeed(BagData.ItemTemplateDataToArray(rule.rules));
    return !!materials && materials.maxForgeQuality > ownedQuality;
  }

  isCanForgeByFunid(position: number): boolean {
    return TemplateReader.getTemplateArray(TemplateReader.EQUIPSUIT).some((row) => this.isHaveCanForge(row, position));
  }

  /** Whether the suits have an empty place for which the player owns no piece, but could forge one. */
  isShowSmithyCanForge(): boolean {
    const { inst } = EquipData;
    const suits = inst.suitIds.filter((suit) => inst.isOpenBySuitId(suit));
    for (let position = 1; position <= GameDataConfig.LORD_EQUIPPOSITION_COUNT; position++) {
      const emptyPlaces = suits.filter((suit) => !inst.getCurSuitEquip(suit, position)).length;
      const hasTooFewPieces = inst.getNotWearEquipNumByFunid(position) < emptyPlaces;
      if (hasTooFewPieces && this.isCanForgeByFunid(position)) return true;
    }
    return false;
  }

  // Choosing materials and the piece to forge

  /**
   * Chooses the best quality of each material of which the player has enough; null if he lacks a material. The last
   * digit of a material's id is its quality. In `materials` it is 0.
   */
  checkFullNeed(materials: readonly RewardItem[]): { aryResult: RewardItem[]; maxForgeQuality: number } | null {
    const aryResult: RewardItem[] = [];
    for (const material of materials) {
      const { itemID, itemNum: needed } = material;
      let quality = GameDataConfig.MAX_EQUIP_QUALITY;
      while (quality && BagData.inst.getItemNum(Number(itemID) + quality) < needed) quality--;
      if (!quality) return null;
      aryResult.push({ ...material, itemID: String(Number(itemID) + quality) });
    }
    return { aryResult, maxForgeQuality: Math.max(0, ...aryResult.map(({ itemID }) => qualityOf(itemID))) };
  }

  /** Chance of each quality for a piece that is forged from these materials. */
  getPossible(weights: string, materials: readonly RewardItem[]): Record<number, number> {
    return forgeChances(
      weights,
      materials.map(({ itemID, itemNum }) => ({ quality: qualityOf(itemID), count: itemNum })),
    );
  }

  /**
   * The piece that the player is advised to forge for a place of a suit, such as the helmet. If a piece is worn there,
   * the new one must be certain to be better.
   */
  static checkEquipForge(worn: BagItem | null | undefined, position: number): ForgeHint | false {
    if (worn) return SmithyData.hintForReplacement(worn, position);
    if (position) return SmithyData.firstForgeable(position);
    report('posId is error !!');
    return false;
  }

  /** The first piece for an empty place that the player has the materials for. */
  private static firstForgeable(position: number): ForgeHint | false {
    const isSetOpen = (set: number) => !!Number(TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.open);
    const rule = TemplateReader.getTemplateArray(TemplateReader.EQUIPRULE).find(
      ({ id, rules: materials }) =>
        placeOfRule(id) === position &&
        isSetOpen(setOfRule(id)) &&
        SmithyData.inst.checkFullNeed(BagData.ItemTemplateDataToArray(materials)),
    );
    return rule ? { sid: setOfRule(rule.id), ruleId: rule.id, curQuality: 0 } : false;
  }

  /**
   * Advises to forge a better piece of the same set for the place of the worn one. False if the new piece might not be
   * better, or if the player has another piece of this set in his bag that he can put on there.
   */
  private static hintForReplacement(worn: BagItem, position: number): ForgeHint | false {
    const wornQuality = qualityOf(worn.itemID);
    const set = setOf(worn.itemID);
    const ruleId = ruleIdOf(set, position);
    const rule = ruleRow(ruleId);
    if (!rule || wornQuality >= GameDataConfig.MAX_EQUIP_QUALITY) return false;
    const hasPieceInBag = itemIdsIn(rule.equipid).some((id) => BagData.inst.getEquipCanSet(id));
    if (hasPieceInBag) return false;
    const isSurelyBetter = SmithyData.chanceOfBetterPiece(rule, wornQuality) > SURE;
    return isSurelyBetter ? { sid: set, ruleId, curQuality: wornQuality } : false;
  }

  /** Chance that a piece forged from the player's best materials exceeds a quality. 0 if he lacks a material. */
  private static chanceOfBetterPiece(
    { rules: materialTexts, weight }: RowOf<typeof TemplateReader.EQUIPRULE>,
    quality: number,
  ): number {
    const materials = SmithyData.inst.checkFullNeed(BagData.ItemTemplateDataToArray(materialTexts));
    if (!materials || materials.maxForgeQuality <= quality) return 0;
    const chanceByQuality = SmithyData.inst.getPossible(weight, materials.aryResult);
    return Object.entries(chanceByQuality)
      .filter(([forgedQuality]) => Number(forgedQuality) > quality)
      .reduce((sum, [, chance]) => sum + chance, 0);
  }
}

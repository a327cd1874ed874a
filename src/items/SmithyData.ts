import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Proto } from '../proto/Proto';
import { BagData } from './BagData';
import type { RewardItem } from './BagItem';
import { EquipData } from './EquipData';
import { forgeChances } from './equipRules';
import { itemRow, qualityOf } from './itemRow';

/** A set of pieces. (A suit is what the player wears: it can mix pieces of several sets.) */
type SetRow = RowOf<typeof TemplateReader.EQUIPSUIT>;

export const ruleRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.EQUIPRULE, id);
/** Item ids in a reward text. The pieces of a forging rule are sorted by quality, the lowest first. */
export const itemIdsIn = (text: unknown) => BagData.ItemTemplateDataToArray(text).map((item) => item.itemID);

/**
 * Red dots for equipment that can be forged, and the materials that the player has chosen for each forging rule. A rule
 * makes the piece of a set for one place of a suit: rule 12 makes the helmet (2) of set 1. The qualities of the
 * materials decide the chances for the quality of the piece.
 *
 * The red dots mark sets and rules by which the player can forge a better piece than he owns. `isShowRedDot` searches
 * for them once and keeps the result. When he gets a material or has forged a piece, `upShowRedDot` searches again.
 */
export class SmithyData {
  private static _inst: SmithyData | null = null;

  /** Ids of the sets and forging rules that have a red dot. */
  m_ShowRedP_Suit: number[] = [];
  m_ShowRedP_Equip: number[] = [];
  /** The chosen materials, by the id of the forging rule. */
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

  /** Called after the login. There is nothing to load: `isShowRedDot` searches when a red dot is drawn. */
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

  /** Searches again, because the player has other materials now. Those that he has chosen are forgotten, too. */
  upShowRedDot(): void {
    this.clearData();
    this.isShowRedDot();
  }

  /** Whether anything can be forged. Searches only if there is no result yet, and fills both lists of red dots. */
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
  isHaveCanForge(set: SetRow, position = 0): boolean {
    if (!set.open) return false;
    const rules = set.rulesids.split(',').map((id) => ruleRow(Number(id)));
    // All rules are examined, because each one has a red dot of its own.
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

  /** Whether the player can forge a better piece for this place, of any set. */
  isCanForgeByFunid(position: number): boolean {
    return TemplateReader.getTemplateArray(TemplateReader.EQUIPSUIT).some((row) => this.isHaveCanForge(row, position));
  }

  /** Whether a hint should lead to the smithy: a suit has an empty place for which the player could forge a piece. */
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
}

import { BagData } from './BagData';
import type { BagItem } from './BagItem';
import { GameDataConfig } from '../core/GameDataConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { SmithyData, itemIdsIn, ruleRow } from './SmithyData';
import { qualityOf } from './itemRow';
import { report } from '../engine/report';
import { setOf } from './setBonuses';

// Advises the player what to forge for an empty or weak place of a suit, such as the helmet.

/** A piece of equipment that the player could forge for a place of a suit, such as the helmet. */
export interface ForgeHint {
  sid: number;
  ruleId: number;
  /** Quality of the piece that is worn there now; 0 for none. */
  curQuality: number;
}

/**
 * Chances from this value on count as 100 percent: rounding can make the sum of several chances slightly less than 1.
 */
const SURE = 1 - 1e-9;

/** The id of a forging rule is that of its set, followed by the place of the piece: 12 forges the helmet (2) of set 1. */
const ruleIdOf = (set: number, place: number) => 10 * set + place;
const setOfRule = (ruleId: number) => Math.floor(ruleId / 10);
const placeOfRule = (ruleId: number) => ruleId % 10;

/**
 * The piece that the player is advised to forge for a place of a suit, such as the helmet. If a piece is worn there,
 * the new one must be certain to be better.
 */
export function checkEquipForge(worn: BagItem | null | undefined, position: number): ForgeHint | false {
  if (worn) return hintForReplacement(worn, position);
  if (position) return firstForgeable(position);
  report('posId is error !!');
  return false;
}

/** The first piece for an empty place that the player has the materials for. */
function firstForgeable(position: number): ForgeHint | false {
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
function hintForReplacement(worn: BagItem, position: number): ForgeHint | false {
  const wornQuality = qualityOf(worn.itemID);
  const set = setOf(worn.itemID);
  const ruleId = ruleIdOf(set, position);
  const rule = ruleRow(ruleId);
  if (!rule || wornQuality >= GameDataConfig.MAX_EQUIP_QUALITY) return false;
  const hasPieceInBag = itemIdsIn(rule.equipid).some((id) => BagData.inst.getEquipCanSet(id));
  if (hasPieceInBag) return false;
  const isSurelyBetter = chanceOfBetterPiece(rule, wornQuality) > SURE;
  return isSurelyBetter ? { sid: set, ruleId, curQuality: wornQuality } : false;
}

/** Chance that a piece forged from the player's best materials exceeds a quality. 0 if he lacks a material. */
function chanceOfBetterPiece(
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

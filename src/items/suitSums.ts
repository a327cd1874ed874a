import { ceilSafe } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import type { Messages } from '../generated/proto/messages';
import { intensifyRowId, missingSetBonuses, setBonuses, type SetBonus } from './equipRules';
import { parseEquipProp, parseProp, parseSuitProp, StringParAttributes, type ParsedAttribute } from './equipTexts';
import {
  getCurSuitEquip,
  getCurSuitIntensify,
  getCurSuitResonance,
  getResonanceProp,
  isOpenBySuitId,
  POSITIONS,
  suitIds,
  wornPieces,
} from './lordSuits';

// What the player's equipment gives, in texts such as "atk_50_0_0": the attributes of the worn pieces, the bonuses for
// several pieces of a set, and the attributes from the levels of the places and from resonance. After each change of
// the equipment, `EquipData.init` calls `updatePropsBySuitId` for each suit, and then adds up the suits in
// `suitTotals.all`. The other functions read these sums.

export type Sums = Record<string, ParsedAttribute>;
type WireSuit = Messages['ProtoSmithy.QuickEquip'];

/** An attribute added up over several sources. */
export interface SummedAttribute extends Omit<ParsedAttribute, 'prop'> {
  name: string;
  value: number;
  id: number | string;
}

export interface SuitBonus {
  suitTab: number;
  tempSuitId: number;
  quality: number;
  num: number;
}

interface SuitSums {
  objProp: Sums;
  /** The same sums as in `objProp`, as a sorted list. */
  arrProp: SummedAttribute[];
  /** Bonuses for wearing several pieces of a set. */
  suitProps: SuitBonus[];
}

/** Attributes and bonuses of the worn equipment, for each suit and for all suits together. */
export const suitTotals: { bySuit: Map<number, SuitSums>; all: SuitSums } = {
  bySuit: new Map(),
  all: { objProp: {}, arrProp: [], suitProps: [] },
};

/** The best bonus over all suits, by set and by the number of pieces that it needs. */
export const bestBonuses = new Map<number, Map<number, SuitBonus>>();

/** Adds up the attributes of the pieces that are worn in a suit, and finds its set bonuses. */
export function updatePropsBySuitId(suit: number): void {
  if (!isOpenBySuitId(suit)) return;
  const suitProps = getSuitPropsBySuitId(suit);
  const objProp: Sums = {};
  for (const piece of wornPieces(suit)) {
    addTexts([...parseEquipProp(piece).prop, ...piece.randProp.map((random) => random.prop)], objProp);
  }
  suitTotals.bySuit.set(suit, { objProp, arrProp: sortedList(objProp), suitProps });
}

/**
 * Bonuses for wearing several pieces of a set in this suit. Also compares them with those of other suits: if several
 * suits have the same bonus, only the best one works.
 */
export function getSuitPropsBySuitId(suit: number): SuitBonus[] {
  const bonuses = setBonuses(piecesWithQuality(suit)).map((bonus) => toSuitBonus(suit, bonus));
  bonuses.forEach(updateAllActSuitProp);
  return bonuses;
}

/** Bonuses that a suit would give with more pieces of the sets that are worn in it. */
export function getMissingPropforSuit(suit: number): SuitBonus[] {
  return missingSetBonuses(piecesWithQuality(suit)).map((bonus) => toSuitBonus(suit, bonus));
}

const piecesWithQuality = (suit: number) =>
  wornPieces(suit).map(({ itemID, temItem }) => ({ itemId: itemID, quality: Number(temItem?.quality) }));

const toSuitBonus = (suit: number, { set, quality, num }: SetBonus): SuitBonus => ({
  suitTab: suit,
  tempSuitId: set,
  quality,
  num,
});

/** Remembers a set bonus if no suit has a better one of the same set and number of pieces. */
export function updateAllActSuitProp(bonus: SuitBonus): void {
  let counts = bestBonuses.get(bonus.tempSuitId);
  if (!counts) bestBonuses.set(bonus.tempSuitId, (counts = new Map()));
  const best = counts.get(bonus.num);
  if (!best || bonus.quality > best.quality) counts.set(bonus.num, bonus);
}

/** Whether a set bonus works in this suit. If several suits have the bonus, only the best one works. */
export function getCurSuitPropIsAct(suit: number, set: number, _quality: number, pieces: number): boolean {
  return suit === 0 || bestBonuses.get(set)?.get(pieces)?.suitTab === suit;
}

/**
 * Sum of the attributes from the levels of a suit's places, such as the helmet; `suit` 0 means all own suits. For
 * another player, `suit` is the number of his suit `other`.
 */
export function getIntensifyPropforSuit(suit = 1, other: WireSuit | null = null): SummedAttribute[] {
  const sums: Sums = {};
  for (const suitId of suit ? [suit] : suitIds()) {
    for (const place of POSITIONS) {
      // The level of a place gives nothing while the place is empty.
      const isEmpty = other ? !other.equips[place] : !getCurSuitEquip(suitId, place);
      if (isEmpty) continue;
      const level = other ? (other.partInfo[place] ?? 0) : getCurSuitIntensify(suitId, place);
      addTexts(attributesOfLevel(suitId, place, level), sums);
    }
  }
  return sortedList(sums);
}

/** Texts of the attributes that a place of a suit gives at a level. */
function attributesOfLevel(suit: number, place: number, level: number): string[] {
  const rowId = intensifyRowId(suit, level);
  const row = TemplateReader.getTemplateById<string>(TemplateReader.EQUIPPOSITION, rowId);
  if (!row) report(`no intensify level ${rowId}`);
  return parseProp(String(row?.[`prop${place}`] ?? ''));
}

/** Sum of the attributes from resonance, a bonus for the levels of all places. Only a complete suit has resonance. */
export function getResonancePropforSuit(suit = 1, other: WireSuit | null = null): SummedAttribute[] {
  const sums: Sums = {};
  for (const id of suit ? [suit] : suitIds()) {
    const wornCount = other ? Object.keys(other.equips).length : wornPieces(id).length;
    if (wornCount < POSITIONS.length) continue;
    addTexts(getResonanceProp(id, other ? other.resonaceLevel : getCurSuitResonance(id)) ?? [], sums);
  }
  return sortedList(sums);
}

export function getPropforProp(suit: number): SummedAttribute[] {
  return (suit ? suitTotals.bySuit.get(suit)?.arrProp : suitTotals.all.arrProp) ?? [];
}

export function getPropforSuit(suit: number): SuitBonus[] {
  return (suit ? suitTotals.bySuit.get(suit)?.suitProps : suitTotals.all.suitProps) ?? [];
}

/** The sum of an attribute that applies to all units, over all suits. */
export function getEquipProp(key: string): ParsedAttribute | undefined {
  return suitTotals.all.objProp[`${key}_`];
}

/** Adds an attribute to the sums, which are kept by attribute and type of units. */
export function updateProp(attribute: ParsedAttribute, sums: Sums): void {
  const key = `${attribute.prop}_${attribute.type}`;
  const existing = sums[key];
  if (!existing) sums[key] = { ...attribute };
  else {
    existing.Per += attribute.Per;
    existing.base += attribute.base;
  }
}

/** Sums of the attributes from the worn pieces of all suits. */
export function sumOfWornPieces(): Sums {
  const sums: Sums = {};
  for (const { objProp } of suitTotals.bySuit.values())
    for (const attribute of Object.values(objProp)) updateProp(attribute, sums);
  return sums;
}

/** Sum of the attributes that these set bonuses give. */
export function sumOfBonuses(bonuses: readonly SuitBonus[]): SummedAttribute[] {
  const sums: Sums = {};
  for (const { tempSuitId, quality, num } of bonuses) {
    const texts = parseSuitProp(tempSuitId)[quality]?.[num];
    if (texts) addTexts(texts, sums);
    else report(`set ${tempSuitId} has no bonus for ${num} pieces of quality ${quality}`);
  }
  return sortedList(sums);
}

function addTexts(texts: readonly string[], sums: Sums): void {
  for (const text of texts) updateProp(StringParAttributes(text), sums);
}

export function clearSums(): void {
  suitTotals.bySuit.clear();
  suitTotals.all = { objProp: {}, arrProp: [], suitProps: [] };
  bestBonuses.clear();
}

/** The summed attributes as a list, sorted by their id in the attribute table. */
export function sortedList(sums: Sums): SummedAttribute[] {
  return Object.values(sums)
    .map(({ prop, Per, base, type }) => ({
      name: prop,
      base,
      Per,
      type,
      // `Per` is a fraction: a value of 200 with 0.05 is 210.
      value: ceilSafe(base * (1 + Per)),
      id: TemplateReader.getPropertyOfId(prop),
    }))
    .sort((a, b) => Number(a.id) - Number(b.id));
}

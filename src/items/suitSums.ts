import { report } from '../engine/report';
import { parseEquipProp, parseSuitProp, type ParsedAttribute } from './equipTexts';
import { isOpenBySuitId, suitIds, wornPieces } from './lordSuits';
import { type SummedAttribute, type Sums, addTexts, sortedList, updateProp } from './attributeTotals';
import { type SetBonus, missingSetBonuses, setBonuses } from './setBonuses';

// What the player's equipment gives, in texts such as "atk_50_0_0": the attributes of the worn pieces, the bonuses for
// several pieces of a set, and the attributes from the levels of the places and from resonance. After each change of
// the equipment, `addUpSuits` computes all sums. The other functions read them.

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

/** Adds up each suit, and then all suits. Returns the sum of the set bonuses that work. */
export function addUpSuits(): SummedAttribute[] {
  // If several suits have the same set bonus, only the best one works. `updatePropsBySuitId` adds up a suit, and also
  // stores its set bonuses in `bestBonuses` if they are better than those of the suits before.
  bestBonuses.clear();
  suitIds().forEach((suit) => updatePropsBySuitId(suit));
  const workingBonuses = [...bestBonuses.values()].flatMap((bonusByCount) => [...bonusByCount.values()]);
  const pieceAttributes = sumOfWornPieces();
  suitTotals.all = {
    objProp: pieceAttributes,
    arrProp: sortedList(pieceAttributes),
    suitProps: workingBonuses,
  };
  return sumOfBonuses(workingBonuses);
}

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

/** Sums of the attributes from the worn pieces of all suits. */
function sumOfWornPieces(): Sums {
  const sums: Sums = {};
  for (const { objProp } of suitTotals.bySuit.values())
    for (const attribute of Object.values(objProp)) updateProp(attribute, sums);
  return sums;
}

/** Sum of the attributes that these set bonuses give. */
function sumOfBonuses(bonuses: readonly SuitBonus[]): SummedAttribute[] {
  const sums: Sums = {};
  for (const { tempSuitId, quality, num } of bonuses) {
    const texts = parseSuitProp(tempSuitId)[quality]?.[num];
    if (texts) addTexts(texts, sums);
    else report(`set ${tempSuitId} has no bonus for ${num} pieces of quality ${quality}`);
  }
  return sortedList(sums);
}

export function clearSums(): void {
  suitTotals.bySuit.clear();
  suitTotals.all = { objProp: {}, arrProp: [], suitProps: [] };
  bestBonuses.clear();
}

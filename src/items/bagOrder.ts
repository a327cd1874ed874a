import { type BagItem, numberOf, typeOf } from './BagItem';
import { GameDataConfig } from '../core/GameDataConfig';
import type { RowOf } from '../core/TemplateReader';
import { gemKinds } from './gems';

// Sorts the player's items as windows list them.

/** Order of the item types in the tab of consumables. Other types come last. */
const CONSUME_RANK: Record<number, number> = { 3: 1, 10: 2, 9: 3, 8: 4, 2: 5, 11: 6, 4: 7 };
const LAST_RANK = 99;
/** Value of `funid` for fragments that give a troop type, such as "Standard of the Long Spears". */
const TROOP_STANDARD = 1;

/**
 * The general order of the bag. Worn pieces of equipment come first. Other items are sorted by quality, the best first.
 */

export function sortBag(a: BagItem, b: BagItem): number {
  if (typeOf(a) === GameDataConfig.ITEM_TYPE_EQUIP && typeOf(b) === GameDataConfig.ITEM_TYPE_EQUIP)
    return b.isWear - a.isWear || a.uid - b.uid;
  return numberOf(b, 'quality') - numberOf(a, 'quality') || b.itemID - a.itemID;
}

/** Sorts the tab of consumables: first fragments that can be merged now, then by type, kind (`funid`) and id. */
export function sortBagTypeConsume(a: BagItem, b: BagItem): number {
  const canBeMerged = (item: BagItem) => Number(isReadyToMerge(item.temItem, item.itemNum));
  const rankOfType = (item: BagItem) => CONSUME_RANK[typeOf(item)] ?? LAST_RANK;
  return (
    canBeMerged(b) - canBeMerged(a) ||
    rankOfType(a) - rankOfType(b) ||
    numberOf(b, 'funid') - numberOf(a, 'funid') ||
    b.itemID - a.itemID
  );
}

/**
 * The fragments of a list: those of heroes, of mounts, and of troop types, whose standards come before other
 * fragments. In each of these groups, the best quality comes first, then the largest count.
 */
export function sortBagTypeFragment(list: BagItem[]): BagItem[] {
  const isOfTroop = (item: BagItem) => typeOf(item) === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT;
  const isTroopStandard = (item: BagItem) => isOfTroop(item) && numberOf(item, 'funid') === TROOP_STANDARD;
  const groups: ((item: BagItem) => boolean)[] = [
    (item) => typeOf(item) === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT,
    (item) => typeOf(item) === GameDataConfig.ITEM_TYPE_MOUNTS_FRAGMENT,
    isTroopStandard,
    (item) => isOfTroop(item) && !isTroopStandard(item),
  ];
  const byQualityAndCount = (a: BagItem, b: BagItem) =>
    numberOf(b, 'quality') - numberOf(a, 'quality') || b.itemNum - a.itemNum;
  // Fragments that are equal in both keep the general order of the bag.
  const sorted = [...list].sort(sortBag);
  return groups.flatMap((isOfGroup) => sorted.filter(isOfGroup).sort(byQualityAndCount));
}

/** Sorts gems by their level, the highest first, then by their kind. */
export function sortedGems(gems: readonly BagItem[]): BagItem[] {
  /** Position of each gem kind in the sort order, by kind. */
  const StoneMapWeight = Object.fromEntries(gemKinds().map((kind, position) => [kind, position]));
  const weight = (gem: BagItem) => StoneMapWeight[numberOf(gem, 'funid')] ?? -1;
  const sortGemByFunId = (a: BagItem, b: BagItem) =>
    numberOf(b, 'level') - numberOf(a, 'level') || weight(a) - weight(b);
  return [...gems].sort(sortGemByFunId);
}

/** Whether `count` fragments are enough to merge them into at least one complete item. */
export function isReadyToMerge(row: RowOf<'Item'> | undefined, count: number): boolean {
  return Number(row?.funid) === GameDataConfig.ITEM_USE_FUNID_108 && count >= Number(String(row?.data).split(',')[0]);
}

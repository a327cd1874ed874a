import { CharData } from '../player/CharData';
import { BagData, held } from './BagData';
import { gemPrice, gemUpgrade } from './equipRules';
import { gemKinds, gemRow } from './gems';
import { itemRow } from './itemRow';
import { getCurSuitStone, isGemOpen } from './lordSuits';

/** How many of each gem the upgrade that was examined last has to make. */
export const examined: { gems: Record<number, number> } = { gems: {} };

export function getRedStongBySuit(suit: number): boolean {
  return gemKinds().some((kind) => getRedStone(suit, kind));
}

/** An empty slot that could be filled, or a gem that could be better. */
export function getRedStone(suit: number, kind: number): boolean {
  if (!isGemOpen(suit)) return false;
  const gem = getCurSuitStone(suit, kind);
  return gem ? isCanMergeStone(gem) || isCanChangeStone(gem) : BagData.inst.getDiamondsAryByFunid(kind).length > 0;
}

export function isCanMergeStone(gem: number): boolean {
  const upgrade = gemUpgrade(gem, held, gemRow);
  return !!upgrade && CharData.silver >= gemPrice(upgrade.made, gemRow);
}

export function isCanChangeStone(gem: number): boolean {
  const row = itemRow(gem);
  return !!row && BagData.inst.getDiamondsAryByFunid(row.funid).some((item) => Number(item.temItem?.level) > row.level);
}

/** Whether the gems at hand raise a set gem by one level; `isEnoughMoney` then tells whether the silver does. */
export function isStoneAutoUpEnough(gem: number): boolean {
  const upgrade = gemUpgrade(gem, held, gemRow);
  examined.gems = Object.fromEntries(upgrade?.made ?? []);
  return !!upgrade;
}

export const isEnoughMoney = (): boolean => CharData.silver >= examinedPrice();

export function examinedPrice(): number {
  const made = new Map(Object.entries(examined.gems).map(([gem, count]) => [Number(gem), count]));
  return gemPrice(made, gemRow);
}

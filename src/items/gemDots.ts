import { CharData } from '../player/CharData';
import { BagData, ownedCount } from './BagData';
import { gemPrice, gemUpgrade } from './gemRules';
import { gemKinds, gemRow } from './gems';
import { itemRow } from './itemRow';
import { getCurSuitStone, isGemOpen } from './lordSuits';

/** Gems that must be made for the upgrade that `isStoneAutoUpEnough` has checked last: their number by gem id. */
export const examined: { gems: Record<number, number> } = { gems: {} };

export function anyGemHasDot(suit: number): boolean {
  return gemKinds().some((kind) => gemHasDot(suit, kind));
}

/** Whether a gem socket has a red dot: it is empty and can be filled, or its gem can be improved. */
export function gemHasDot(suit: number, kind: number): boolean {
  if (!isGemOpen(suit)) return false;
  const gem = getCurSuitStone(suit, kind);
  return gem ? isCanMergeStone(gem) || isCanChangeStone(gem) : BagData.inst.getDiamondsAryByFunid(kind).length > 0;
}

export function isCanMergeStone(gem: number): boolean {
  const upgrade = gemUpgrade(gem, ownedCount, gemRow);
  return !!upgrade && CharData.silver >= gemPrice(upgrade.made, gemRow);
}

export function isCanChangeStone(gem: number): boolean {
  const row = itemRow(gem);
  return !!row && BagData.inst.getDiamondsAryByFunid(row.funid).some((item) => Number(item.temItem?.level) > row.level);
}

/**
 * Whether the player's gems are enough to upgrade a gem in its socket by one level. `isEnoughMoney` then checks the
 * silver for the same upgrade.
 */
export function isStoneAutoUpEnough(gem: number): boolean {
  const upgrade = gemUpgrade(gem, ownedCount, gemRow);
  examined.gems = Object.fromEntries(upgrade?.made ?? []);
  return !!upgrade;
}

export const isEnoughMoney = (): boolean => CharData.silver >= examinedPrice();

export function examinedPrice(): number {
  const made = new Map(Object.entries(examined.gems).map(([gem, count]) => [Number(gem), count]));
  return gemPrice(made, gemRow);
}

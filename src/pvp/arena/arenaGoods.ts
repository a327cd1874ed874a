import { GameDataConfig } from '../../core/GameDataConfig';
import type { ShopItemData } from '../../shop/ShopItemData';
import { ShopLogic } from '../../shop/ShopLogic';
import { ArenaData } from './ArenaData';
import { isWareReached } from './arenaRules';

// Goods of the two arena shops

export enum ArenaShopKind {
  COINS = 1,
  RANKS = 2,
}

/** Which of the two arena shops the window `ArenaShop` shows: `tab` of its record, and page of its `c_change`. */
export enum ArenaShopTab {
  COINS,
  RANKS,
}

/** Value of `mode` for `getPMShop`. */
const AVAILABLE_ONLY = 1;

export function getAllShop(shop: ArenaShopKind): ShopItemData[] {
  const type = shop === ArenaShopKind.COINS ? GameDataConfig.SHOP_TYPE_AREAN : GameDataConfig.SHOP_TYPE_ARENA_RANK;
  return ShopLogic.getShopData(type)?.aryItem ?? [];
}

/** Goods of the rank shop that belong to an arena stage (league). */
export function getStageShop(rows: readonly ShopItemData[], stage: number): ShopItemData[] {
  return rows.filter(({ temShop }) => temShop.tab === stage);
}

/** Number of the arena stage (league) whose tab is selected when the rank shop opens. */
export function getWitchShop(): number {
  return ArenaData.stage;
}

/** Whether the player's stage and best place allow him to buy a good of the rank shop. */
export function isReached({ temShop }: ShopItemData): boolean {
  return isWareReached(temShop, ArenaData.stage, ArenaData.BestRank);
}

/**
 * Sorts the goods of the rank shop: first those that the player can buy, then those for better places, then those
 * that he has bought. Mode 1 returns only the first group.
 */
export function getPMShop(wares: readonly ShopItemData[], mode = 0): ShopItemData[] {
  const locked = wares.filter((ware) => !isReached(ware));
  const unlocked = wares.filter((ware) => isReached(ware));
  const available = unlocked.filter(({ historyTimes: purchases }) => purchases <= 0);
  if (mode === AVAILABLE_ONLY) return available;
  const bought = unlocked.filter(({ historyTimes: purchases }) => purchases > 0);
  return [available, locked, bought].flatMap((group) => group.sort((a, b) => a.shopId - b.shopId));
}

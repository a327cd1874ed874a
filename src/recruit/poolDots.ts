import { BuyType } from './BuyType';
import { POOL_KINDS } from './poolRules';
import { isOpen, isWithinCap } from './openPools';
import { PubTab } from './PubTab';
import { isFree } from './freeDraws';
import { hasEnoughItems } from './drawCosts';

/**
 * Whether the button for a draw has a red dot, because the draw is free or the player has enough items. Without `tab`:
 * whether a button of any pool has one.
 */
export function isShowRedDot(tab?: PubTab, buyType: number = BuyType.ONE): boolean {
  if (tab === undefined) return (Object.keys(POOL_KINDS).map(Number) as PubTab[]).some(isPoolRed);
  const canPay = isFree(tab, buyType) || hasEnoughItems(tab, buyType);
  return isOpen(tab) && canPay && (tab !== PubTab.CROSS_SERVER || isWithinCap(buyType));
}

/** Whether one of the two buttons of a pool has a red dot. */
export function isPoolRed(tab: PubTab): boolean {
  return isShowRedDot(tab, BuyType.ONE) || isShowRedDot(tab, BuyType.TEN);
}

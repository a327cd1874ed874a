import { CARDS, LIFE, MONTH, WEEK } from '../../src/shop/recharge/cardRules';
import type { Player } from '../core/Player';
import { boughtProducts } from './payments';
import { table } from '../core/tables';
import { translate } from '../core/translation';

export const CARD_NAMES: Record<number, string> = {
  [WEEK]: translate('Week card'),
  [MONTH]: translate('Month card'),
  [LIFE]: translate('Life card'),
};

/**
 * When the player's week, month or life card (a purchase that brings daily rewards) ends, in server seconds; 0 if he
 * has none.
 */
export function cardEnd(player: Player, kind: number): number {
  const card = [...table('RECHARGE').values()].find(({ type, fun }) => type === CARDS && fun === kind);
  const purchases = card && boughtProducts(player)[card.id];
  if (kind === LIFE) return purchases?.count ? Infinity : 0;
  return purchases?.expire ?? 0;
}

export const holdsCard = (player: Player, now: number, kind: number): boolean => now < cardEnd(player, kind);

/**
 * The glory privilege: a free trial that ends at `until`, or a card for a month that ends at `bought`. `taken` is the
 * day of the last daily gift.
 */
export const privilegeOf = (player: Player) => player.slice('privilege', () => ({ until: 0, bought: 0, taken: 0 }));

/** Kinds of cards by task type. These daily tasks can only be claimed with the card. */
export const CARD_OF_TASK: Record<number, number> = { 13: MONTH, 14: WEEK, 24: LIFE };

import { PubTab } from './PubTab';
import { emptySlot, wishText } from './savedWishes';
import { getWishKaku } from './wishCandidates';
import { getWishHero, getWishHeroStates, sendWishReq } from './wishes';
import type { Draft } from './wishRules';

// The wishes of a pool while the player edits them, and how they are saved.

/** `m_selectSSIdx` until the player has changed a wish. */
export const FIRST_SS_SLOT = 1;

/** A draft with the saved wishes. */
export const newDraft = (tab: PubTab): Draft => ({
  m_aryWishHero: getWishHero(tab),
  states: getWishHeroStates(tab),
  m_selectSSIdx: FIRST_SS_SLOT,
});

/** First open slot without a wish; -1 for none. */
export const firstEmptySlot = (tab: PubTab, { m_aryWishHero: wishes }: Draft): number =>
  emptySlot(wishes, wishes.length, tab, getWishKaku(tab));

/** Whether the wishes differ from those on the server. */
export function isChanged(tab: PubTab, { m_aryWishHero: wishes }: Draft): boolean {
  const savedWishes = getWishHero(tab);
  return wishes.some((id, slot) => id !== savedWishes[slot]);
}

export function sendWishes(tab: PubTab, { m_aryWishHero, states }: Draft): void {
  const wishes = m_aryWishHero.map((id, slot) => ({ id, state: states[slot] }));
  sendWishReq(tab, wishText(wishes));
}

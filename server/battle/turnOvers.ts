import { allCardsPrice, cardPrice, CARDS, freeTurns } from '../../src/pve/turnOver/turnOverRules';
import { ArrayUtil } from '../../src/core/ArrayUtil';
import { Setting } from '../../src/core/settings';
import { GOLD } from '../player/attributes';
import type { Context } from '../core/Context';
import { on, onPlayerOnline } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, ITEM, pay } from '../player/rewards';
import { setting } from '../core/tables';
import { hasGlory } from '../shop/privilege';

// Reward cards after a victory: the player turns over some of them free of charge, and can pay for the others.

/** Reward cards that the player may turn over. `cards` holds their rewards, `taken` the number already turned. */
interface TurnOver {
  type: number;
  cards: string[];
  taken: number;
}

const turnOverOf = ({ player }: Context) =>
  player.slice<TurnOver>('turnOver', () => ({ type: 0, cards: [], taken: 0 }));

/** Turns over the next cards and gives their rewards. `offerCards` has shuffled them. */
function takeCards(context: Context, count: number): string[] {
  const turnOver = turnOverOf(context);
  const cards = turnOver.cards.splice(0, count);
  turnOver.taken += cards.length;
  for (const card of cards) give(context, card);
  return cards;
}

const freeLeft = (context: Context) => Math.max(0, freeTurns(hasGlory(context)) - turnOverOf(context).taken);

/** Gives the rewards of free turns that the player has not used, and removes the other cards. */
function closeCards(context: Context): void {
  takeCards(context, freeLeft(context));
  turnOverOf(context).cards = [];
}

/** Offers five reward cards to the player. */
export function offerCards(context: Context, type: number, rewards: string[]): void {
  closeCards(context);
  const cards = rewards.slice(0, CARDS);
  Object.assign(turnOverOf(context), { type, taken: 0, cards: ArrayUtil.shuffle([...cards]) });
  context.push('ProtoCampaign_CampaignTurnoverReq', { type, dropStr: cards.join(',') });
}

/**
 * Turns over reward cards after a sweep (a victory without a battle): the free ones, or with `isAll` all of them for
 * their price.
 */
export function drawCards(context: Context, rewards: string[], isAll: boolean): string {
  const privileged = hasGlory(context);
  const price = isAll ? allCardsPrice(setting(Setting.CARD_PRICES), privileged) : 0;
  if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
  const drawn = ArrayUtil.shuffle(rewards.slice(0, CARDS)).slice(0, isAll ? CARDS : freeTurns(privileged));
  give(context, drawn.join());
  return drawn.join();
}

onPlayerOnline((context, isRestored) => {
  // After a restored connection the cards stay: many players leave the game for a moment to pay for a card.
  if (!isRestored) closeCards(context);
});

on('ProtoCampaign_CampaignAcqOneTurnoverReq', ({ type }, context) => {
  const turnOver = turnOverOf(context);
  need(turnOver.type === type && turnOver.cards.length);
  const price = cardPrice(setting(Setting.CARD_PRICES), turnOver.taken, hasGlory(context));
  if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
  return { dropStr: takeCards(context, 1)[0] };
});

on('ProtoCampaign_CampaignRateTurnoverReq', ({ type }, context) => {
  const free = freeLeft(context);
  need(turnOverOf(context).type === type && free && turnOverOf(context).cards.length);
  return { dropStr: takeCards(context, free).join(',') };
});

on('ProtoCampaign_CampaignAcqAllTurnoverReq', ({ type }, context) => {
  const turnOver = turnOverOf(context);
  need(turnOver.type === type && turnOver.cards.length);
  const price = allCardsPrice(setting(Setting.CARD_PRICES), hasGlory(context));
  if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
  takeCards(context, CARDS);
});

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

/** Reward cards that the player may turn over. `cards` holds their rewards, `taken` the number already turned. */
interface TurnOver {
  type: number;
  cards: string[];
  taken: number;
}

const state = ({ player }: Context) => player.slice<TurnOver>('turnOver', () => ({ type: 0, cards: [], taken: 0 }));

/** Turns over the next cards and gives their rewards. `offerCards` has shuffled them. */
function take(context: Context, count: number): string[] {
  const own = state(context);
  const cards = own.cards.splice(0, count);
  own.taken += cards.length;
  for (const card of cards) give(context, card);
  return cards;
}

const freeLeft = (context: Context) => Math.max(0, freeTurns(hasGlory(context)) - state(context).taken);

/** Gives the rewards of free turns that the player has not used, and removes the other cards. */
function settle(context: Context): void {
  take(context, freeLeft(context));
  state(context).cards = [];
}

/** Offers five reward cards to the player. */
export function offerCards(context: Context, type: number, rewards: string[]): void {
  settle(context);
  const cards = rewards.slice(0, CARDS);
  Object.assign(state(context), { type, taken: 0, cards: ArrayUtil.shuffle([...cards]) });
  context.push('ProtoCampaign_CampaignTurnoverReq', { type, dropStr: cards.join(',') });
}

/** Turns over cards during a sweep: the free ones, or all of them for their price. */
export function drawCards(context: Context, rewards: string[], all: boolean): string {
  const privileged = hasGlory(context);
  const price = all ? allCardsPrice(setting(Setting.CARD_PRICES), privileged) : 0;
  if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
  const drawn = ArrayUtil.shuffle(rewards.slice(0, CARDS)).slice(0, all ? CARDS : freeTurns(privileged));
  give(context, drawn.join());
  return drawn.join();
}

onPlayerOnline((context, isMended) => {
  // After a restored connection the cards stay: many players leave the game for a moment to pay for a card.
  if (!isMended) settle(context);
});

on('ProtoCampaign_CampaignAcqOneTurnoverReq', ({ type }, context) => {
  const own = state(context);
  need(own.type === type && own.cards.length);
  const price = cardPrice(setting(Setting.CARD_PRICES), own.taken, hasGlory(context));
  if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
  return { dropStr: take(context, 1)[0] };
});

on('ProtoCampaign_CampaignRateTurnoverReq', ({ type }, context) => {
  const free = freeLeft(context);
  need(state(context).type === type && free && state(context).cards.length);
  return { dropStr: take(context, free).join(',') };
});

on('ProtoCampaign_CampaignAcqAllTurnoverReq', ({ type }, context) => {
  const own = state(context);
  need(own.type === type && own.cards.length);
  const price = allCardsPrice(setting(Setting.CARD_PRICES), hasGlory(context));
  if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
  take(context, CARDS);
});

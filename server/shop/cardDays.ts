import { DAY } from '../../src/core/day';
import type { Player } from '../core/Player';
import { gameDay, nextDay } from '../core/daily';
import { addOwed, renewWith, type PlayerNow } from '../core/records';

/** A product that is paid for once and brings a reward every day. */
interface Card {
  /** Server time until which the card is paid for. */
  until(player: Player): number;
  /** The reward of one day. */
  reward(player: Player): string;
}

/** Cards by the name that is shown in mails. */
const cards = new Map<string, Card>();

export function onCardDays(name: string, card: Card): void {
  cards.set(name, card);
}

/** End of a card that is bought now. It covers whole days, from today or from the end of the previous card. */
export const cardUntil = (last: number, days: number, now: number): number =>
  Math.max(last, nextDay(now) - DAY) + days * DAY;

/**
 * Whether the card brings a reward today. Cards from older versions end in the middle of a day, which brings no further
 * reward.
 */
export const paysToday = (until: number, now: number): boolean => gameDay(now) < gameDay(until);

interface CardDays {
  day: number;
  /** Names of the cards whose reward of `day` has been claimed. */
  taken: string[];
}

/**
 * Mails the rewards of all days since the player's last visit, except those that he has claimed. Call this function
 * before a new card is credited. Otherwise the new card would also pay for earlier days.
 */
export function cardDays({ player, now }: PlayerNow): CardDays {
  const today = gameDay(now);
  const lastDay = ({ until }: Card) => gameDay(until(player)) - 1;
  // Accounts from older versions have no record of claimed rewards. Assume that today's have been claimed.
  const activeCards = () => [...cards].filter(([, card]) => lastDay(card) >= today).map(([name]) => name);
  const state = player.slice<CardDays>('cardDays', () => ({ day: today, taken: activeCards() }));
  if (state.day >= today) return state;
  for (const [name, card] of cards) {
    const first = state.day + (state.taken.includes(name) ? 1 : 0);
    const missed = Math.min(lastDay(card), today - 1) - first + 1;
    addOwed({ player }, { [name]: Array.from({ length: Math.max(0, missed) }, () => card.reward(player)) });
  }
  return Object.assign(state, { day: today, taken: [] });
}

export const takeCardDay = (someone: PlayerNow, name: string): void => void cardDays(someone).taken.push(name);

renewWith('payments', cardDays);

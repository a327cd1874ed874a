import { DAY } from '../../src/core/day';
import type { Player } from '../core/Player';
import { gameDay, nextDay } from '../core/daily';
import { addOwed, renewWith, type PlayerNow } from '../core/records';

// Cards, which are paid for once and bring a reward every day. Rewards that the player has not claimed are mailed.

/** A product that is paid for once and brings a reward every day. */
interface Card {
  /** Server time until which the card is paid for. */
  until(player: Player): number;
  /** The reward of one day. */
  reward(player: Player): string;
}

/** Cards by the name that is shown in mails. */
const cards = new Map<string, Card>();

/** Registers a card with its daily reward. */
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

/** What the player has claimed on the day of his last visit. */
interface CardDays {
  day: number;
  /** Names of the cards whose reward of `day` has been claimed. */
  taken: string[];
}

/**
 * The record of an account that has none, because an older version created it. All of today's rewards are recorded as
 * claimed.
 */
function firstRecord({ player, now }: Pick<PlayerNow, 'player' | 'now'>): CardDays {
  const activeCards = [...cards].filter(([, { until }]) => paysToday(until(player), now));
  return { day: gameDay(now), taken: activeCards.map(([name]) => name) };
}

/**
 * Number of days before today on which a card brought a reward that the player did not claim. `lastClaims` is what he
 * claimed at his last visit. Since then he has claimed nothing.
 */
function missedDaysOf(name: string, endOfCard: number, lastClaims: CardDays, today: number): number {
  const { day: lastVisit, taken: claimedCards } = lastClaims;
  const firstMissedDay = claimedCards.includes(name) ? lastVisit + 1 : lastVisit;
  const dayAfterLastMissed = Math.min(gameDay(endOfCard), today);
  return Math.max(0, dayAfterLastMissed - firstMissedDay);
}

/**
 * Mails the card rewards that the player has not claimed since his last visit, and returns what he has claimed today.
 * Call this function before a new card is credited. Otherwise the new card would also pay for earlier days.
 */
export function mailMissedRewards({ player, now }: PlayerNow): CardDays {
  const today = gameDay(now);
  const claims = player.slice<CardDays>('cardDays', () => firstRecord({ player, now }));
  const wasHereToday = claims.day >= today;
  if (wasHereToday) return claims;
  for (const [name, { until, reward }] of cards) {
    const missedDays = missedDaysOf(name, until(player), claims, today);
    addOwed({ player }, { [name]: Array.from({ length: missedDays }, () => reward(player)) });
  }
  // The player has not claimed anything today yet.
  return Object.assign(claims, { day: today, taken: [] });
}

/** Notes that the player has claimed today's reward of a card. */
export const takeCardDay = (someone: PlayerNow, name: string): void => void mailMissedRewards(someone).taken.push(name);

renewWith('payments', mailMissedRewards);

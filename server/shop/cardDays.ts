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
 * Mails the rewards of all days since the player's last visit, except those that he has claimed. Call this function
 * before a new card is credited. Otherwise the new card would also pay for earlier days.
 */
export function cardDays({ player, now }: PlayerNow): CardDays {
  const today = gameDay(now);
  const lastDay = ({ until }: Card) => gameDay(until(player)) - 1;
  // Accounts from older versions have no record of claimed rewards. Assume that today's have been claimed.
  const activeCards = () => [...cards].filter(([, card]) => lastDay(card) >= today).map(([name]) => name);
  const lastVisit = player.slice<CardDays>('cardDays', () => ({ day: today, taken: activeCards() }));
  if (lastVisit.day >= today) return lastVisit;
  const missedDays = (name: string, card: Card) => {
    const wasClaimed = lastVisit.taken.includes(name);
    const firstMissedDay = wasClaimed ? lastVisit.day + 1 : lastVisit.day;
    const yesterday = today - 1;
    const lastMissedDay = Math.min(lastDay(card), yesterday);
    return Math.max(0, lastMissedDay - firstMissedDay + 1);
  };
  for (const [name, card] of cards) {
    const missedRewards = Array.from({ length: missedDays(name, card) }, () => card.reward(player));
    addOwed({ player }, { [name]: missedRewards });
  }
  return Object.assign(lastVisit, { day: today, taken: [] });
}

/** Notes that the player has claimed today's reward of a card. */
export const takeCardDay = (someone: PlayerNow, name: string): void => void cardDays(someone).taken.push(name);

renewWith('payments', cardDays);

import { DAY } from '../../src/core/day';
import type { Player } from '../core/Player';
import { gameDay, nextDay } from '../core/daily';
import { addOwed, renewWith, type PlayerNow } from '../core/records';

/** What is paid for once and brings something every day. */
interface Card {
  /** Server seconds; until then it is paid for. */
  until(player: Player): number;
  /** What one day brings. */
  reward(player: Player): string;
}

/** By the names under which letters speak of them. */
const cards = new Map<string, Card>();

export function onCardDays(name: string, card: Card): void {
  cards.set(name, card);
}

/** When a card ends that is bought now: it counts whole days, beginning with today or where the last one ends. */
export const cardUntil = (last: number, days: number, now: number): number =>
  Math.max(last, nextDay(now) - DAY) + days * DAY;

/** Older cards ended at the hour at which they were bought: on that day they do not pay once more. */
export const paysToday = (until: number, now: number): boolean => gameDay(now) < gameDay(until);

interface CardDays {
  day: number;
  /** The cards that have brought their reward on that day. */
  taken: string[];
}

/**
 * The days since he was there last come to him by mail, but for what he has taken. Whoever sells a card calls it first: days before
 * that are not paid for.
 */
export function cardDays({ player, now }: PlayerNow): CardDays {
  const today = gameDay(now);
  const lastDay = ({ until }: Card) => gameDay(until(player)) - 1;
  // Accounts are older than this: what they hold may have been taken today.
  const held = () => [...cards].filter(([, card]) => lastDay(card) >= today).map(([name]) => name);
  const own = player.slice<CardDays>('cardDays', () => ({ day: today, taken: held() }));
  if (own.day >= today) return own;
  for (const [name, card] of cards) {
    const first = own.day + (own.taken.includes(name) ? 1 : 0);
    const missed = Math.min(lastDay(card), today - 1) - first + 1;
    addOwed({ player }, { [name]: Array.from({ length: Math.max(0, missed) }, () => card.reward(player)) });
  }
  return Object.assign(own, { day: today, taken: [] });
}

export const takeCardDay = (someone: PlayerNow, name: string): void => void cardDays(someone).taken.push(name);

renewWith('payments', cardDays);

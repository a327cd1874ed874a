import { DAY } from '../../core/day';
import { GameDataConfig } from '../../core/GameDataConfig';
import type { TextId } from '../../core/texts';

const WEEK_CARD_RUNS_TEXT = 110248;
const MONTH_CARD_RUNS_TEXT = 110249;
/** Days for which the card of the daily packs brings all of them. */
export const PACKS_CARD_DAYS = 7;
/** `type` of cards in the table `RECHARGE`. */
export const CARDS = 2;
export const { RECHARGE_CARDTYPE_ZK: WEEK, RECHARGE_CARDTYPE_YK: MONTH, RECHARGE_CARDTYPE_ZSK: LIFE } = GameDataConfig;

/**
 * Parses "days:task" of a week, month or life card: its duration in days, and the id of its daily task, which gives the
 * rewards.
 */
export function cardTerms(data: string): { days: number; task: number } {
  const [days, task] = data.split(':').map(Number);
  return { days: days || 0, task: task || 0 };
}

export const daysLeft = (expire: number, now: number): number => Math.max(0, Math.ceil(Math.ceil(expire - now) / DAY));

/**
 * Id of the text that explains why a card cannot be renewed yet; 0 if it can. `limits`: "week,month", the most
 * remaining days with which the week card and the month card can be renewed.
 */
export function renewalRefusal(kind: number, remainingDays: number, limits: string): TextId {
  const [weekCardLimit, monthCardLimit] = limits.split(',').map(Number);
  if (kind === WEEK && remainingDays > weekCardLimit) return WEEK_CARD_RUNS_TEXT;
  return kind === MONTH && remainingDays > monthCardLimit ? MONTH_CARD_RUNS_TEXT : 0;
}

/** The id of a stage is one of these, a hundred for each city, and its own number. */
const CAMPAIGN = 90_300_000;
const HERO_FIGHTS = 90_400_000;

/** Stages show the power of their heroes, as a lord sees his own; with its soldiers a team is worth so much more. */
export const WITH_SOLDIERS = 1.6;

/** What a stage of the main line pays once it is won: always for a new star, else so many times a day. It can be fought as often as one likes. */
export const PAID_AGAIN = { percent: 10, times: 50 };

/** Counted from 1. */
export const stageId = (city: number, number: number): number => CAMPAIGN + 100 * city + number;
export const heroFightId = (city: number, number: number): number => HERO_FIGHTS + 100 * city + number;
export const cityOfStage = (stage: number): number => Math.floor((stage % 100_000) / 100);
/** Its place in the city's lists, from 0. */
export const placeOfStage = (stage: number): number => (stage % 100) - 1;

/** The rows from an id on, as far as there is no gap. */
export function rowsFrom<T>(id: number, find: (id: number) => T | undefined): T[] {
  const rows: T[] = [];
  for (let row; (row = find(id)); id++) rows.push(row);
  return rows;
}

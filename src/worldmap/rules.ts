/** Base numbers for the ids of stages (battles of a city): id = base + 100 × city + number of the stage. */
const CAMPAIGN_STAGES = 90_300_000;
const HERO_STAGES = 90_400_000;

/**
 * Power of a team with its soldiers, divided by the power of its heroes alone. Stages show only the power of the
 * heroes.
 */
export const SOLDIERS_FACTOR = 1.6;

/**
 * Pay for a campaign stage that is already won: `percent` of the reward, for `times` fights a day. A fight that wins a
 * new star always pays.
 */
export const REPEATED_STAGE_PAY = { percent: 10, times: 50 };

/** Id of a campaign stage. `number` counts the stages of the city from 1. */
export const stageId = (city: number, number: number): number => CAMPAIGN_STAGES + 100 * city + number;
export const heroFightId = (city: number, number: number): number => HERO_STAGES + 100 * city + number;
export const cityOfStage = (stage: number): number => Math.floor((stage % 100_000) / 100);
/** Index of a stage (battle) in the lists of its city, from 0. */
export const placeOfStage = (stage: number): number => (stage % 100) - 1;

/** Rows with consecutive ids, from `id` up to the first gap. */
export function rowsFrom<T>(id: number, find: (id: number) => T | undefined): T[] {
  const rows: T[] = [];
  for (let row; (row = find(id)); id++) rows.push(row);
  return rows;
}

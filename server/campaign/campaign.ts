import { compareStages, type ItemStage } from '../../src/hero/heroes/rules';
import { cityOfStage, placeOfStage, rowsFrom, stageId } from '../../src/worldmap/rules';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { parseRewards } from '../player/rewards';
import { memoize, row, table } from '../core/tables';

// The cities of the campaign, and what the player has won there. A city has stages, which are won one after the other,
// and additional hero stages. A won stage has one to three stars. `campaignRequests` has what he gets for them, and
// `campaignBattles` the battles.

export interface City {
  /** Stars of the won stages, and of the won hero stages. */
  stars: number[];
  heroStars: number[];
  /** Server time at which the player has won the last stage; 0 before. */
  passedAt: number;
  /** Claimed rewards for stars: "1" at the place of each. */
  taken: string[];
  /** Whether the player has claimed the reward for all stages. */
  step: boolean;
  /** Whether the city's ruler has spoken to the player before the last battle. */
  greeted?: boolean;
  /** Server time of the player's first defeat in this city. */
  besieged?: number;
}

export const stageCount = memoize((city: number) => rowsFrom(stageId(city, 1), (id) => row('FBCITY', id)).length);
export function citiesOf(player: Player): Record<string, City> {
  return player.slice('campaign', () => ({}));
}

export function cityRecord(player: Player, id: number): City {
  return (citiesOf(player)[id] ??= {
    stars: [],
    heroStars: [],
    passedAt: 0,
    taken: [],
    step: false,
  });
}

export const isCleared = (player: Player, id: number) =>
  id < 1 || (citiesOf(player)[id]?.stars.length ?? 0) >= stageCount(id);

/**
 * Hero stages (additional battles of a campaign city) that drop an item. If players buy the item for gold, the first of
 * these stages determines its price.
 */
export function stagesWith(player: Player, itemId: number): ItemStage[] {
  return [...table('FBCITYHERO').values()]
    .flatMap(({ id, rewards_show1: drops, battleFood }) => {
      const drop = parseRewards(drops).find((reward) => reward.id === itemId);
      if (!drop) return [];
      const cityID = cityOfStage(id);
      const place = placeOfStage(id);
      return {
        id,
        cityID,
        instanceID: place + 1,
        food: Math.max(1, battleFood),
        drops: drop.count,
        isLocked: !isCleared(player, cityID),
        stars: citiesOf(player)[cityID]?.heroStars[place] ?? 0,
      };
    })
    .sort(compareStages);
}

/**
 * Number of campaign cities in which the player has won all stages except the hero stages, counted from the first city
 * up to the first unfinished one.
 */
export function countClearedCities(player: Player): number {
  let count = 0;
  while (stageCount(count + 1) && isCleared(player, count + 1)) count++;
  return count;
}

/** How often the player has lost in the campaign. After the first defeat, the client shows how to become stronger. */
export const campaignDefeats = (player: Player) => player.slice('campaignLost', () => ({ count: 0 }));

/**
 * Developer command: wins all stages of the earlier cities and the first `place` stages of city `cityId`, with three
 * stars each.
 */
export function openStages(player: Player, cityId: number, place: number): void {
  need(stageCount(cityId) >= place);
  for (let id = 1; id <= cityId; id++)
    cityRecord(player, id).stars = Array(id < cityId ? stageCount(id) : place).fill(3);
}

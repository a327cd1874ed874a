import { readProps } from '../../src/core/readProps';
import { splitList } from '../../src/core/splitList';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { attributesOf, VIP_LEVEL } from '../player/attributes';
import { bonusesOf } from '../player/bonuses';
import type { Player } from '../core/Player';
import { row } from '../core/tables';
import { type Land, type Research, landsOf, researchOf, buildingLevel, techLevel } from './city';

// What buildings and technologies add to the city and to the heroes. Tables write it as texts with a kind and
// attributes, "1:mfood_0_500". `cityTotals` has the sums, with the player's other bonuses for the city.

/** The tables state production per 100 seconds. */
const SECONDS_PER_PRODUCTION = 100;
const SHARE_SUFFIX = 'Per';

/** What a building or a technology strengthens: the city or the heroes. */
export enum Effect {
  CITY = 1,
  HEROES = 2,
}

/** The attribute texts of one kind in "kind:attribute,…". */
export function effects(text: string | undefined, kind: Effect): string[] {
  return splitList(text).flatMap((entry) => {
    const colon = entry.indexOf(':');
    return Number(entry.slice(0, colon)) === kind ? [entry.slice(colon + 1)] : [];
  });
}

const effectsOfLand = ({ build, level }: Land, kind: Effect) => effects(buildingLevel(build, level)?.param, kind);
const effectsOfTech = (id: string, { level }: Research, kind: Effect) => effects(techLevel(id, level)?.techParam, kind);

/** Attribute texts of one kind, from all buildings and technologies. */
export function cityEffects(player: Player, kind: Effect): string[] {
  return [
    ...Object.values(landsOf(player)).flatMap((land) => effectsOfLand(land, kind)),
    ...Object.entries(researchOf(player)).flatMap(([id, tech]) => effectsOfTech(id, tech, kind)),
  ];
}

/** Sums of attribute texts. Relative bonuses have keys of their own, with `SHARE_SUFFIX`, in ten-thousandths. */
export function sumsOf(texts: string[]): Record<string, number> {
  const sums: Record<string, number> = {};
  for (const { key, share, flat } of readProps(texts.join(','))) {
    if (flat) sums[key] = (sums[key] ?? 0) + flat;
    if (share) sums[key + SHARE_SUFFIX] = (sums[key + SHARE_SUFFIX] ?? 0) + share;
  }
  return sums;
}

const isProduction = (key: string) => /^m(food|money|wood|stone|iron|silver|gold)$/.test(key);
const withBonus = (flat: number, share = 0) => (flat * (10000 + share)) / 10000;

/** Teams that every player may send to the field map. */
const FIRST_TEAMS = 2;

/** Totals of the city's attributes, such as the number of teams and the production per second. */
export function cityTotals(player: Player): Record<string, number> {
  const sums = sumsOf([...cityEffects(player, Effect.CITY), bonusesOf(player, 'city')].filter(Boolean));
  const teamsOfVip = row('VIP', attributesOf(player)[VIP_LEVEL])?.battleteam ? 1 : 0;
  const { PROPENTY_S_TYPE_UNIT: TEAMS } = GameDataConfig;
  sums[TEAMS] = FIRST_TEAMS + teamsOfVip + (sums[TEAMS] ?? 0);
  for (const key of Object.keys(sums))
    if (isProduction(key)) sums[key] = withBonus(sums[key], sums[key + SHARE_SUFFIX]) / SECONDS_PER_PRODUCTION;
  return sums;
}

/** Production of one plot per second. */
export function productionOf(player: Player, land: Land): number {
  const totals = cityTotals(player);
  return readProps(effectsOfLand(land, Effect.CITY).join(',')).reduce(
    (sum, { key, flat }) =>
      sum + (isProduction(key) ? withBonus(flat, totals[key + SHARE_SUFFIX]) / SECONDS_PER_PRODUCTION : 0),
    0,
  );
}

/** Seconds that something takes with the player's speed bonuses: "bt" are those for building, "rt" for research. */
function durationOf(player: Player, bonus: 'bt' | 'rt', seconds: number, totals = cityTotals(player)): number {
  return Math.ceil((seconds * 10000) / (10000 + (totals[bonus + SHARE_SUFFIX] ?? 0)));
}
/** Seconds for a construction that takes `seconds` without the player's speed bonuses. */
export const secondsToBuild = (player: Player, seconds: number, totals?: Record<string, number>): number =>
  durationOf(player, 'bt', seconds, totals);
/** Seconds for research that takes `seconds` without the player's speed bonuses. */
export const secondsToResearch = (player: Player, seconds: number, totals?: Record<string, number>): number =>
  durationOf(player, 'rt', seconds, totals);

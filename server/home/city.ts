import { MONTH } from '../../src/shop/cardRules';
import { readProps } from '../../src/core/readProps';
import { splitList } from '../../src/core/splitList';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { attributesOf, changeAttributes, VIP_LEVEL } from '../player/attributes';
import { bonusesOf } from '../player/bonuses';
import { holdsCard, privilegeOf } from '../shop/cards';
import type { Context } from '../core/Context';
import { sendHeroProps } from '../heroes/heroRequests';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { row, table } from '../core/tables';

const PROSPERITY_POINTS = 20151;
/** The tables state production per 100 seconds. */
const SECONDS_PER_PRODUCTION = 100;
const SHARE_SUFFIX = 'Per';

/** What a building or a technology strengthens: the city or the heroes. */
export enum Effect {
  CITY = 1,
  HEROES = 2,
}

export interface Land {
  build: number;
  level: number;
  /** Server time at which construction ends, 0 if nothing is being built. */
  end: number;
  queue: number;
  harvested: number;
}

export interface Research {
  level: number;
  end: number;
  queue: number;
}

/** Buildings of a new player, by plot. */
const FIRST_BUILDINGS: Record<number, number> = { 1: 1, 2: 2, 3: 3, 4: 4, 10: 10, 12: 12, 23: 14 };

export function landsOf(player: Player): Record<string, Land> {
  return player.slice('manor', ({ record }) =>
    Object.fromEntries(
      Object.entries(FIRST_BUILDINGS).map(([land, build]) => [
        land,
        { build, level: 1, end: 0, queue: 0, harvested: record.created },
      ]),
    ),
  );
}

/**
 * Highest prosperity of the buildings that were pulled down on each plot. The player keeps it, so a new building there
 * adds only what exceeds it.
 */
const razedProsperityOf = (player: Player): Record<string, number> => player.slice('razed', () => ({}));

function prosperityOf({ build, level }: Land): number {
  let sum = 0;
  for (let built = 1; built <= level; built++) sum += buildingLevel(build, built)?.boom ?? 0;
  return sum;
}

/** What the present level of a plot has added to the player's prosperity. */
export function prosperityGained(player: Player, id: number | string): number {
  const land = landsOf(player)[id];
  const previousProsperity = Math.max(
    prosperityOf({ ...land, level: land.level - 1 }),
    razedProsperityOf(player)[id] ?? 0,
  );
  return Math.max(0, prosperityOf(land) - previousProsperity);
}

export function pullDown(player: Player, id: number): void {
  const lands = landsOf(player);
  razedProsperityOf(player)[id] = Math.max(razedProsperityOf(player)[id] ?? 0, prosperityOf(lands[id]));
  delete lands[id];
}

export const researchOf = (player: Player): Record<string, Research> => player.slice('research', () => ({}));

export const buildingLevel = (build: number, level: number) =>
  levelRows('BUILD_LEVEL', (row) => `${row.bid}:${row.lv}`).get(`${build}:${level}`);
export const techLevel = (tech: number | string, level: number) =>
  levelRows('TECH_PROGRESS', (row) => `${row.parent}:${row.lv}`).get(`${tech}:${level}`);

const rowsByLevel = new Map<string, Map<string, never>>();

function levelRows<T extends 'BUILD_LEVEL' | 'TECH_PROGRESS'>(
  name: T,
  keyOf: (row: ReturnType<typeof rowsOf<T>>[0]) => string,
) {
  let rows = rowsByLevel.get(name) as Map<string, ReturnType<typeof rowsOf<T>>[0]> | undefined;
  if (!rows) rowsByLevel.set(name, (rows = new Map(rowsOf(name).map((one) => [keyOf(one), one]))) as never);
  return rows;
}

const rowsOf = <T extends 'BUILD_LEVEL' | 'TECH_PROGRESS'>(name: T) => [...table(name).values()];

/**
 * A player and a time. The time may be in the past: construction that was completed while he was offline depends on the
 * bonuses that he had then.
 */
export type Moment = Pick<Context, 'player' | 'now'>;

/** A month card or the bought privilege opens a second queue for building and for research. */
export function queueCount({ player, now }: Moment): number {
  return holdsCard(player, now, MONTH) || now < (privilegeOf(player).bought ?? 0) ? 2 : 1;
}

/** The first queue in which nothing is being built or researched; 0 if all are busy. */
export function idleQueue(moment: Moment, works: Record<string, { end: number; queue: number }>): number {
  const busy = Object.values(works).flatMap(({ end, queue }) => (end ? [queue] : []));
  return Array.from({ length: queueCount(moment) }, (_, i) => i + 1).find((queue) => !busy.includes(queue)) ?? 0;
}

type Built = (context: Context, at: number, land: Land) => void;
const builtHooks: Built[] = [];

/** Runs when a building is completed. `at` is the time of completion, which may be long ago. */
export const onBuilt = (then: Built): void => void builtHooks.push(then);

const nextDue = (lands: Record<string, Land>, now: number) =>
  Object.entries(lands)
    .filter(([, { end }]) => end && end <= now)
    .sort(([, a], [, b]) => a.end - b.end)[0];

/** Completes research that is due. Returns the prosperity gained by each technology. */
function endResearch(player: Player, now: number): number[] {
  const due = Object.entries(researchOf(player)).filter(([, { end }]) => end && end <= now);
  return due.map(([id, tech]) => {
    Object.assign(tech, { level: tech.level + 1, end: 0, queue: 0 });
    return techLevel(id, tech.level)?.boom ?? 0;
  });
}

/**
 * Whether the player has completed a research step: a technology has reached a certain level. Step 0 requires nothing.
 */
export function hasResearched(player: Player, step: number): boolean {
  const needed = row('TECH_PROGRESS', step);
  return !needed || (researchOf(player)[needed.parent]?.level ?? 0) >= needed.lv;
}

/** Completes all buildings and research that are due, and sends what has changed. */
export function settleHome(context: Context): void {
  const { player } = context;
  const now = Math.floor(context.now);
  /** Prosperity gained by each building and technology that is completed now. */
  const prosperity: number[] = [];
  const lands = landsOf(player);
  for (let due = nextDue(lands, now); due; due = nextDue(lands, now)) {
    const [id, land] = due;
    const at = land.end;
    // Research that was completed earlier shortens the construction that follows.
    prosperity.push(...endResearch(player, at));
    Object.assign(land, { level: land.level + 1, end: 0, queue: 0, harvested: land.harvested || at });
    prosperity.push(prosperityGained(player, id));
    for (const then of builtHooks) then(context, at, land);
  }
  prosperity.push(...endResearch(player, now));
  if (!prosperity.length) return;
  const sum = prosperity.reduce((total, one) => total + one, 0);
  if (sum) changeAttributes(context, { [PROSPERITY_POINTS]: sum });
  sendEffects(context);
}

/**
 * Sends the city's totals and the attributes of all heroes, after the level of a building or technology has changed.
 */
export function sendEffects(context: Context): void {
  context.push('ProtoPropertyS_PropertySUpdateReq', { propertySInfo: citySums(context.player) });
  const heroes = Object.values(heroesOf(context.player));
  if (heroes.length) sendHeroProps(context, heroes);
}

// Effects of the levels of buildings and technologies

function effects(text: string | undefined, kind: Effect): string[] {
  return splitList(text).flatMap((entry) => {
    const at = entry.indexOf(':');
    return Number(entry.slice(0, at)) === kind ? [entry.slice(at + 1)] : [];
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

function sumsOf(texts: string[]): Record<string, number> {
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
  const additionalTeams = row('VIP', attributesOf(player)[VIP_LEVEL])?.battleteam ? 1 : 0;
  sums[GameDataConfig.PROPENTY_S_TYPE_UNIT] =
    FIRST_TEAMS + additionalTeams + (sums[GameDataConfig.PROPENTY_S_TYPE_UNIT] ?? 0);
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

/** Duration after all speed bonuses: "bt" for building, "rt" for research. */
export function durationOf(player: Player, kind: 'bt' | 'rt', seconds: number, totals = cityTotals(player)): number {
  return Math.ceil((seconds * 10000) / (10000 + (totals[kind + SHARE_SUFFIX] ?? 0)));
}

export function techSums(player: Player, inTree: (id: number) => boolean = () => true) {
  const totals = cityTotals(player);
  const research = researchOf(player);
  return [...table('TECH_TREE').values()]
    .filter(({ root, id }) => !root && inTree(id))
    .map(({ id }) => {
      const tech = research[id] ?? { level: 0, end: 0, queue: 0 };
      const next = techLevel(id, tech.level + 1);
      const texts = [Effect.CITY, Effect.HEROES].flatMap((kind) => effectsOfTech(String(id), tech, kind));
      return {
        techId: id,
        techTreeId: Math.floor(id / 10000),
        techLv: tech.level,
        techAttr: toBigInts({
          ...sumsOf(texts),
          ...(next && { conrt: durationOf(player, 'rt', next.costTime, totals) }),
        }),
      };
    });
}

const toBigInts = (sums: Record<string, number>) =>
  Object.fromEntries(Object.entries(sums).map(([key, value]) => [key, BigInt(Math.round(value))]));

export function citySums(player: Player) {
  const totals = cityTotals(player);
  const time = (build: number, level: number) => {
    const next = buildingLevel(build, level);
    return next ? toBigInts({ conbt: durationOf(player, 'bt', next.time, totals) }) : {};
  };
  return {
    totalAttr: totals,
    techAttr: techSums(player),
    buildAttr: Object.entries(landsOf(player)).map(([id, { build, level }]) => ({
      manorId: Number(id),
      buildAttr: time(build, level + 1),
    })),
    createBuildAttr: [...table('BUILD').values()].map(({ id }) => ({ buildId: id, buildAttr: time(id, 1) })),
  };
}

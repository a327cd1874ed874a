import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { numbersIn, type Row, rowsOf } from './rows';
import type { Tables } from './tables';

// Checks that the game keeps what its tables promise: that battles can be won, boxes hold what they show, and buttons lead
// somewhere. Each function returns the problems that it has found.

const HIGHEST_CAMPAIGN_TYPE = 5;
const HIGHEST_LEVEL_SETTING = 105007;
/** Most points that a player can win in archery in one day: ten arrows with at most ten points each. */
const POINTS_PER_DAY = 100;
/** The level that the tables give to game features which never open. */
const NEVER_OPENS = 999;
const MARKETS = [1, 2, 3];

// Some modules need a browser and cannot be imported here, so their code is read as text.
const codeOf = (file: string) => readFileSync(join('src', file), 'utf8');

const problemIn = (table: string, { id }: Row, problem: string) =>
  `content/tables/${table}.json, row ${id}: ${problem}`;
const problemUnless = (isCorrect: boolean, problem: string): string[] => (isCorrect ? [] : [problem]);
const stageOf = (city: unknown) => 90_300_001 + 100 * Number(city);

/** The number of cities that the code expects in the campaign. */
const citiesInCode = (): string | undefined =>
  /WORLD_MAP_CITY_MAX_NUMBER = (\d+)/.exec(codeOf('core/GameConstants.ts'))?.[1];

/** Checks that every city of the campaign has stages, a battlefield and a reward for the whole server. */
export function lintCampaign(tables: Tables): string[] {
  const cities = rowsOf(tables, 'City').filter(({ cityType }) => Number(cityType) <= HIGHEST_CAMPAIGN_TYPE);
  const idsOf = (table: string, column = 'id') => new Set(rowsOf(tables, table).map((row) => Number(row[column])));
  const [stages, rewards, grounds] = [idsOf('FBCity_A'), idsOf('CityRewards', 'target'), idsOf('BattleMap')];
  const expected = citiesInCode();
  return [
    ...problemUnless(
      cities.length === Number(expected),
      `City.json has ${cities.length} cities of the campaign, WORLD_MAP_CITY_MAX_NUMBER is ${expected}`,
    ),
    ...cities.flatMap((city) => {
      const id = Number(city.id);
      const need = (exists: boolean, problem: string) => problemUnless(exists, problemIn('City', city, problem));
      return [
        ...need(stages.has(stageOf(id)), 'FBCity_A.json has no stage for this city'),
        ...need(rewards.has(id), 'CityRewards.json has no reward for this city'),
        ...need(grounds.has(id), 'BattleMap.json has no battlefield for this city'),
      ];
    }),
  ];
}

/** Days of the longest archery contest that is planned. */
function longestArchery(tables: Tables): number {
  const archery = rowsOf(tables, 'ActivityDefine').find(({ panelid }) => panelid === PanelManageIdx.ACTIVITY_ARROW);
  const plans = rowsOf(tables, 'ActivityPlan').filter(({ define }) => define === archery?.id);
  return Math.max(0, ...plans.map(({ time }) => Number(time) / DAY));
}

/** The gold that all goods of a market cost together. The last part of a price is its amount. */
const priceOfAllGoods = (tables: Tables, market: number): number =>
  rowsOf(tables, `TimeShop_${market}`).reduce((sum, { price }) => sum + Number(String(price).split(':')[2]), 0);

/**
 * Checks that players can reach all reward boxes: those of archery with the points that they can win, and those of a
 * market with the gold that they can spend there.
 */
export function lintBoxes(tables: Tables): string[] {
  const outOfReach = (table: string, column: string, most: number) =>
    rowsOf(tables, table)
      .filter((row) => Number(row[column]) > most)
      .map((row) => problemIn(table, row, `it needs ${row[column]}, but players can reach at most ${most}`));
  return [
    ...outOfReach('ArrowAward', 'target', POINTS_PER_DAY * longestArchery(tables)),
    ...MARKETS.flatMap((market) => outOfReach(`TimeShopPay_${market}`, 'goal', priceOfAllGoods(tables, market))),
  ];
}

/** Checks that no row of the dragon invasion needs a higher world level than the world can reach. */
export function lintWorldLevel(tables: Tables): string[] {
  const highest = Number(rowsOf(tables, 'GameConfig').find(({ id }) => id === HIGHEST_LEVEL_SETTING)?.data);
  return ['DragonInvasion', 'DragonAtkReward'].flatMap((table) =>
    rowsOf(tables, table)
      .filter(({ lv }) => Number(lv) > highest)
      .map((row) => problemIn(table, row, `the world never reaches level ${row.lv}`)),
  );
}

/** Checks that players without VIP can also buy attempts wherever these are sold. */
export function lintPurchases(tables: Tables): string[] {
  const [beginner] = rowsOf(tables, 'Vip');
  return rowsOf(tables, 'Purchase')
    .filter(({ vip_item }) => !(Number(beginner?.[String(vip_item)]) > 0))
    .map((row) => problemIn('Purchase', row, `without VIP "${row.vip_item}" allows no purchase`));
}

const sumOfNumbers = (cell: unknown): number => numbersIn(cell).reduce((sum, number) => sum + Number(number), 0);

/** Checks that each level of a legion skill is stronger than the one before. */
export function lintLegionSkills(tables: Tables): string[] {
  const attributesOfBuff = new Map(rowsOf(tables, 'CBuff').map(({ id, prop }) => [id, prop]));
  // A level gives attributes for good, or a buff that can be used `onceUse` times.
  const strengthOf = ({ prop, CBuff: buff, onceUse: uses }: Row) =>
    buff ? sumOfNumbers(attributesOfBuff.get(buff)) * Number(uses) : sumOfNumbers(prop);
  const levels = new Map(rowsOf(tables, 'FactionSkillLv').map((row) => [Number(row.id), row]));
  return [...levels].flatMap(([id, level]) => {
    const levelBefore = levels.get(id - 1);
    const isTooWeak = levelBefore && strengthOf(level) <= strengthOf(levelBefore);
    return isTooWeak ? [problemIn('FactionSkillLv', level, 'it is not stronger than the level before')] : [];
  });
}

/** Checks that the button "Go" beside an item leads somewhere. */
export function lintGoButtons(tables: Tables): string[] {
  return rowsOf(tables, 'Item')
    .filter(({ btns, pl_id }) => /(^|,)2:/.test(String(btns)) && !pl_id)
    .map((row) => problemIn('Item', row, 'its "Go" leads nowhere (pl_id)'));
}

/** The game feature ("function") with which a shop opens, by the name of the shop. Most shops have none. */
function functionsOfShops() {
  const source = codeOf('shop/shopRules.ts');
  return new Map(
    [...source.matchAll(/\.(SHOP_TYPE_\w+)\]: FunctionManageIdx\.(\w+)/g)].map(([, shop, gate]) => [
      shop,
      FunctionManageIdx[gate as keyof typeof FunctionManageIdx],
    ]),
  );
}

/**
 * Checks that buttons and rankings lead to game features that open at some level, and that shops behind buttons sell
 * something.
 */
export function lintEntrances(tables: Tables): string[] {
  const levels = new Map(rowsOf(tables, 'FunctionLv_A').map(({ id, lv }) => [Number(id), Number(lv)]));
  /** Whether a game feature ("function") opens at some level. Entrances without a feature are always open. */
  const canOpen = (id: unknown) => !Number(id) || (levels.get(Number(id)) ?? 0) < NEVER_OPENS;
  const closedRankings = rowsOf(tables, 'Rank').filter(({ functionLv: level }) => Number(level) >= NEVER_OPENS);
  const closedButtons = rowsOf(tables, 'Button').filter(({ funid }) => !canOpen(funid));
  return [
    ...closedRankings.map((row) => problemIn('Rank', row, 'its function never opens')),
    ...closedButtons.map((row) => problemIn('Button', row, `function ${row.funid} never opens`)),
    ...lintShopsBehindButtons(tables, canOpen),
  ];
}

/** Checks that the shops which some code opens directly sell something, and open at some level. */
function lintShopsBehindButtons(tables: Tables, canOpen: (id: unknown) => boolean): string[] {
  const shops = new Set(rowsOf(tables, 'ShopType').map(({ type }) => Number(type)));
  const shopsWithGoods = new Set(rowsOf(tables, 'Shop').flatMap(({ type, sell }) => (sell ? Number(type) : [])));
  const functionOfShop = functionsOfShops();
  return shopsBehindButtons().flatMap((name) => {
    const type = Number(GameDataConfig[name as keyof typeof GameDataConfig]);
    const sellsGoods = shops.has(type) && shopsWithGoods.has(type);
    const opens = canOpen(functionOfShop.get(name));
    return [
      ...(sellsGoods ? [] : [`a button opens shop ${type} (${name}), which sells nothing`]),
      ...(opens ? [] : [`a button opens shop ${type} (${name}), whose function never opens`]),
    ];
  });
}

/** The shops that some code opens directly, by the names of their types. */
function shopsBehindButtons(): string[] {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.ts'));
  const names = files.flatMap((file) =>
    [...codeOf(file).matchAll(/SHOP_DLG, \{ tab: \w+\.(SHOP_TYPE_\w+)/g)].map(([, name]) => name),
  );
  return [...new Set(names)];
}

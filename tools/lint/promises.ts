import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { numbersIn, type Row, rowsOf } from './rows';
import type { Tables } from './tables';

const CAMPAIGN_GRADES = 5;
const HIGHEST_LEVEL = 105007;
/** Ten arrows, ten rings each. */
const RINGS_A_DAY = 100;
/** The level of functions that nobody reaches. */
const NEVER = 999;
const MARKETS = [1, 2, 3];

// Modules that need a browser are only read.
const codeOf = (file: string) => readFileSync(join('src', file), 'utf8');

const at = (table: string, { id }: Row, problem: string) => `content/tables/${table}.json, row ${id}: ${problem}`;
const stageOf = (city: unknown) => 90_300_001 + 100 * Number(city);

/** The whole campaign can be played, and pays the whole server for each of its cities. */
export function lintCampaign(tables: Tables): string[] {
  const cities = rowsOf(tables, 'City').filter(({ cityType }) => Number(cityType) <= CAMPAIGN_GRADES);
  const idsOf = (table: string, column = 'id') => new Set(rowsOf(tables, table).map((row) => Number(row[column])));
  const [stages, rewards, grounds] = [idsOf('FBCity_A'), idsOf('CityRewards', 'target'), idsOf('BattleMap')];
  const counted = /WORLD_MAP_CITY_MAX_NUMBER = (\d+)/.exec(codeOf('core/SysGameConfig.ts'))?.[1];
  return [
    ...(cities.length === Number(counted)
      ? []
      : [`City.json has ${cities.length} cities of the campaign, WORLD_MAP_CITY_MAX_NUMBER is ${counted}`]),
    ...cities.flatMap((city) => {
      const id = Number(city.id);
      return [
        ...(stages.has(stageOf(id)) ? [] : [at('City', city, 'FBCity_A.json has no stage of it')]),
        ...(rewards.has(id) ? [] : [at('City', city, 'CityRewards.json does not pay for it')]),
        ...(grounds.has(id) ? [] : [at('City', city, 'BattleMap.json has no ground for its battles')]),
      ];
    }),
  ];
}

/** Boxes ask for no more than there is to win or to buy. */
export function lintBoxes(tables: Tables): string[] {
  const archery = rowsOf(tables, 'ActivityDefine').find(({ panelid }) => panelid === PanelManageIdx.ACTIVITY_ARROW);
  const days = Math.max(
    0,
    ...rowsOf(tables, 'ActivityPlan')
      .filter(({ define }) => define === archery?.id)
      .map(({ time }) => Number(time) / DAY),
  );
  const tooMuch = (table: string, column: string, most: number) =>
    rowsOf(tables, table)
      .filter((row) => Number(row[column]) > most)
      .map((row) => at(table, row, `it asks for ${row[column]} of at most ${most}`));
  const pricesOf = (market: number) =>
    rowsOf(tables, `TimeShop_${market}`).reduce((sum, { price }) => sum + Number(String(price).split(':')[2]), 0);
  return [
    ...tooMuch('ArrowAward', 'target', RINGS_A_DAY * days),
    ...MARKETS.flatMap((market) => tooMuch(`TimeShopPay_${market}`, 'goal', pricesOf(market))),
  ];
}

/** The world grows as far as its lords do. */
export function lintWorldLevel(tables: Tables): string[] {
  const highest = Number(rowsOf(tables, 'GameConfig').find(({ id }) => id === HIGHEST_LEVEL)?.data);
  return ['DragonInvasion', 'DragonAtkReward'].flatMap((table) =>
    rowsOf(tables, table)
      .filter(({ lv }) => Number(lv) > highest)
      .map((row) => at(table, row, `no world reaches level ${row.lv}`)),
  );
}

/** Whoever pays for more attempts gets some, also without VIP. */
export function lintPurchases(tables: Tables): string[] {
  const [beginner] = rowsOf(tables, 'Vip');
  return rowsOf(tables, 'Purchase')
    .filter(({ vip_item }) => !(Number(beginner?.[String(vip_item)]) > 0))
    .map((row) => at('Purchase', row, `without VIP "${row.vip_item}" allows no purchase`));
}

/** What members give to a skill of their legion makes it stronger, level by level. */
export function lintLegionSkills(tables: Tables): string[] {
  const buffs = new Map(rowsOf(tables, 'CBuff').map(({ id, prop }) => [id, prop]));
  const worth = ({ prop, CBuff, onceUse }: Row) =>
    numbersIn(CBuff ? buffs.get(CBuff) : prop).reduce((sum, number) => sum + Number(number), 0) *
    (CBuff ? Number(onceUse) : 1);
  const levels = new Map(rowsOf(tables, 'FactionSkillLv').map((row) => [Number(row.id), row]));
  return [...levels].flatMap(([id, row]) => {
    const before = levels.get(id - 1);
    return before && worth(row) <= worth(before)
      ? [at('FactionSkillLv', row, 'it gives no more than the level before')]
      : [];
  });
}

/** "Go" beside an item leads somewhere. */
export function lintGoButtons(tables: Tables): string[] {
  return rowsOf(tables, 'Item')
    .filter(({ btns, pl_id }) => /(^|,)2:/.test(String(btns)) && !pl_id)
    .map((row) => at('Item', row, 'its "Go" leads nowhere (pl_id)'));
}

/** Buttons and rankings lead to what opens some day, and shops behind buttons have goods. */
export function lintWaysIn(tables: Tables): string[] {
  const levels = new Map(rowsOf(tables, 'FunctionLv_A').map(({ id, lv }) => [Number(id), Number(lv)]));
  const opens = (id: unknown) => !Number(id) || (levels.get(Number(id)) ?? 0) < NEVER;
  const shops = new Set(rowsOf(tables, 'ShopType').map(({ type }) => Number(type)));
  const gates = new Map(
    [...codeOf('shop/shopRules.ts').matchAll(/\.(SHOP_TYPE_\w+)\]: FunctionManageIdx\.(\w+)/g)].map(
      ([, shop, gate]) => [shop, FunctionManageIdx[gate as keyof typeof FunctionManageIdx]],
    ),
  );
  const goods = new Set(rowsOf(tables, 'Shop').flatMap(({ type, sell }) => (sell ? Number(type) : [])));
  return [
    ...rowsOf(tables, 'Rank')
      .filter(({ functionLv }) => Number(functionLv) >= NEVER)
      .map((row) => at('Rank', row, 'nobody reaches the level at which it opens')),
    ...rowsOf(tables, 'Button')
      .filter(({ funid }) => !opens(funid))
      .map((row) => at('Button', row, `function ${row.funid} never opens`)),
    ...shopsBehindButtons().flatMap((name) => {
      const type = Number(GameDataConfig[name as keyof typeof GameDataConfig]);
      return [
        ...(shops.has(type) && goods.has(type) ? [] : [`a button opens shop ${type} (${name}), which sells nothing`]),
        ...(opens(gates.get(name)) ? [] : [`a button opens shop ${type} (${name}), whose function never opens`]),
      ];
    }),
  ];
}

function shopsBehindButtons(): string[] {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.ts'));
  const names = files.flatMap((file) =>
    [...codeOf(file).matchAll(/SHOP_DLG, \{ tab: \w+\.(SHOP_TYPE_\w+)/g)].map(([, name]) => name),
  );
  return [...new Set(names)];
}

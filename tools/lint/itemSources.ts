import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { splitList } from '../../src/core/splitList';
import { MONSTER_ID_BASE } from '../../src/fieldmap/rules';
import { groupBy, numbersIn, type Row, rowsOf } from './rows';
import type { Tables } from './tables';

/** Type of the shop that a link without a parameter opens. */
const DEFAULT_SHOP = '8';
/** Windows that sell goods of one shop type. */
const SHOP_OF_PANEL: Record<number, string> = {
  [PanelManageIdx.ARMY_SHOP]: '22',
  [PanelManageIdx.INSTANCE_YXYZ_SHOP]: '33',
  [PanelManageIdx.ARENA_SHOP]: '26',
};
/** Types of items that players make from other items: equipment, gems, notes, stones of the temple and materials. */
const CRAFTED_TYPES = [5, 6, 11, 13, GameDataConfig.ITEM_TYPE_EQUIP_MATERIAL];
/** Columns whose items are a price and not a reward. */
const PRICE_COLUMNS = /cost|price|things|visitNum|assemble|rebirth|rules/i;
const PRICE_TABLES = ['HeroTrain', 'MusicScore'];
/**
 * Items that the game's rules give without a table: season money, cards such as the Pay Card, the first appearance of
 * the city, titles, and the chests and caskets of legions. The last two ids mean all heroes and all troops.
 */
const GIVEN_BY_RULES = new Set(
  '10008 10009 10010 10011 10037 20106 20108 20109 20110 20111 20112 20881 20882 20883 20884 20885 29005 30150 30251 30252 30255 30258 30261 30262 30263 30264 30265 70000 121000'
    .split(' ')
    .map(Number),
);
/**
 * Tables with the rewards that players get in a window, by window. The sources of items lead players to these windows.
 */
const REWARD_TABLES: Record<number, string[]> = {
  [PanelManageIdx.LEGION_INFO_DLG]: [
    'FactionMission',
    'FactionPersonMission',
    'FactionPrestigeReward',
    'FactionSkillLv',
  ],
  [PanelManageIdx.LEGION_TASK_RACE]: ['FactionRaceReward'],
  [PanelManageIdx.LEGION_ZHENG_SHOU]: ['FactionCollection'],
  [PanelManageIdx.EVENT_ESCORT]: ['Express', 'Expressreward'],
  [PanelManageIdx.INSTANCE_DFDJ]: ['FBDianFengRewards'],
  [PanelManageIdx.INSTANCE_WJSL]: ['FBShilian', 'FBShilianElite'],
  [PanelManageIdx.INSTANCE_XB]: ['FBDrum'],
  [PanelManageIdx.INSTANCE_DW]: ['FBTeamWork'],
  [PanelManageIdx.INSTANCE_ZSXY]: ['FBWest', 'FBWestStarRewards'],
  [PanelManageIdx.INSTANCE_GWLR]: ['FBHunter', 'FBHunterRewards'],
};
const REWARD = /\b3:(\d+):/g;

/**
 * Checks that players can get every item, and that the game leads them to the right windows: the column `drop` of an item
 * names a list of windows in the table DropFrom, and each of them must really give the item.
 */
export function lintItemSources(tables: Tables): string[] {
  const windowLists = groupBy(rowsOf(tables, 'DropFrom'), ({ from }) => from);
  const isGivenIn = sourceCheck(tables);
  const rewardTables = Object.keys(tables).filter((name) => !PRICE_TABLES.includes(name) && name !== 'Item');
  const rewards = rewardsIn(tables, rewardTables);
  const canGet = (id: number, type: number) =>
    rewards.has(id) || GIVEN_BY_RULES.has(id) || CRAFTED_TYPES.includes(type);
  const problemsOfWindows = (item: Row): string[] => {
    const windows = windowLists.get(item.drop);
    if (!windows) return ['DropFrom.json has no such source'];
    const wrongWindows = windows.filter((window) => !isGivenIn(item, window));
    return wrongWindows.map(({ id, name }) => `"${name}" (${id}) does not give it`);
  };
  return rowsOf(tables, 'Item').flatMap((item) => {
    const place = `content/tables/Item.json, row ${item.id} (${item.name})`;
    return [
      ...(canGet(Number(item.id), Number(item.type)) ? [] : [`${place}: no source gives it`]),
      ...problemsOfWindows(item).map((problem) => `${place}, drop: ${problem}`),
    ];
  });
}

/** Ids of all items that some tables give as rewards, in texts such as "3:10003:200". Prices do not count. */
function rewardsIn(tables: Tables, names: readonly string[]): Set<number> {
  const rewards = new Set<number>();
  for (const name of names) {
    const { key, data } = tables[name] ?? { key: [], data: [] };
    const columns = key.flatMap((column, i) => (PRICE_COLUMNS.test(column) ? [] : [i]));
    for (const row of data)
      for (const i of columns) for (const [, id] of String(row[i]).matchAll(REWARD)) rewards.add(Number(id));
  }
  return rewards;
}

/**
 * Id of the item that a source must give. For a material this is the simplest one of its kind, because better ones are
 * combined from it.
 */
const simplestMaterial = ({ id, type }: Row): string =>
  String(Number(type) === GameDataConfig.ITEM_TYPE_EQUIP_MATERIAL ? Math.floor(Number(id) / 10) * 10 + 1 : id);

/** Returns a function that checks whether a source gives an item, as far as the tables tell. */
function sourceCheck(tables: Tables): (item: Row, source: Row) => boolean {
  const ids = (name: string, ...columns: string[]) =>
    new Set(rowsOf(tables, name).flatMap((row) => columns.flatMap((column) => numbersIn(row[column]))));
  const givenBy = (name: string, column: string) =>
    new Map(rowsOf(tables, name).map((row) => [String(row.id), new Set(numbersIn(row[column]))]));
  const sold = new Set(rowsOf(tables, 'Shop').map(({ type, item }) => `${type}:${String(item).split(':')[1]}`));
  const daily = new Set([...ids('Mission', 'rewards'), ...ids('MissionBox', 'rewards')]);
  const pools = ids('RateShow', 'item');
  const heroBySoul = new Map(rowsOf(tables, 'Hero').map(({ id, needSoul }) => [String(needSoul), String(id)]));
  const heroesOfCities = ids('City', 'heroId');
  const drops = groupBy(rowsOf(tables, 'FBCityHero'), ({ id }) => Math.floor(Number(id) / 100) % 1000);
  const monsters = givenBy('HlMapElement', 'data');
  const rewardsOfPanel = new Map(
    Object.entries(REWARD_TABLES).map(([panel, names]) => [Number(panel), rewardsIn(tables, names)]),
  );
  const levels: Record<number, Map<string, Set<string>>> = {
    [PanelManageIdx.INSTANCE_YXSL]: givenBy('FBHeroInst', 'rewards_show'),
    [PanelManageIdx.INSTANCE_JDZY]: givenBy('FBClassicSection', 'rewards'),
  };
  return (wanted, { pl_id, pl_param }) => {
    const { id, type } = wanted;
    const item = String(id);
    const hero = heroBySoul.get(item);
    const [key, value] = String(pl_param).split(':');
    const panel = Number(String(pl_id).split(':')[1]);
    switch (panel) {
      case PanelManageIdx.SHOP_DLG:
        return sold.has(`${key === 'tab' ? value : DEFAULT_SHOP}:${item}`);
      case PanelManageIdx.TASK_DLG:
        return daily.has(item);
      case PanelManageIdx.PUB_DLG:
        return !hero || pools.has(hero);
      case PanelManageIdx.HERO_FRAGMENT_DROP_TOTAL:
        return !!hero && heroesOfCities.has(hero);
      case PanelManageIdx.MAP_HEROFIGHTING:
        return splitList(value, '_').every(
          (city) =>
            city === '0' ||
            (drops.get(Number(city)) ?? []).some((row) =>
              [...numbersIn(row.rewards_show), ...numbersIn(row.rewards_show1)].includes(item),
            ),
        );
      case PanelManageIdx.INSTANCE_YXSL:
      case PanelManageIdx.INSTANCE_JDZY:
        return splitList(value, '_').every((level) => levels[panel].get(level)?.has(item));
      case PanelManageIdx.RMAP_SHOW_EXPLORE:
        return splitList(/monsterLvS:([\d_]+)/.exec(String(pl_param))?.[1], '_').every((level) =>
          monsters.get(String(MONSTER_ID_BASE + Number(level)))?.has(simplestMaterial(wanted)),
        );
      case PanelManageIdx.LEGION_BAOKU:
        return sold.has(
          `${value === '1' ? GameDataConfig.SHOP_TYPE_FACTION : GameDataConfig.SHOP_TYPE_TREASURE}:${item}`,
        );
      default:
        if (rewardsOfPanel.has(panel))
          return GIVEN_BY_RULES.has(Number(id)) || rewardsOfPanel.get(panel)!.has(Number(id));
        return !SHOP_OF_PANEL[panel] || Number(type) === 0 || sold.has(`${SHOP_OF_PANEL[panel]}:${item}`);
    }
  };
}

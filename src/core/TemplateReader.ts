import { Callback, type Fn } from '../engine/Callback';
import { loader } from '../engine/Loader';
import { report } from '../engine/report';
import { openZip, type ZipEntry } from '../engine/Zip';
import { attributeScope } from './attributeScope';
import { BadWords } from './BadWords';
import { GameDataConfig } from './GameDataConfig';
import { GameEventManager } from './GameEventManager';
import { GameEventType } from './GameEventType';
import { ManageBasis } from './ManageBasis';
import { parseTable, type Row, type Table } from './parseTable';
import { purchaseCost } from './purchaseCost';
import type { SettingId } from './settings';
import { splitList } from './splitList';
import { TableNames } from './TableNames';
import type { TableFiles } from './TableRows';
import type { TextId } from './texts';

/**
 * The type of a table's rows. If the table's name is only known at run time, the compiler does not check the fields.
 */
export type RowOf<N extends string> = string extends N
  ? Row
  : N extends keyof TableFiles
    ? TableFiles[N] & { _temSort_: number }
    : never;
/** A file of content/tables that its schema.json describes. Any other name does not compile. */
type TableFile<N extends string> = string extends N ? N : N extends keyof TableFiles ? N : keyof TableFiles;

type Key = string | number;
type Filter = Record<string, unknown>;

/** A place where the player can obtain an item. `dropData`: fields for the panel that opens there. */
type ItemSource = RowOf<typeof TableNames.DROPFROM> & { dropData: Record<string, string> };

/** `funid` of table rows that are skipped. */
const NO_FUNCTION = -1;
/** Type of rewards that are skills of troops. */
const TROOP_SKILL_REWARD = 11;
/** Milliseconds of one frame that parsing tables may take. */
const PARSE_SLICE_MS = 12;
/** Tables that differ between the two variants of the tutorial: the files for variant A and B. */
const VARIANTS: Record<string, [string, string]> = {
  [TableNames.GUIDE]: [TableNames.GUIDE_A, TableNames.GUIDE_B],
  [TableNames.FBCITY]: [TableNames.FBCITY_A, TableNames.FBCITY_B],
  [TableNames.FUNCTION_LV]: [TableNames.FUNCTION_LV_A, TableNames.FUNCTION_LV_B],
  [TableNames.USERLV]: [TableNames.USERLV_A, TableNames.USERLV_B],
  [TableNames.CONVERSATION]: [TableNames.CONVERSATION_A, TableNames.CONVERSATION_B],
};

/**
 * All tables of the game. Rows and lists are shared: copy them before you sort or change them. Rows with whole-number
 * keys come first, in ascending order. All other rows follow in the order of the file.
 */
export class TemplateReader extends TableNames {
  static readonly ZIP_template = 'data/template.zip';
  /** Tables by file name, each a record of rows by the first column. */
  static value: Record<string, Table> | null = null;
  static _objArr = new Map<string, unknown[]>();
  static badValW: BadWords | null = null;
  /** Shows the id in front of every text. */
  static showLangDebug = false;

  /** Values that `cached` has computed from the tables. */
  private static computed = new Map<string, unknown>();

  /** Opens the archive `ZIP_template`, which the loader has loaded. Does nothing if the tables are already open. */
  static initTemplate_zip(caller: object | null, complete: Fn): void {
    if (TemplateReader.value) return;
    TemplateReader.value = Object.create(null) as Record<string, Table>;
    const done = (count: number) => {
      console.debug(`zip载入表 完成 数量:${count}`);
      loader.remove(TemplateReader.ZIP_template);
      complete.call(caller);
    };
    openZip(loader.get(TemplateReader.ZIP_template) ?? new Uint8Array())
      .then((entries) => parseWhenRead(entries.filter((entry) => !entry.folder)))
      .then(done, (error) => {
        TemplateReader.value = null;
        report('the tables cannot be opened', error);
        complete.call(caller, error);
      });
  }

  /** Like `initTemplate_zip`, but reads the tables from single files that the loader has loaded. */
  static initTemplate(caller: object | null, complete: Fn): void {
    if (TemplateReader.value) return;
    TemplateReader.value = Object.create(null) as Record<string, Table>;
    for (const name of TemplateReader.FILE_DICT) {
      const file = loader.get(`data/${name}.json`);
      TemplateReader.value[name] = file
        ? parseTable(typeof file === 'string' ? file : JSON.stringify(file), name)
        : Object.create(null);
    }
    console.debug(`zip载入表 完成 数量:${TemplateReader.FILE_DICT.length}`);
    complete.call(caller);
  }

  /**
   * Replaces the tables that an update archive has under "data/". `complete` receives whether the archive could be
   * opened.
   */
  static updateTemplate_zip(url: string, complete: Callback): void {
    TemplateReader.replaceFrom(
      url,
      loader.get(url),
      complete,
      (entry) => entry.name.includes('data/') && entry.name.includes('.json'),
    );
  }

  /** Replaces the tables with all tables of the complete archive in `bytes`. */
  static updateTemplate_zipnew(url: string, bytes: Uint8Array, complete: Callback): void {
    TemplateReader.replaceFrom(url, bytes, complete, (entry) => !entry.folder);
  }

  /** Replaces the tables with the files of an archive for which `isTable` returns true. */
  private static replaceFrom(
    url: string,
    bytes: Uint8Array | null,
    complete: Callback,
    isTable: (entry: ZipEntry) => boolean,
  ): void {
    TemplateReader.value ??= Object.create(null) as Record<string, Table>;
    openZip(bytes ?? new Uint8Array())
      .then((entries) => replaceTables(entries.filter(isTable)))
      .then(
        (count) => {
          console.debug(`zip载入表 完成 数量:${count}`);
          // Lists and banned words that were read from the old tables are outdated.
          TemplateReader.forget();
          TemplateReader.initBadWord();
          return true;
        },
        (error) => {
          report(`the archive ${url} cannot be used`, error);
          return false;
        },
      )
      .then((success) => {
        loader.remove(url);
        complete.runWith(success);
      });
  }

  /** Drops all values that were computed from the old rows. Rows that callers hold do not change. */
  private static forget(): void {
    TemplateReader._objArr.clear();
    TemplateReader.computed.clear();
    TemplateReader.badValW = null;
    GameEventManager.event(GameEventType.TABLES_CHANGED);
  }

  /** Sets the tables directly, in the form of the archive's files. For tests and runs without a page. */
  static useTables(tables: Record<string, { key: string[]; data: unknown[][] }>): void {
    TemplateReader.value = Object.create(null) as Record<string, Table>;
    for (const [name, table] of Object.entries(tables))
      TemplateReader.value[name] = parseTable(JSON.stringify(table), name);
    TemplateReader.forget();
  }

  /**
   * The file name of a table. Five tables have an A and a B variant; the player's tutorial variant (`guideType`)
   * decides between them.
   */
  static formatTemplate(table: string): string {
    const variants = VARIANTS[table];
    return variants ? variants[GameDataConfig.guideType === 2 ? 1 : 0] : table;
  }

  static getTemplateById<N extends string>(table: TableFile<N>, id: Key | null | undefined): RowOf<N> | undefined {
    return TemplateReader.value?.[TemplateReader.formatTemplate(table)]?.[String(id)] as RowOf<N> | undefined;
  }

  /**
   * The rows of a table that apply now and whose fields equal the filter's values; 1 equals "1". The same table and
   * filter always give the same list object.
   */
  static getTemplateArray<N extends string>(table: TableFile<N>, filter?: Filter | null): RowOf<N>[] {
    const name = TemplateReader.formatTemplate(table);
    const cacheKey = cacheKeyOf(name, filter);
    const cachedList = TemplateReader._objArr.get(cacheKey);
    if (cachedList) return cachedList as RowOf<N>[];
    const rows = TemplateReader.value?.[name];
    if (!rows) return [];
    const conditions = Object.entries(filter ?? {});
    // `==`, because ids can be numbers or texts.
    const matches = (row: Row) => conditions.every(([field, value]) => row[field] == value);
    const list = Object.values(rows).filter((row) => matches(row) && TemplateReader.isFilterScopeTemplate(row, name));
    freeze(list);
    TemplateReader._objArr.set(cacheKey, list);
    return list as RowOf<N>[];
  }

  static getTemplateByTextField<N extends string>(table: TableFile<N>, field: string, value: unknown): RowOf<N>[] {
    return TemplateReader.getTemplateArray(table, { [field]: value });
  }

  /**
   * Whether a row applies now. Some tables have other rows during a season (a period in which four servers play against
   * each other). Features add a rule to `scopeRules` for each such table.
   */
  static isFilterScopeTemplate(row: Row, table: string): boolean {
    return TemplateReader.scopeRules.get(table)?.(row, !!ManageBasis.CrossServerLogic?.isCrossService()) ?? true;
  }

  static readonly scopeRules = new Map<string, (row: Row, season: boolean) => boolean>();

  /** Returns what `make` computes from the tables. It is computed again only after the tables have changed. */
  private static cached<T>(name: string, make: () => T): T {
    if (!TemplateReader.value) return make();
    let value = TemplateReader.computed.get(name) as T | undefined;
    if (value === undefined) TemplateReader.computed.set(name, (value = make()));
    return value;
  }

  /** Groups the rows of a table by the value of one field. */
  private static grouped<N extends string>(table: TableFile<N>, field: string): Map<string, RowOf<N>[]> {
    return TemplateReader.cached(`${table}.${field}`, () => {
      const groups = new Map<string, RowOf<N>[]>();
      for (const row of TemplateReader.getTemplateArray<N>(table)) {
        const key = String((row as Row)[field]);
        const group = groups.get(key);
        if (group) group.push(row);
        else groups.set(key, [row]);
      }
      return groups;
    });
  }

  /** The text with this id, with the values filled in. Empty if there is no such text. */
  static getLanguageById(id: TextId | string, values?: unknown[] | Key): string {
    const row = TemplateReader.getTemplateById(TemplateReader.LANGUAGE, id);
    const text = row ? row.name : '';
    const filled =
      values === undefined ? text : TemplateReader.formate2(text, Array.isArray(values) ? values : [values]);
    return TemplateReader.showLangDebug ? `${id}:${filled}` : filled;
  }

  static getLanguageById2(id: TextId | string, ...values: unknown[]): string {
    return TemplateReader.getLanguageById(id, values.length === 1 && Array.isArray(values[0]) ? values[0] : values);
  }

  /** Replaces {s1}, {s2} … and {c1} … with the values in order. A missing value gives an empty text. */
  static formate2(text: string, values: readonly unknown[]): string {
    return (text ?? '').replace(/\{[sc]?(\d+)\}/g, (_mark, place) => String(values[place - 1] ?? ''));
  }

  static getGameConfig(id: SettingId): string {
    return TemplateReader.getTemplateById(TemplateReader.GAMECONFIG, id)?.data ?? '';
  }

  static isNull(value: unknown): boolean {
    return value === undefined || value === null || value === '';
  }

  static getTempVertion(): string {
    const row = TemplateReader.getTemplateArray<string>(TemplateReader.VERSION)[0];
    return row ? String(Object.values(row)[0]) : '';
  }

  static getArraylength(map: object | null | undefined): number {
    return map ? Object.keys(map).length : 0;
  }

  static CopyObject<T>(value: T): T {
    return structuredClone(value);
  }

  /** The table that describes rewards of a type, or "" if there is none. */
  static getTemplateByRewardType(type: Key): string {
    switch (Number(type)) {
      case GameDataConfig.COST_TYPE_HORSE:
        return TemplateReader.HORSE;
      case GameDataConfig.COST_TYPE_TREASURE:
        return TemplateReader.TREASURE;
      case GameDataConfig.COST_TYPE_ITEM:
        return TemplateReader.ITEM;
      case GameDataConfig.COST_TYPE_HERO:
      case GameDataConfig.COST_TYPE_HERO_STAR:
        return TemplateReader.HERO;
      case GameDataConfig.COST_TYPE_SKILL:
      case GameDataConfig.COST_TYPE_TSKILLS:
        return TemplateReader.SKILL;
      case GameDataConfig.COST_TYPE_ASKILL:
        return TemplateReader.SKILLS;
      case GameDataConfig.COST_TYPE_ARMY:
        return TemplateReader.ARMY;
      case TROOP_SKILL_REWARD:
        return TemplateReader.ARMYSKILL;
      default:
        return '';
    }
  }

  /** A hero's row. With `potential`, it has the hero's values at that quality. */
  static getHeroTemplateById(id: Key, potential: Key = 0): RowOf<typeof TableNames.HERO> | undefined {
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    if (!row || !(Number(potential) > 0)) return row;
    const copy = TemplateReader.CopyObject(row);
    const valuesAtQuality = TemplateReader.getTemplateById(TemplateReader.HERO_QUALITY, `${potential}${id}`);
    if (valuesAtQuality) {
      const { force, inte, cmd, prop, sk } = valuesAtQuality as Row;
      copy.force = force;
      copy.inte = inte;
      copy.cmd = cmd;
      copy.prop = prop;
      copy.sk = sk;
      copy.potential = Number(potential);
    }
    return copy;
  }

  /**
   * Returns the rows of the table DropFrom that say where the player can obtain an item. `from` is the value `drop` of
   * the item's row. The list is new, so the caller may change it. Undefined if there are no rows.
   */
  static getDropFromById(from: Key): ItemSource[] | undefined {
    const sources = TemplateReader.cached('DropFromTMData', () => {
      const groups = new Map<string, ItemSource[]>();
      for (const row of TemplateReader.getTemplateArray(TemplateReader.DROPFROM)) {
        if (row.funid === NO_FUNCTION) continue;
        const key = String(row.from);
        groups.set(key, [...(groups.get(key) ?? []), { ...row, dropData: readPanelFields(row.pl_param ?? '') }]);
      }
      return groups;
    });
    return sources.get(String(from))?.slice();
  }

  /** The row of a technology (`parent`) at a level. */
  static getTechProgress(parent: Key, level: Key): RowOf<typeof TableNames.TECH_PROGRESS> | undefined {
    const keyOf = (technology: Key, lv: Key) => 10000 * Number(technology) + Number(lv);
    const levels = TemplateReader.cached('_TemProgressTMObj', () => {
      const rows = TemplateReader.getTemplateArray(TemplateReader.TECH_PROGRESS);
      return new Map(rows.map((row) => [keyOf(row.parent, row.lv), row] as const));
    });
    return levels.get(keyOf(parent, level));
  }

  /**
   * Removes the prefix or suffix that marks the kind of value from an attribute key, for example "Per" for percentages.
   */
  static changeType(key: string): string {
    const mark = GameDataConfig.PROPERTY_VALUE_TYPE_PERCENTAGE;
    if (!key) return key;
    if (key.endsWith(mark)) return key.slice(0, -mark.length);
    for (const start of [GameDataConfig.PROPERTY_VALUE_TYPE_DIF, GameDataConfig.PROPERTY_VALUE_TYPE_HERO]) {
      if (key.startsWith(start)) return key.slice(start.length);
    }
    return key;
  }

  /** The names or ids of all attributes by their key. Two tables list attributes; a key may be in only one of them. */
  private static attributes(field: 'name' | 'id'): Map<string, Key> {
    return TemplateReader.cached(`attributes.${field}`, () => {
      const found = new Map<string, Key>();
      for (const row of TemplateReader.getTemplateArray(TemplateReader.PROPERTY)) found.set(row.prop, row[field]);
      for (const row of TemplateReader.getTemplateArray(TemplateReader.PROPERTYS)) {
        if (found.get(row.source)) console.error(`PROPERTY与PROPERTYS 属性冲突:${row.source}`);
        else found.set(row.source, row[field]);
      }
      return found;
    });
  }

  static getPropertyToName(key: string): string {
    const prop = TemplateReader.changeType(key);
    const name = TemplateReader.attributes('name').get(prop);
    if (!name) console.error(`错误: getPropertyToName 输入prop:${prop}`);
    return String(name || '');
  }

  static getPropertyOfId(key: string): Key {
    const id = TemplateReader.attributes('id').get(key);
    if (!id) console.error(`错误: getPropertyOfId 输入prop:${key}`);
    return id || '';
  }

  /** Returns the name of the attribute in an entry "key_share_flat". The entry can also be only a key. */
  static getPropertyToNameEx(entry: string): string {
    const [key, share] = entry.split('_');
    // Some attributes have a name of their own for bonuses in per cent.
    const percentageName = Number(share)
      ? TemplateReader.attributes('name').get(key + GameDataConfig.PROPERTY_VALUE_TYPE_PERCENTAGE)
      : undefined;
    return String(percentageName || TemplateReader.getPropertyToName(key));
  }

  /**
   * The name of the job, country or sex that an attribute helps, followed by a space; '' if the attribute helps all
   * units. `kind` is the fourth field of an attribute text.
   */
  static getPropNameByType(kind: Key | undefined): string {
    const language = attributeScope(kind)?.language;
    return language ? `${TemplateReader.getLanguageById(language)} ` : '';
  }

  static getPropertyID(key: string): number {
    return Number(TemplateReader.attributes('id').get(TemplateReader.changeType(key)) ?? 0);
  }

  static getRankAwardArr(type: Key): RowOf<typeof TableNames.RANK_AWARD>[] | undefined {
    return TemplateReader.grouped(TemplateReader.RANK_AWARD, 'type').get(String(type));
  }

  static getRankAward(type: Key, rank: number): string {
    const row = TemplateReader.getRankAwardArr(type)?.find((one) => rank >= one.rankMin && rank <= one.rankMax);
    return row?.reward ?? '';
  }

  static getShopByType(type: Key): RowOf<typeof TableNames.SHOP>[] | undefined {
    return TemplateReader.grouped(TemplateReader.SHOP, 'type').get(String(type));
  }

  /** The items that a random box may contain. */
  static getRateBoxItemArray(box: Key): string[] | undefined {
    const itemsByBox = TemplateReader.cached('RateBoxMap', () => {
      const rowsByBox = TemplateReader.grouped(TemplateReader.RATE_BOX, 'box');
      return new Map([...rowsByBox].map(([id, rows]) => [id, rows.map((row) => row.item)]));
    });
    return itemsByBox.get(String(Number(box)));
  }

  static getLegionLevelById(skill: Key, level: Key): RowOf<typeof TableNames.FACTION_SKILL_LV> | undefined {
    return TemplateReader.getTemplateById(TemplateReader.FACTION_SKILL_LV, 100 * Number(skill) + Number(level));
  }

  static getBuildLevelById(building: Key, level: Key): RowOf<typeof TableNames.BUILD_LEVEL> | undefined {
    const levels = TemplateReader.grouped(TemplateReader.BUILD_LEVEL, 'bid').get(String(building));
    return levels?.find((row) => row.lv === Number(level));
  }

  static getCityOfficerLevelNextTemplateById(level: Key): RowOf<typeof TableNames.CITYOFFICERLEVEL> | undefined {
    const rows = TemplateReader.getTemplateArray(TemplateReader.CITYOFFICERLEVEL);
    return rows.find((row) => row.id > Number(level));
  }

  static getHeroStarById(star: Key): RowOf<typeof TableNames.HEROSTAR> | undefined {
    return TemplateReader.getTemplateById(TemplateReader.HEROSTAR, star);
  }

  static getMapConfig(place: Key): RowOf<typeof TableNames.BUILD_MAP_CONFIG> | undefined {
    return TemplateReader.getTemplateById(TemplateReader.BUILD_MAP_CONFIG, place);
  }

  static getHlMapDefineName(ground: string): string {
    return String(TemplateReader.getTemplateById<string>('HlMapDefine', ground)?.name ?? '');
  }

  static getFactionRaceReward(race: Key): RowOf<'FactionRaceReward'>[] {
    return TemplateReader.getTemplateArray('FactionRaceReward').filter((row) => row.race === Number(race));
  }

  /**
   * The head frame that a court position grants. The position's row names an item, and `data` of that item is the id of
   * the head frame.
   */
  static getHeadFrameTemplateByMinisterID(post: Key): RowOf<typeof TableNames.HEAD_FRAME> | undefined {
    const card = TemplateReader.getTemplateById(TemplateReader.MINISTER, post)?.item;
    return TemplateReader.getTemplateById(
      TemplateReader.HEAD_FRAME,
      TemplateReader.getTemplateById(TemplateReader.ITEM, card)?.data,
    );
  }

  /** The gold price of the next `count` attempts, after `bought` purchases. */
  static getPurchaseCost(battleType: Key, bought: number, count = 1): number {
    const prices = splitList(TemplateReader.getTemplateById(TemplateReader.PURCHASE, battleType)?.cost).map(Number);
    return purchaseCost(prices, bought, count);
  }

  /** Returns all rows of an activity, because no table limits its rows to a world level. */
  static filterTemplateArrayByWorldLv<T>(rows: readonly T[], _worldLevel: number): T[] {
    return rows.slice();
  }

  /**
   * Whether a battle can be skipped. `passPower` is the displayed power of a battle that the player has won,
   * `shownPower` that of this battle.
   */
  static isSkipCombat(_battleType: Key, passPower: number, shownPower: number): boolean {
    return passPower > 0 && shownPower <= passPower;
  }

  static initBadWord(): void {
    if (TemplateReader.badValW || !TemplateReader.value) return;
    const words = new BadWords();
    for (const row of TemplateReader.getTemplateArray(TemplateReader.DIRTY_WORDS)) words.add(row.txt);
    for (const row of TemplateReader.getTemplateArray(TemplateReader.DIRTY_WORDS_2)) words.add(row.txt, true);
    TemplateReader.badValW = words;
  }

  static filterDirtyWords(text: string): string {
    TemplateReader.initBadWord();
    return TemplateReader.badValW?.mask(text) ?? text;
  }

  static hasBadWord(text: string): boolean {
    TemplateReader.initBadWord();
    return TemplateReader.badValW?.has(text) ?? false;
  }
}

/** Reads "name:value,…" into an object. */
function readPanelFields(text: string): Record<string, string> {
  const fields: Record<string, string> = Object.create(null);
  for (const pair of text.split(',')) {
    const colon = pair.indexOf(':');
    if (colon > 0) fields[pair.slice(0, colon)] = pair.slice(colon + 1);
  }
  return fields;
}

/** Identifies the list of a table's rows for a filter. During a season, other rows apply. */
function cacheKeyOf(table: string, filter: Filter | null | undefined): string {
  const season = ManageBasis.CrossServerLogic;
  let key = season?.isCrossService() ? `SCOPE_${season.scopeType}_${table}` : table;
  if (filter) for (const field in filter) key += `${field}:${String(filter[field])}`;
  return key;
}

/** Freezes shared lists in development, so that code which changes one fails at that line. */
function freeze(list: object[]): void {
  if (!import.meta.env?.DEV) return;
  for (const row of list) Object.freeze(row);
  Object.freeze(list);
}

const tableOf = ({ name }: ZipEntry): string => name.replace('.json', '').replace('data/', '');

function parseEntry(entry: ZipEntry): Table | null {
  try {
    return parseTable(entry.text(), tableOf(entry));
  } catch (error) {
    report(`the table "${tableOf(entry)}" cannot be read`, error);
    return null;
  }
}

/**
 * Gives `TemplateReader.value` a getter for each table. The getter parses the table when it is first read, and then
 * replaces itself with the table. The login reads only few tables, so it need not wait for all.
 */
function parseWhenRead(entries: ZipEntry[]): number {
  const tables = TemplateReader.value!;
  for (const entry of entries) {
    const name = tableOf(entry);
    const replaceGetter = (table: Table) =>
      Object.defineProperty(tables, name, { value: table, enumerable: true, configurable: true, writable: true });
    const parseNow = () => {
      const table = parseEntry(entry) ?? (Object.create(null) as Table);
      replaceGetter(table);
      return table;
    };
    Object.defineProperty(tables, name, { get: parseNow, set: replaceGetter, enumerable: true, configurable: true });
  }
  return entries.length;
}

/** Parses tables in small portions, so that the game keeps drawing. A damaged table does not replace the old one. */
async function replaceTables(entries: ZipEntry[]): Promise<number> {
  let sliceStart = performance.now();
  for (const entry of entries) {
    const table = parseEntry(entry);
    if (table) TemplateReader.value![tableOf(entry)] = table;
    else TemplateReader.value![tableOf(entry)] ??= Object.create(null) as Table;
    const isSliceOver = performance.now() - sliceStart > PARSE_SLICE_MS;
    if (isSliceOver) {
      await new Promise((next) => setTimeout(next));
      sliceStart = performance.now();
    }
  }
  return entries.length;
}

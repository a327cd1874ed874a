/*
 * Runs the checks of the table tools on small made-up tables and source texts, so no content file
 * has to be changed to try a rule. The cases for single cells and links share one schema and one
 * helper, which puts the cell into an otherwise correct set of tables. The later cases build their
 * own tables. Most expectations compare the whole list of problems, so a check that reports too
 * much fails just like one that reports too little, and the order of the problems counts.
 */
import { expect, it } from 'vitest';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { Lesson } from '../../src/core/Lesson';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import type { TableSchema } from '../content/tables';
import { findOwnIds, lintIdsOfCode } from './codeIds';
import { lintItemSources } from './itemSources';
import { lintGoButtons } from './promises';
import { lintTables } from './tables';
import { findRepeatedIds, findTexts } from './texts';

/**
 * A type such as `id:ITEM` refers to a table by its key in this record, while problems name the
 * `file`. The rows that the cases pass in have to fit these columns, since a column that the
 * schema lacks is a problem of its own.
 */
const schema: Record<string, TableSchema> = {
  ITEM: {
    file: 'Item',
    key: 'id',
    columns: { id: { type: 'int' }, name: { type: 'language' }, nxt: { type: 'id:ITEM', none: [7] } },
  },
  LANGUAGE: { file: 'Language', key: 'id', columns: { id: { type: 'int' }, name: { type: 'text' } } },
  PROPERTY: { file: 'Property', key: 'prop', columns: { prop: { type: 'text' } } },
  SHOP: {
    file: 'Shop',
    key: 'id',
    columns: {
      id: { type: 'int' },
      item: { type: 'reward' },
      prop: { type: 'attribute' },
      open: { type: 'condition' },
      link: { type: 'link' },
      links: { type: 'groups', of: 'link' },
      pl_param: { type: 'pairs' },
      icon: { type: 'emblem' },
      paid: { type: 'int', format: '0, 1 or 2' },
      ids: { type: 'list', of: 'id:ITEM' },
    },
  },
};

/**
 * Everything except `cell` and `parameters` is correct here, so each problem comes from the cell
 * under test. The default `city:1` names a place, which a link such as `3:0` needs; without it the
 * good links would fail too.
 */
const shop = (column: string, cell: unknown, parameters = 'city:1') =>
  lintTables(
    {
      Language: { key: ['id', 'name'], data: [[5, 'Sword']] },
      Property: { key: ['prop'], data: [['atk'], ['def']] },
      Item: {
        key: ['id', 'name', 'nxt'],
        data: [
          [101, 5, ''],
          [102, 5, 101],
        ],
      },
      Shop: { key: ['id', column, 'pl_param'], data: [[1, cell, parameters]] },
    },
    schema,
  ).problems;

// An empty good cell marks a second bad case for the same column and also shows that the column
// may stay empty. `defPer_500` passes although Property has only `def`.
it.each([
  ['item', '3:101:5,4:1001:1|3:102:1', '3:101', 'is not a reward'],
  ['item', '', '3:999:1', 'names row 999 of ITEM'],
  ['prop', 'atk_0_12,defPer_500', 'atk', 'is not an attribute'],
  ['prop', '', 'def_0_5,luck_0_5', 'names the attribute "luck"'],
  ['open', 'fun:20201', 'level 5', 'is not a condition'],
  ['link', '2:340', 'bag', 'is not a link'],
  ['link', '-1', '2:341', 'there is no panel 341'],
  ['link', '3:0', '1:0', 'no link may lead to scene 1'],
  ['links', '-1:340|3:0', '3:0|1:0', 'no link may lead to scene 1'],
  ['icon', 'crossed-swords', 'crossed-sword', 'no emblem'],
  ['paid', 2, 3, 'is not 0, 1 or 2'],
  ['ids', '101,102', '101,9', 'ITEM has no row 9'],
])('%s may be %j, but not %j', (column, good, bad, problem) => {
  expect(shop(column, good)).toEqual([]);
  // The list has exactly one element, so a bad cell must not cause a second problem.
  expect(shop(column, bad)).toEqual([
    expect.stringMatching(new RegExp(`^content/tables/Shop.json, row 1, ${column}: .*${problem}`)),
  ]);
});

// In the last case the groups of the parameters belong to the links by position: `tab:1` goes with
// `-1:340`, which needs no place, and `city:2` with `3:0`. With `close:1` in the second group,
// `3:0` has no place.
it.each([
  ['3:0', 'close:1,cityOrMAX:99', 'close:1'],
  ['2:0', 'bd_next:1', ''],
  ['-1:340|3:0', 'tab:1|city:2', 'tab:1|close:1'],
])('a link to %s must name a place, as in %j', (link, good, bad) => {
  const column = link.includes('|') ? 'links' : 'link';
  expect(shop(column, link, good)).toEqual([]);
  expect(shop(column, link, bad)).toEqual([expect.stringContaining('names no place')]);
});

it('names the place of every other problem, and tables that do not exist yet', () => {
  const { problems, missing } = lintTables(
    {
      Item: {
        key: ['id', 'name', 'nme'],
        data: [
          [101, 5, 1],
          [101, 5],
        ],
      },
      Itm: { key: ['id'], data: [] },
    },
    schema,
  );
  // The second row is wrong in two ways, too short and with the key 101 again, and both are
  // reported.
  expect(problems).toEqual([
    'content/tables/Item.json: schema.json does not know the column "nme"',
    'content/tables/Item.json, row 101: 2 cells for 3 columns',
    'content/tables/Item.json, row 101: this key occurs twice',
    'content/tables/Itm.json: schema.json does not know this table',
  ]);
  // The names in Item refer to Language, so its absence is noted apart from the problems. Property
  // and Shop are absent too, but they are not listed.
  expect([...missing]).toEqual(['Language']);
});

it('finds missing texts of screens, and ids that several files write out', () => {
  const tables = {
    Language: {
      key: ['id', 'name'],
      data: [
        [100001, 'Sword'],
        [100002, 'Bow'],
        [100003, 'Axe'],
      ],
    },
    GameConfig: { key: ['id', 'data'], data: [[100002, '5']] },
  };
  expect(findTexts('Shop/A.xml', '<text text="@100001"/>\n<text text="@7"/>', tables)).toEqual([
    'Shop/A.xml:2: Language has no row 7',
  ]);
  const sources = {
    'src/core/texts.ts': '  SWORD: 100001,\n',
    'src/core/settings.ts': '  MOST_ARROWS: 100002,\n',
    'a.ts': 'const SWORD = 100001;\nconst BOW = 100002;\nconst AXE = 100003;\nprompt(100003);',
    'b.ts': 'prompt(100003);\nconst [SWORD, BOW] = [100001, 100002] as const;',
  };
  expect(findRepeatedIds(sources, tables)).toEqual([
    'a.ts:1: 100001 has the name Text.SWORD',
    'b.ts:2: give each id a line of its own',
    'b.ts:1: 100003 is also in a.ts:3; give it a name in src/core/texts.ts',
  ]);
});

it('finds missing rows that code uses, and ids that no check would find', () => {
  const steps = { key: ['step'], data: Object.values(Lesson).map((step) => [step]) };
  // `flatMap` removes one level of arrays, so `[[id]]` leaves a row with the single cell `id`.
  const effects = Object.entries(BattleConfig).flatMap(([name, id]) => (name.startsWith('EFF_') ? [[id]] : []));
  const tables = { Effect: { key: ['id'], data: effects }, Guide_A: steps, Guide_B: steps };
  expect(lintIdsOfCode(tables)).toEqual([]);
  expect(lintIdsOfCode({ ...tables, Effect: { key: ['id'], data: effects.filter(([id]) => id !== 80) } })).toEqual([
    'content/tables/Effect.json has no row 80, which the code uses (BattleConfig.EFF_CHEER)',
  ]);
  // The quoted number and the constant `STEP` are reported, but `EFF_CHEER` and the variable
  // `step` are not.
  expect(
    findOwnIds('a.ts', "playEffect(EFF_CHEER); playHomeEffect('183', at); x.RunGuide(STEP); RunGuide(step);"),
  ).toEqual([
    'a.ts: 183 belongs into BattleConfig, where its row is checked',
    'a.ts: STEP belongs into Lesson, where its row is checked',
  ]);
  const items = {
    key: ['id', 'btns', 'pl_id'],
    data: [
      [1, '1:enable', ''],
      [2, '1:enable,2:enable', ''],
      [3, '2:enable', '-1:340'],
    ],
  };
  // Row 1 has no button `2:`, and row 3 has one with a link, so only row 2 remains.
  expect(lintGoButtons({ Item: items })).toEqual([expect.stringContaining('row 2: its "Go" leads nowhere')]);
});

it('finds items without a source, and sources that do not give the item', () => {
  const shop = `-1:${PanelManageIdx.SHOP_DLG}`;
  const hunt = `4:${PanelManageIdx.RMAP_SHOW_EXPLORE}`;
  const tables = {
    Item: {
      key: ['id', 'name', 'type', 'drop'],
      data: [
        [30001, 'Sword', 2, 1],
        [30002, 'Bow', 2, 1],
        [30003, 'Axe', 2, 2],
        [500012, 'Steel', 17, 3],
        [500022, 'Hide', 17, 4],
      ],
    },
    DropFrom: {
      key: ['id', 'from', 'name', 'pl_id', 'pl_param'],
      data: [
        [7, 1, 'Market', shop, 'tab:8'],
        [8, 3, 'Beasts', hunt, 'itemId:-1,monsterLvS:5_10'],
        [9, 4, 'Beasts', hunt, 'itemId:-1,monsterLvS:5_10'],
      ],
    },
    HlMapElement: {
      key: ['id', 'data'],
      data: [
        [2005, '3:500011:3'],
        [2010, '3:500011:6,3:500021:3'],
      ],
    },
    Shop: { key: ['id', 'type', 'item', 'cost'], data: [[1, 8, '3:30001:1', '3:30002:5']] },
    Mission: { key: ['id', 'rewards'], data: [[1, '3:30003:1']] },
  };
  // The Bow occurs only in `cost`, which is a price and so no source. The Axe is a reward of
  // Mission, so only its unknown source 2 is wrong. For materials the simplest kind counts: Steel
  // 500012 becomes 500011, which both monsters drop, while Hide 500022 becomes 500021, which row
  // 2005 lacks. One monster without it is enough for a problem.
  expect(lintItemSources(tables)).toEqual([
    'content/tables/Item.json, row 30002 (Bow): no source gives it',
    'content/tables/Item.json, row 30002 (Bow), drop: "Market" (7) does not give it',
    'content/tables/Item.json, row 30003 (Axe), drop: DropFrom.json has no such source',
    'content/tables/Item.json, row 500022 (Hide), drop: "Beasts" (9) does not give it',
  ]);
});

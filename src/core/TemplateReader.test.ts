/*
 * Checks `TemplateReader` from the conversion of single cells to the exchange of whole archives.
 * Most tests work on small tables that are set directly before each test, while the archive tests
 * build real zip files in memory and pass them through the loader. The reader's tables, caches and
 * rules are static and therefore shared by all tests, so a test that changes the season, the rules
 * or the variant depends on a reset afterwards. The last test mainly concerns the compiler.
 */
import { zipSync, strToU8 } from 'fflate';
import { beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { Callback } from '../engine/Callback';
import { loader } from '../engine/Loader';
import { setReporter } from '../engine/report';
import { startHeadless, type World } from '../engine/testing/headless';
import { GameDataConfig } from './GameDataConfig';
import { ManageBasis } from './ManageBasis';
import { Setting } from './settings';
import { SysGameConfig } from './SysGameConfig';
import { TemplateReader } from './TemplateReader';
import { Text } from './texts';
import { partOf } from './testing/partOf';

/**
 * Builds the form of a table file: column names once in `key`, then one array of cells per row in
 * the same order.
 */
const table = (key: string, ...data: unknown[][]) => ({ key: key.split(' '), data });
/**
 * Texts go into the archive unchanged, so a test can include broken JSON. Other values are
 * serialised first.
 */
const archive = (files: Record<string, unknown>) =>
  zipSync(
    Object.fromEntries(
      Object.entries(files).map(([name, value]) => [
        name,
        strToU8(typeof value === 'string' ? value : JSON.stringify(value)),
      ]),
    ),
  );
let world: World;

beforeAll(() => {
  world = startHeadless();
  // Some tests supply damaged tables and archives on purpose. The empty reporter drops the reports
  // that these cause.
  setReporter(() => {});
});

beforeEach(() => {
  // Id 3 occurs twice, and whole-number ids are mixed with text ids, to test replacement and
  // order. `useTables` also clears the caches of the previous test.
  TemplateReader.useTables({
    Item: table(
      'id name type lv',
      [20, 'a', '1', 2],
      [3, 'b\\nc', 1, 2],
      ['b', 'x\\ny', 2, 0],
      ['a', 'y', '', 0],
      [3, 'last', 1, 2],
    ),
    UserLv_A: table('id', [1], [2]),
    UserLv_B: table('id', [1]),
    DirtyWords: table('id txt', [1, 'ab'], [2, 'xy'], [3, 'AV'], [4, 'Rogue']),
    DirtyWords2: table('id txt', [1, 'x'], [2, 'abd'], [3, 'knave']),
  });
  // Selects variant A again, because one test below switches to B and `useTables` does not reset
  // this.
  GameDataConfig.guideType = 0;
});

it('converts cells to the type of their column, also in numbered tables', () => {
  // Cells have the wrong type on purpose: a text as an id, a number as a name. `New` shows that
  // cells of a table without known column types stay as they are.
  TemplateReader.useTables({
    Item: table('id name type', ['7', 7, '12']),
    OpenRank_4: table('id tips name', ['1', '105012', 20]),
    New: table('id name', ['1', 2]),
  });
  const first = (name: string) => TemplateReader.getTemplateById(name, name === 'Item' ? 7 : 1);
  expect(first('Item')).toMatchObject({ id: 7, name: '7', type: 12 });
  expect(first('OpenRank_4')).toMatchObject({ id: 1, tips: 105012, name: '20' });
  expect(first('New')).toMatchObject({ id: '1', name: 2 });
});

describe('rows', () => {
  it('have whole-number keys first, and the last row with a key replaces earlier ones', () => {
    expect(TemplateReader.getTemplateArray('Item').map((row) => row.name)).toEqual(['last', 'a', 'x\ny', 'y']);
    // Positions count from 0, so 4 is the fifth row, the second one with id 3.
    expect(TemplateReader.getTemplateById('Item', '3')?._temSort_).toBe(4);
    expect([
      TemplateReader.getTemplateById('Item', '__proto__'),
      TemplateReader.getTemplateById('None' as string, 1),
      TemplateReader.getTemplateArray('None' as string),
    ]).toEqual([undefined, undefined, []]);
  });

  it('are found by numbers and texts alike; the same filter and season give the same list', () => {
    const found = TemplateReader.getTemplateArray('Item', { type: 1 });
    expect(found.map((row) => row.id)).toEqual([3, 20]);
    // `toBe` compares identity: the second call must return the cached list, not an equal new one.
    expect(TemplateReader.getTemplateArray('Item', { type: 1 })).toBe(found);
    const season = { on: false };
    ManageBasis.CrossServerLogic = partOf({ isCrossService: () => season.on, scopeType: 1 });
    // The rule lets all rows pass outside a season, so the list cached before it was added stays
    // correct.
    TemplateReader.scopeRules.set('Item', (row, running) => !running || row.id === 3);
    season.on = true;
    expect(TemplateReader.getTemplateArray('Item', { type: 1 }).map((row) => row.id)).toEqual([3]);
    season.on = false;
    // The season's list is cached under a key of its own, so the earlier list is still there
    // afterwards.
    expect(TemplateReader.getTemplateArray('Item', { type: 1 })).toBe(found);
    TemplateReader.scopeRules.clear();
  });

  it('come from the table variant of the player', () => {
    const rows = () => TemplateReader.getTemplateArray(TemplateReader.USERLV).length;
    expect(rows()).toBe(2);
    // No cache is cleared here. The new variant takes effect because the list is looked up by the
    // resolved file name.
    GameDataConfig.guideType = 2;
    expect(rows()).toBe(1);
  });
});

it('fills the places of a text in order, also if a value looks like a place', () => {
  // An inserted "{s1}" is not filled again, "$&" is not read as a replacement pattern, and the
  // missing third value leaves nothing.
  expect(TemplateReader.formate2('{s2} of {s1}{s3}', ['$&', '{s1}'])).toBe('{s1} of $&');
});

it.each([
  ['my abd 😀xy', 'my **d 😀**'],
  ['a rogue, a KNAVE', 'a *****, a *****'],
  // Short words are masked only in the listed spelling.
  ['text to have: AV, a b', 'text to have: **, a b'],
  ['', ''],
])('masks the listed words of "%s"', (text, masked) => {
  // `hasBadWord` must be true exactly when masking changes the text.
  expect([TemplateReader.filterDirtyWords(text), TemplateReader.hasBadWord(text)]).toEqual([masked, masked !== text]);
});

describe('archives', () => {
  it('are read at the start; a damaged table is empty', async () => {
    // Needed because `initTemplate_zip` returns at once while tables are open.
    TemplateReader.value = null;
    loader.set(
      TemplateReader.ZIP_template,
      archive({ 'Item.json': table('id name', [1, 'one']), 'Hero.json': '{broken' }),
    );
    let done = 0;
    await new Promise((ready) => TemplateReader.initTemplate_zip(null, () => ready(done++)));
    expect([done, TemplateReader.getTemplateById('Item', 1)?.name, TemplateReader.getTemplateArray('Hero')]).toEqual([
      1,
      'one',
      [],
    ]);
    // The tables are open now, so this call must not run its callback. Waiting for the world to
    // settle would reveal a late one.
    TemplateReader.initTemplate_zip(null, () => done++);
    await world.settle();
    expect(done).toBe(1);
  });

  it('replace only the tables that they contain; cached lists are renewed, and a damaged table changes nothing', async () => {
    // These reads fill the caches. Without them, the checks after the update could not detect
    // outdated values.
    expect([
      SysGameConfig.PLAYER_MAX_LV,
      TemplateReader.getTemplateArray('Item').length,
      TemplateReader.hasBadWord('zz'),
    ]).toEqual([2, 4, false]);
    const url = 'update/12.zip';
    const apply = (bytes: Uint8Array) =>
      new Promise((done) => {
        // Set anew for each call, because the reader removes the archive from the loader when it
        // is done.
        loader.set(url, bytes);
        TemplateReader.updateTemplate_zip(url, Callback.of(null, done));
      });
    expect(
      await apply(
        archive({
          'data/UserLv_A.json': table('id', [1], [2], [3]),
          'data/Item.json': '{"key":',
          'data/DirtyWords.json': table('id txt', [1, 'zz']),
          'readme.json': table('id', [1]),
        }),
      ),
    ).toBe(true);
    // Item keeps its 4 rows since its new file is damaged. "xy" has left DirtyWords but is still
    // found through "x" in DirtyWords2, which the archive does not contain.
    expect([
      SysGameConfig.PLAYER_MAX_LV,
      TemplateReader.getTemplateArray('Item').length,
      TemplateReader.hasBadWord('zz'),
      TemplateReader.hasBadWord('xy'),
    ]).toEqual([3, 4, true, true]);
    expect(TemplateReader.value).not.toHaveProperty('readme');
    expect(await apply(new Uint8Array([1, 2, 3]))).toBe(false);
  });
});

it('does not accept a setting as a text or a text as a setting, even if both have the same number', () => {
  expect(Text.FIGHT).toBe(Number(Setting.MOST_REFRESHES));
  // @ts-expect-error a setting is no text
  TemplateReader.getLanguageById(Setting.MOST_REFRESHES);
  // @ts-expect-error a text is no setting
  TemplateReader.getGameConfig(Text.FIGHT);
  // @ts-expect-error no table has this number
  TemplateReader.getLanguageById(105);
});

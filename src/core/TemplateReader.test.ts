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

const table = (key: string, ...data: unknown[][]) => ({ key: key.split(' '), data });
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
  setReporter(() => {});
});

beforeEach(() => {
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
  GameDataConfig.guideType = 0;
});

it('gives cells the type of their column, however a file writes them, in further tables of a kind too', () => {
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
  it('come by whole-number keys first, a later one in the place of an earlier', () => {
    expect(TemplateReader.getTemplateArray('Item').map((row) => row.name)).toEqual(['last', 'a', 'x\ny', 'y']);
    expect(TemplateReader.getTemplateById('Item', '3')?._temSort_).toBe(4);
    expect([
      TemplateReader.getTemplateById('Item', '__proto__'),
      TemplateReader.getTemplateById('None' as string, 1),
      TemplateReader.getTemplateArray('None' as string),
    ]).toEqual([undefined, undefined, []]);
  });

  it('are found by numbers and texts alike, as one shared list for each question and season', () => {
    const found = TemplateReader.getTemplateArray('Item', { type: 1 });
    expect(found.map((row) => row.id)).toEqual([3, 20]);
    expect(TemplateReader.getTemplateArray('Item', { type: 1 })).toBe(found);
    const season = { on: false };
    ManageBasis.CrossServerLogic = { isCrossService: () => season.on, scopeType: 1 } as never;
    TemplateReader.scopeRules.set('Item', (row, running) => !running || row.id === 3);
    season.on = true;
    expect(TemplateReader.getTemplateArray('Item', { type: 1 }).map((row) => row.id)).toEqual([3]);
    season.on = false;
    expect(TemplateReader.getTemplateArray('Item', { type: 1 })).toBe(found);
    TemplateReader.scopeRules.clear();
  });

  it('follow the variant of the player', () => {
    const rows = () => TemplateReader.getTemplateArray(TemplateReader.USERLV).length;
    expect(rows()).toBe(2);
    GameDataConfig.guideType = 2;
    expect(rows()).toBe(1);
  });
});

it('fills places in order, whatever the values hold', () => {
  expect(TemplateReader.formate2('{s2} of {s1}{s3}', ['$&', '{s1}'])).toBe('{s1} of $&');
});

it.each([
  ['my abd 😀xy', 'my **d 😀**'],
  ['a rogue, a KNAVE', 'a *****, a *****'],
  // Short words only as they are listed, and not what others cover.
  ['text to have: AV, a b', 'text to have: **, a b'],
  ['', ''],
])('masks the listed words of "%s"', (text, masked) => {
  expect([TemplateReader.filterDirtyWords(text), TemplateReader.hasBadWord(text)]).toEqual([masked, masked !== text]);
});

describe('archives', () => {
  it('give their tables at the start; a damaged one is an empty table', async () => {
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
    TemplateReader.initTemplate_zip(null, () => done++);
    await world.settle();
    expect(done).toBe(1);
  });

  it('replace just what they hold while the game runs; lists and limits are fresh, a damaged table stays as it was', async () => {
    expect([
      SysGameConfig.PLAYER_MAX_LV,
      TemplateReader.getTemplateArray('Item').length,
      TemplateReader.hasBadWord('zz'),
    ]).toEqual([2, 4, false]);
    const url = 'update/12.zip';
    const apply = (bytes: Uint8Array) =>
      new Promise((done) => {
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

it('keeps texts and settings apart, also where both tables have the number', () => {
  expect(Text.FIGHT).toBe(Number(Setting.MOST_REFRESHES));
  // @ts-expect-error a setting is no text
  TemplateReader.getLanguageById(Setting.MOST_REFRESHES);
  // @ts-expect-error a text is no setting
  TemplateReader.getGameConfig(Text.FIGHT);
  // @ts-expect-error no table has this number
  TemplateReader.getLanguageById(105);
});

/*
 * Checks how box items, reward entries and ownership marks are worked out, using small made-up
 * tables instead of the game's data. One setup step fills the template tables and replaces the
 * game logic classes, and all tests then read this shared state without changing it. Expected
 * titles such as "#105540" come from the made-up language table, so they show which text id was
 * chosen.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { table } from '../framework/testing/panels';
import { boxContents } from './boxContents';
import { ownership } from './ownership';
import { choiceSummary, sortEntries } from './rewardGrades';
import { partOf } from '../../core/testing/partOf';
import { HeroId } from '../../core/testing/ids';

/**
 * Taken outside `beforeAll`, because the `it.each` rows below build their strings while tests are
 * collected, before any hook runs.
 */
const { LEANDROS, ALDRIC } = HeroId;
beforeAll(() => {
  TemplateReader.useTables({
    Item: table(
      'id name quality type funid data',
      [1, 'Iron', 2, 2, 0, ''],
      [2, 'Silk', 4, 2, 0, ''],
      [3, 'Jade', 4, 2, 0, ''],
      [11, 'Soul A', 3, 7, 1, '1001:40'],
      [12, 'Soul B', 3, 7, 1, '1002:40'],
      [13, 'Stone', 3, 14, 1, `${LEANDROS}`],
      [14, 'Troop soul', 3, 12, 2, '101:10'],
    ),
    Hero: table('id name potential', [LEANDROS, 'Tsukiko', 5], [ALDRIC, 'Gavro', 3]),
    Army: table('id name quality potential', [101, 'Pikes', 2, 2]),
    RateBox: table('id box item', [1, 7, '3:1:5'], [2, 7, '3:2:1'], [3, 8, '3:11:1'], [4, 8, '3:12:1']),
    ChooseBox: table('id item', [5, '3:11:1,3:12:1'], [6, `4:${LEANDROS}:1`]),
    Language: table(
      'id name',
      ...[105433, 105539, 105540, 105541, 110182, 601827, 110134].map((id) => [id, `#${id}`]),
      [105542, 'Merge {s1}'],
    ),
  });
  // With `souls` false no hero may be shown. Kind 13 passes false, so its list becomes empty and
  // its page 8; kind 11 passes true and keeps one of the two souls in box 8.
  Object.assign(ManageBasis.classes, {
    HeroLogic: { getIsShowHero: (id: number, souls = true) => id === LEANDROS && souls },
    HeroData: { inst: { getHeroById: (id: number) => (id === LEANDROS ? {} : null) } },
    CampData: { inst: { getCamp: (id: number) => (id === 101 ? { uid: 0 } : null) } },
    BagData: { inst: { getItemNum: (id: number) => (id === 14 ? 1 : 0) } },
  });
});

describe('a box', () => {
  it.each<[string, number, string, unknown[]]>([
    ['random from rate boxes', 1, '7,8', ['#105540', '1', 4, true]],
    ['the same without counts', 2, '7', ['#105541', '2', 2, false]],
    ['a choice', 3, '5', ['#110182', '3', 2, true]],
    ['fixed things and further choices', 5, '3:1:1|5,6', ['#110134', '5', 3, true]],
    ['only heroes that may be shown', 11, '8', ['#105540', '1', 1, true]],
    ['a choice whose heroes are all hidden', 13, '5', ['#110182', 8, 0, true]],
    ['everything', 101, '3:1:1,3:2:1', ['#105539', '101', 2, true]],
    ['pieces to merge', 108, '30,3:2:1', ['Merge 30', '108', 1, true]],
    ['another thing', 42, '3:1:1', ['#105433', 0, 1, true]],
  ])('holds %s', (_name, funid, data, expected) => {
    // Entries and choice boxes are counted together: "3:1:1|5,6" gives one fixed reward and two
    // choice boxes, so 3.
    const { title, page, entries, choiceBoxes: choices, showsCounts: counts } = boxContents(partOf({ funid, data }));
    expect([title, page, entries.length + choices.length, counts]).toEqual(expected);
  });
});

// Items 2 and 3 share quality 4, and the two input orders present them in opposite order, so a
// sort that merely keeps ties as they came would fail.
it('sorts entries by kind, then by quality', () => {
  const wanted = ['3:2:1', '3:3:1', '3:1:9', `4:${LEANDROS}:1`, `4:${ALDRIC}:1`, '13:101:1', '7:5:1'];
  for (const order of [
    [6, 5, 4, 3, 2, 1, 0],
    [3, 0, 5, 1, 6, 2, 4],
  ])
    expect(sortEntries(order.map((i) => wanted[i]))).toEqual(wanted);
});

// Box 404 has no row, which must give grade 1 and no names.
it('returns the names and the highest quality of the choices', () => {
  expect(choiceSummary(6)).toEqual({ grade: 6, names: expect.stringMatching(/^\[color=#\w+\]Tsukiko\[\/color\]$/) });
  expect(choiceSummary(404)).toEqual({ grade: 1, names: '' });
});

// Item 999 has no row and must count as unmarked.
it.each([
  [`4:${LEANDROS}:1`, 2, false],
  [`4:${ALDRIC}:1`, 1, false],
  ['13:101:1', 1, false],
  ['3:11:1', 2, false],
  ['3:12:1', 1, false],
  ['3:14:1', 2, false],
  ['3:13:1', 0, true],
  ['3:1:1', 0, false],
  ['3:999:1', 0, false],
])('%s is marked %i', (entry, state, stone) => {
  expect(ownership(entry)).toEqual({ mark: state, isStoneOfOwnHero: stone });
});

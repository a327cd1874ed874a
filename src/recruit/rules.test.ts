/*
 * Checks the rules of the tavern as plain functions, without windows or a server. The pool tests
 * read tables from `content/tables`, so an edit of those tables can fail a test although no code
 * has changed. `rows` loads one table, `tables` narrows the heroes to a small part, and `player`
 * describes the person for whom pools and wish boxes are worked out. The other tests write their
 * small inputs in place, and the last one compares the calls that `RevealOrder` makes with a log.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { HeroId } from '../core/testing/ids';
import { Choice, wishBoxes } from './wishBoxes';
import { emptySlot, openSlots, readWishes, wishText } from './savedWishes';
import { leftOfPeriod, leftOfSteps, missingPrice } from './poolRules';
import { poolEntries, type PoolPlayer, type PoolTables } from './poolEntries';
import { type PreviewEntry, previewRows } from './previewRules';
import { startTab } from './tavernTabs';
import { PubTab } from './PubTab';
import { RevealOrder } from './revealOrder';
import { Added, addWish, applyLineUp, type Draft } from './wishRules';

const { ALDRIC, SORCHA, KENJI, GAVRO, YUAN_LI, WEI_LAN, BRANNOC, RAGNHILD, RASHAD, FARROKH, ZAHIRA, SIGRUN } = HeroId;
/**
 * Turns a table, stored as column names in `key` and one array of cells per row, into objects. The
 * path is relative to the working directory. The cast to `never[]` fits every table type, so the
 * compiler does not notice a renamed column.
 */
function rows(name: string): Record<string, unknown>[] {
  const { key, data } = JSON.parse(readFileSync(`content/tables/${name}.json`, 'utf8')) as {
    key: string[];
    data: unknown[][];
  };
  return data.map((cells) => Object.fromEntries(key.map((column, i) => [column, cells[i]]))) as never[];
}

/** A part of the heroes is enough to test the contents of a pool. */
const isEarly = (hero: unknown) => Number(hero) < 1100;
const tables: PoolTables = {
  shown: rows('RateShow').filter(
    ({ item }) => !String(item).startsWith('4:') || isEarly(String(item).split(':')[1]),
  ) as never,
  wishes: rows('WishBox').filter(({ item }) => isEarly(item)) as never,
  godWishes: rows('RateGod') as never,
  candidates: [RASHAD, FARROKH, ZAHIRA],
  // The two lookups are fixed: no item has a template, and each troop type belongs to SORCHA.
  item: () => undefined,
  heroOfTroop: () => SORCHA,
};
/**
 * A player at the start: recruit level 1, no city, no units. `more` is spread last so that a test
 * names only what differs.
 */
const player = (more: Partial<PoolPlayer> = {}): PoolPlayer => ({
  recruitLevel: 1,
  clearedCities: 0,
  optional: [],
  hasHero: () => false,
  hasTroop: () => false,
  ...more,
});

it('counts the draws until a guaranteed reward, never 0', () => {
  // The first guarantee comes at 30 draws, then one every 50: 30 + 50 = 80. On reaching a step the
  // full distance to the next one is returned, so 80 gives 50 and 81 gives 49.
  expect([0, 29, 30, 79, 80, 81].map((total) => leftOfSteps(total, '30,50'))).toEqual([30, 1, 50, 1, 50, 49]);
  expect([0, 9, 20].map((total) => leftOfPeriod(total, 10))).toEqual([10, 1, 10]);
});

// Only draws that are not held are paid: 7 × 200 = 1400. The rate of 90 percent has no effect
// there, but applies when all ten are bought: 1800. The first of the day takes 200 - 100 = 100 off
// the total after the rate, hence 1700 and not 1710.
it.each([
  ['one, the first of the day', { need: 1, held: 0, firsts: 1 }, 100],
  ['one', { need: 1, held: 0 }, 200],
  ['one that is covered', { need: 1, held: 1, firsts: 1 }, 0],
  ['ten with three held', { need: 10, held: 3, rate: 90 }, 1400],
  ['ten with three held, the first of the day', { need: 10, held: 3, rate: 90, firsts: 1 }, 1300],
  ['ten at a better rate', { need: 10, held: 0, rate: 90 }, 1800],
  ['ten at a better rate, the first of the day', { need: 10, held: 0, rate: 90, firsts: 1 }, 1700],
])('prices %s', (_what, terms, price) => expect(missingPrice({ price: 200, firstPrice: 100, ...terms })).toBe(price));

it('fills pools by city, recruit level, choice and card of the season', () => {
  // Reduces a pool to hero ids in their order, with a minus sign for a locked hero.
  const heroes = (who: PoolPlayer) =>
    poolEntries(tables, who, 1)
      .filter(({ item }) => item.startsWith('4:'))
      .map(({ item, locked }) => Number(item.split(':')[1]) * (locked ? -1 : 1));
  expect(heroes(player())).toEqual([BRANNOC, SIGRUN, GAVRO, -YUAN_LI, WEI_LAN, ALDRIC, SORCHA, KENJI]);
  expect(heroes(player({ recruitLevel: 4, clearedCities: 2, optional: [FARROKH] }))).toEqual([
    FARROKH,
    BRANNOC,
    RAGNHILD,
    SIGRUN,
    GAVRO,
    YUAN_LI,
    WEI_LAN,
    ALDRIC,
    SORCHA,
    KENJI,
  ]);
  // Three rows that differ only in item and season: `4:01:1` for season 0, `4:11:1` for 101 and
  // `4:21:1` for 102. With 101 as the card of the season, the rows of 0 and 101 remain.
  const shown = [0, 101, 102].map((Season, i) => ({
    ...tables.shown[0],
    item: `4:${i}1:1`,
    type: 4,
    unlock: 0,
    lv: 0,
    Season,
  }));
  expect(poolEntries({ ...tables, shown }, player(), 4, 101).map(({ item }) => item)).toEqual(['4:01:1', '4:11:1']);
});

it('offers wishes by box, and ignores empty slots without candidates', () => {
  const boxes = (who: PoolPlayer, choice?: Choice) => wishBoxes(tables, who, PubTab.Senior, choice)!;
  expect(boxes(player())).toEqual(
    new Map([
      [1, [BRANNOC, SIGRUN]],
      [2, [GAVRO, WEI_LAN]],
    ]),
  );
  // Box 3 offers the candidates that the player has not chosen yet, so FARROKH is missing here.
  expect(boxes(player({ recruitLevel: 4, optional: [FARROKH] }), Choice.NOT_CHOSEN_YET).get(3)).toEqual([
    RASHAD,
    ZAHIRA,
  ]);
  // A threshold counts as soon as it is reached: 10 draws open one slot, 59 open two. At 100 no
  // threshold is left above the total, and all four are open.
  expect([0, 9, 10, 59, 100].map((total) => openSlots(PubTab.Senior, total, '10,30,60,100'))).toEqual([0, 0, 1, 2, 4]);
  const empty = (...ids: number[]) => emptySlot(ids, 4, PubTab.Senior, boxes(player()));
  // In the second list only the SSS slot is empty. This player has candidates in boxes 1 and 2
  // alone, so that slot is skipped and the result is -1.
  expect([empty(GAVRO, 0, BRANNOC), empty(GAVRO, SIGRUN, BRANNOC, 0)]).toEqual([1, -1]);
});

it('reads wishes from a short text, and ignores invalid slots', () => {
  // Slots -1 and 99999999999 are outside 0 to 9 and are dropped. Slot 1 is absent from the text
  // but must become an empty wish, because the index in the list is the slot.
  const wishes = readWishes('0:1023:1,2:3025:0,-1:5:0,99999999999:5:0');
  expect(wishes).toEqual([
    { id: SIGRUN, state: 1 },
    { id: 0, state: 0 },
    { id: 3025, state: 0 },
  ]);
  expect(wishText(wishes)).toBe('0:1023:1,2:3025:0');
});

it('puts a selection into an empty slot, otherwise replaces the last one of its grade', () => {
  // Slot 0 has state 1 and cannot change. Wishes 1 and 2 fill slots 1 and 2, then 3 replaces 2.
  // Grade S has only the fixed slot, and the fourth slot, for SSS, is not in this draft.
  const draft: Draft = { m_aryWishHero: [0, 0, 0], states: [1, 0, 0], m_selectSSIdx: 1 };
  for (const id of [1, 2, 3]) expect(addWish(draft, PubTab.Senior, 'ss', id)).toBe(Added.Done);
  expect(draft.m_aryWishHero).toEqual([0, 1, 3]);
  expect([addWish(draft, PubTab.Senior, 's', 4), addWish(draft, PubTab.Senior, 'sss', 5)]).toEqual([
    Added.Fixed,
    Added.Closed,
  ]);
  const boxes = new Map([
    [2, [4]],
    [1, [6, 7]],
    [3, [8]],
  ]);
  // The call must stand before the list in this array, as elements are evaluated from left to
  // right. Hero 4 finds its slot fixed, 7 goes to slot 1, and 8 belongs to box 3, which has no
  // slot here. The earlier wishes 1 and 3 are gone.
  expect([applyLineUp(draft, [4], [7, 8], boxes), draft.m_aryWishHero]).toEqual([true, [0, 7, 0]]);
  const withBest: Draft = { m_aryWishHero: [0, 0, 0, 8], states: [0, 0, 0, 0], m_selectSSIdx: 1 };
  applyLineUp(withBest, [4], [6, 7], boxes);
  // The line-up names no hero of box 3, so the wish in the SSS slot stays.
  expect(withBest.m_aryWishHero).toEqual([4, 6, 7, 8]);
});

it('allows wishes for all units that a pool contains, so that the recommended wishes can all be drawn', () => {
  const all: PoolTables = { ...tables, shown: rows('RateShow') as never, wishes: rows('WishBox') as never };
  for (const clearedCities of [0, 5, 11]) {
    const who = player({ recruitLevel: 3, clearedCities });
    // Only unlocked entries count as drawable; a wish for a locked hero could not come true.
    const drawn = new Set(poolEntries(all, who, 1).flatMap(({ item, locked }) => (locked ? [] : [item])));
    const boxes = wishBoxes(all, who, PubTab.Senior)!;
    // The item is part of both compared lists so that a failure names it.
    for (const { box, item } of all.wishes)
      if (box <= 2) expect([item, !!boxes.get(box)?.includes(item)]).toEqual([item, drawn.has(`4:${item}:1`)]);
  }
  const gods = wishBoxes(all, player(), PubTab.God)!;
  const inPool = poolEntries(all, player(), 3).flatMap(({ item }) =>
    item.startsWith('4:') ? Number(item.split(':')[1]) : [],
  );
  // `sort` without a comparison orders numbers as text, which is enough here because both sides
  // use it.
  expect([...gods.values()].flat().sort()).toEqual(inPool.sort());
  const heroes = (box: number) =>
    wishBoxes(all, player({ recruitLevel: 3, clearedCities: 5 }), PubTab.Senior)!.get(box)!;
  for (const { heroid } of rows('LineupRecommend').filter(({ type }) => type === 4)) {
    const ids = String(heroid).split(',').map(Number);
    // Each recommended line-up must fill the senior pool exactly: two heroes of box 1 and one of
    // box 2.
    expect([1, 2].map((box) => ids.filter((id) => heroes(box).includes(id)).length)).toEqual([2, 1]);
  }
});

// A record wins over `preferEvent`, and its `tab` wins over its `param`. A place that does not
// exist leads to the first tab, not to the event.
it.each([
  ['the event of the limited hero', null, true, 2],
  ['heroes while the tutorial runs', null, false, 0],
  ['a place', { param: 'tab_1' }, true, 1],
  ['no place that there is', { param: 'tab_7' }, true, 0],
  ['an event by its id', { param: 'tab_1', tab: 900 }, true, 3],
  ['an event by its kind', { defineId: 65 }, false, 3],
])('opens with %s', (_what, record, preferEvent, tab) => {
  const event = (kind: number, activityId: number, id: number) => ({
    kind,
    activity: { activityId, temActivityDefine: { id } } as never,
  });
  const tabs = [
    { kind: 0, activity: null },
    { kind: 1, activity: null },
    event(ActivityDefineType.HERORECUIT, 800, 137),
    event(ActivityDefineType.PUB_GOD, 900, 65),
  ];
  expect(startTab(tabs, record, preferEvent)).toBe(tab);
});

it('lists a pool by grade, whatever the order of its entries', () => {
  const unit = (id: number, grade: number, more: Partial<PreviewEntry> = {}): PreviewEntry => ({
    item: `4:${id}:1`,
    isUnit: true,
    grade,
    star: 1,
    id,
    isFeatured: false,
    lockedBy: 0,
    ...more,
  });
  const entries = [
    unit(1, 4),
    unit(2, 6),
    unit(3, 4, { lockedBy: 5 }),
    unit(4, 4, { lockedBy: 2 }),
    unit(5, 3, { isUnit: false }),
    unit(6, 5, { isFeatured: true }),
  ];
  for (const order of [entries, [...entries].reverse()]) {
    const shown = previewRows(order, true, 2).map((row) =>
      'title' in row ? `grade ${row.title}` : row.entries.map(({ id }) => id).join(),
    );
    // Grades 5 and 6 share a heading, with the featured unit first. In grade 4 the locked units
    // lead, by rising `lockedBy`, and rows break after two entries. What is not a unit comes last,
    // under 0.
    expect(shown).toEqual(['grade 5', '6,2', 'grade 4', '4,3', '1', 'grade 0', '5']);
  }
});

it('shows cards of new units one after the other, and calls `end` once', () => {
  const log: string[] = [];
  const order = new RevealOrder(3, {
    reveal: (entry) => log.push(`show ${entry}`),
    // `push` returns the new length, so this reports that the window has opened.
    openCard: (entry) => log.push(`card ${entry}`) > 0,
    end: () => log.push('end'),
  });
  order.tick();
  order.tick();
  order.introduce(0);
  order.introduce(1);
  order.animationEnded();
  order.animationEnded();
  // Does nothing, since card 0 is open and card 1 waits.
  order.tick();
  expect(log).toEqual(['show 0', 'show 1', 'card 0']);
  order.cardClosed();
  order.cardClosed();
  order.tick();
  order.introduce(2);
  // All entries are shown and no animation runs, yet `end` must wait for card 2 to close.
  order.animationEnded();
  expect(log.slice(3)).toEqual(['card 1', 'show 2', 'card 2']);
  order.cardClosed();
  // Another tick after the end must not call `end` again.
  order.tick();
  expect(log.slice(6)).toEqual(['end']);
});

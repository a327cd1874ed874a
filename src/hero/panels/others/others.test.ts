/*
 * Opens the panel of another player's troops without a screen, feeds it made-up server messages
 * and checks what its list of sections shows. `sections` does the opening and counting, and the
 * tests that also look at single rows call it first and then read the open panel. They share one
 * `world` and never close the panel, so each opening also has to replace what the test before it
 * left there. The last test needs no panel and calls `bonusesOf` directly.
 */
import { beforeAll, expect, it } from 'vitest';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import type { World } from '../../../engine/testing/headless';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { decode } from '../../../proto/Proto';
import type { Page } from '../../../ui/framework/Page';
import { childAt, loadPanelCode, rowOf, startPanels, viewOf } from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import '../register';
import { bonusesOf } from './equipmentBonuses';

let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  Object.assign(ManageBasis, {
    DataStatistics: { OpenPanel: () => {}, ClosePanel: () => {} },
    SdkProcess: { sdkInterceptPanel: () => false },
  });
});

/**
 * Decoding zero bytes gives a message with default values in every field, so only the fields that
 * matter here are set. The tests copy `piece` and `suit` instead of changing them, because they
 * share both.
 */
const piece = Object.assign(decode('ProtoSmithy.Equipment', new Uint8Array()), { itemId: 430011, equipUid: 1, tab: 1 });
const suit = Object.assign(decode('ProtoSmithy.QuickEquip', new Uint8Array()), { suitId: 1, equips: { 1: piece } });
const SOLDIER = { soldierId: 101, lv: 30, star: 4, skills: [12101], propvalue: [820n] };

/** Counts the sections below the first one: those with bonuses, and those with a note that there are none. */
function sections(fields: object): [filled: number, empty: number] {
  const resp = Object.assign(decode('ProtoBarracks.SoldierInfo', new Uint8Array()), SOLDIER);
  // `fields` is spread last, so a test can replace `resp` or `PropKey` as well as add data.
  openPanel(Idx.CAMP_DETAIL_SEE, { resp, PropKey: ['atk'], ...fields });
  world.advance(50);
  const [, ...rows] = childAt(viewOf(Idx.CAMP_DETAIL_SEE), 'list_info').children.filter(({ visible }) => visible);
  const empty = rows.filter((row) => {
    // Each row must hold exactly one page. A second one would be left over from an earlier
    // opening.
    const [page, ...others] = (row as UiComponent).children as Page[];
    expect(others, 'sections of the previous player').toEqual([]);
    // A page without this note yields undefined and so counts as filled.
    return page.m_comBase.findChild('text_noprop1')?.effectivelyVisible;
  }).length;
  return [rows.length - empty, empty];
}

// The numbers of a case add up to the sections shown: 14 at level 40, but 6 at level 5. The second
// case supplies a suit and two texts, yet only one section is filled at that level.
it.each([
  [
    'all sections for which he has something',
    { playerlv: 40, equipInfo: [suit], detailData: { 5: 'atk:9', 15: '302', 16: '2:atk_0_5' } },
    [4, 10],
  ],
  [
    'only the sections that his level opens',
    { playerlv: 5, equipInfo: [suit], detailData: { 5: 'atk:9', 15: '302' } },
    [1, 5],
  ],
  ['a note in every empty section', { playerlv: 40, equipInfo: [], detailData: {} }, [0, 14]],
])("shows another player's troops with %s", (_, fields, expected) => {
  expect(sections(fields)).toEqual(expected);
});

it("shows another player's attributes that are sent by name", () => {
  const resp = Object.assign(decode('ProtoBarracks.SoldierInfo', new Uint8Array()), SOLDIER, {
    propvalue: [],
    prop: { atk: 820n },
    propS: { def: 77 },
  });
  // A suit with a gem but no pieces still fills its section. The beast 999 has no template row, so
  // `show` returns false and its section counts as empty, which gives 1 and 13.
  const gems = Object.assign({}, suit, { equips: {}, stoneIds: { 1: 1 } });
  const mountInfo = Object.assign(decode('ProtoHero.OtherPlayerMountInfo', new Uint8Array()), { selMountId: 999 });
  expect(sections({ resp, InterPropKey: [], playerlv: 40, equipInfo: [gems], mountInfo })).toEqual([1, 13]);
  const [first] = childAt<UiList<UiComponent>>(viewOf(Idx.CAMP_DETAIL_SEE), 'list_info').children as UiComponent[];
  const list = childAt<UiList<UiComponent>>((first.children[0] as Page).m_comBase, 'lst_prop');
  expect(list.children.map((row) => childAt(row as UiComponent, 'text_prop').text)).toEqual(['820', '77']);
});

it("shows the grades of another player's skills, and none for locked skills", () => {
  const grades = (skills: number[]) => {
    sections({ resp: Object.assign(decode('ProtoBarracks.SoldierInfo', new Uint8Array()), SOLDIER, { skills }) });
    const [first] = childAt<UiList<UiComponent>>(viewOf(Idx.CAMP_DETAIL_SEE), 'list_info').children as UiComponent[];
    const list = childAt<UiList<UiComponent>>((first.children[0] as Page).m_comBase, 'lst_skill');
    return list.children.map((slot) => childAt(slot as UiComponent, 'text_quality').text);
  };
  // The same skill id shows A in the first place and SS in the second. The second call has fewer
  // skills, so it also proves that the SS drawn before is cleared.
  expect([grades([12102, 12102]), grades([12101])]).toEqual([
    ['A', 'SS', '', '', ''],
    ['A', '', '', '', ''],
  ]);
});

it('moves the sections below the equipment when a suit with more pieces is selected', () => {
  // Keys are places, which count from 1, so the three pieces fill places 1 to 3.
  const worn = [430011, 430012, 430013].map((itemId, i) => [i + 1, { ...piece, itemId }]);
  const fuller = Object.assign({}, suit, { suitId: 2, equips: Object.fromEntries(worn) });
  sections({ playerlv: 40, equipInfo: [suit, fuller], detailData: {} });
  const list = childAt<UiList<UiComponent>>(viewOf(Idx.CAMP_DETAIL_SEE), 'list_info');
  const rows = list.children as UiComponent[];
  const equipment = rows.findIndex((row) => (row.children[0] as Page).m_comBase.findChild('list_tab'));
  const height = () => rows[equipment].height;
  const before = height();
  // The tab has to be in view before it can be tapped.
  list.scrollToView(equipment);
  const page = (rows[equipment].children[0] as Page).m_comBase;
  world.tap(rowOf(page, 'list_tab', 1));
  world.advance(50);
  expect(height()).toBeGreaterThan(before);
  // The next row must start at or below the new end of the equipment, or the two would overlap.
  expect(rows[equipment + 1].y).toBeGreaterThanOrEqual(rows[equipment].y + height());
});

it('a bonus of a set is active in one suit only: where it is best, else in the first', () => {
  const wearing = (suitId: number, ...items: number[]) =>
    Object.assign(decode('ProtoSmithy.QuickEquip', new Uint8Array()), {
      suitId,
      equips: Object.fromEntries(items.map((itemId, i) => [i + 1, { ...piece, itemId }])),
    });
  const counting = (...suits: ReturnType<typeof wearing>[]) =>
    bonusesOf(suits).flatMap(({ num, suitId, isActive }) => (isActive ? [[suitId, num]] : []));
  const plain = [430011, 430012];
  const better = [440011, 440012];
  expect(counting(wearing(1, ...plain), wearing(2, ...plain))).toEqual([[1, 2]]);
  // One entry is expected because both pairs belong to the same set: with different sets, both
  // bonuses would be active.
  expect(counting(wearing(1, ...plain), wearing(2, ...better))).toEqual([[2, 2]]);
});

/*
 * Checks how the level page of heroes, and in the last test that of troop types, reacts to taps
 * and replies. A tap goes through the page to a recorded connection, which collects requests in
 * `sent`; `answer` then plays the server, changes the hero and gives the page its data again.
 * Panels that the page asks for leave their item in `sources`, and `world.advance` moves the
 * animations on. The tests share these arrays and the book counts, so `beforeEach` resets them and
 * makes a new page.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { ManageBasis } from '../../../core/ManageBasis';
import { Requests } from '../../../core/Requests';
import { SysGameConfig } from '../../../core/SysGameConfig';
import type { World } from '../../../engine/testing/headless';
import { Tween } from '../../../engine/Tween';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { PanelManage } from '../../../ui/framework/PanelManage';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { childAt, rowOf, startPanels } from '../../../ui/framework/testing/panels';
import type { MessageBoxData } from '../../../ui/widgets/MessageBoxData';
import '../../../ui/widgets/register';
import { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import '../../register';
import { HeroInfoUI_UP } from '../hero/HeroInfoUI_UP';
import { CampUI_UP } from '../troop/CampUI_UP';
import { WorldMapData } from '../../../worldmap/WorldMapData';
import { connection, sent } from '../../../core/testing/sentRequests';
import { HeroId } from '../../../core/testing/ids';

const { LEANDROS, ALDRIC } = HeroId;
Object.assign(ManageBasis.classes, { WorldMapData });

const { ProtoHero_HeroUseItemUpLvReq: RAISE, ProtoBarracks_BarracksUpgradeSoldierReq: RAISE_TROOPS } = Proto.API;
const [BOOK, , , RAREST] = SysGameConfig.LV_UP_ITEM_ID;
const EXPERIENCE = GameDataConfig.RESOURCE_ID_EXP;
/**
 * Stands for a refusal: `answer` applies a new level only with code 1.
 */
const REFUSED = 7;
const TOP = 40;

let world: World;
let page: HeroInfoUI_UP;
let books = 0;
let rarest = 0;
const sources: unknown[] = [];
const sound = vi.spyOn(QF_SoundManager, 'playOtherSound').mockImplementation(() => {});

const viewOf = (of: object) => (of as { view: UiOf<'Hero3/HeroInfoUI_Up'> }).view;
/**
 * Blue asks for one level, yellow for as many as possible. Heroes send this as `mode` 0 and 1.
 */
const press = (name: 'btn_blue' | 'btn_yellow', of: object = page) => viewOf(of).getChild(name).dispatch('click');
const levelShown = () => viewOf(page).getChild('text_lv').text;
const isRising = (of: object = page) => Tween.has(viewOf(of).getChild('bar_expProgress'));
/**
 * `uid` equals `id`, so the tests can compare the `heroUid` of a request with constants such as
 * LEANDROS.
 */
const hero = (id: number, lv: number, exp = 0) =>
  (HeroData.getHero()[id] = Object.assign(new HeroDataClass(), { id, uid: id, lv, exp, name: `H${id}` }));

/**
 * Simulates the server's reply to a request. The page then gets the data of the shown hero, as after every reply in the
 * game.
 */
function answer(request: number, lv: number, exp: number, shown: HeroDataClass, errno = 1): void {
  const [code, body] = sent[request];
  // Replies are matched by a number that counts from 1, while `sent` counts from 0. This relies on
  // `Requests.clearData()` before each test.
  Requests._received(code, request + 1, errno, () => {
    // After a refusal the page gets no new data, so it must enable its buttons by itself.
    if (errno !== 1) return;
    HeroLogic.recvUseItemUpLv({ heroUid: BigInt(body.heroUid as number), lv, exp });
    page.setData(shown, 1);
  });
}

beforeAll(() => {
  world = startPanels();
  // Reads both counts at each call, so a test can change the stock after the page has been made.
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => ({ [BOOK]: books, [RAREST]: rarest })[Number(id)] ?? 0);
  vi.spyOn(SysGameConfig, 'HERO_LV_MAX', 'get').mockReturnValue(TOP);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(PanelManage.inst, 'showPanel').mockImplementation(
    (_id, record) => sources.push((record as { itemID?: number } | null)?.itemID) > 0,
  );
  ManageBasis.GameSocket = connection;
});

beforeEach(() => {
  Requests.clearData();
  HeroData.clearData();
  // This entry acts as the player's level: at 30, books can raise a hero at level 29 but not one
  // at level 30.
  CharData.m_aryBaseAttr = { 20199: 30 };
  books = 5;
  rarest = 0;
  // Emptied in place, because the connection and the mock of `showPanel` keep writing to the same
  // arrays.
  sent.length = sources.length = 0;
  page = new HeroInfoUI_UP();
  sound.mockClear();
});

describe('after an answer', () => {
  // `time` is the end of the last movement in `levelPlan`. For five levels, that movement starts
  // at 4 * 200 + 100 = 900 ms and takes 50 ms, hence 950; the four before it have a sound. For one
  // level with the blue button, it is 510 + 500 = 1010.
  it.each([
    ['five levels at once', 'btn_yellow', 10, 15, 950, 4],
    ['one of all levels', 'btn_yellow', 10, 11, 195, 1],
    ['the last level of all', 'btn_yellow', TOP - 2, TOP, 350, 1],
    ['one level', 'btn_blue', 10, 11, 1010, 1],
    ['experience alone', 'btn_blue', 10, 10, 500, 1],
  ] as const)('the bar shows the animation for %s', (_what, button, from, to, time, sounds) => {
    // The case that ends at TOP starts at level 38, which is above the usual player level of 30.
    CharData.m_aryBaseAttr = { 20199: TOP };
    const shown = hero(LEANDROS, from);
    page.setData(shown);
    press(button);
    expect(viewOf(page).getChild(button).enabled).toBe(false);
    answer(0, to, 20, shown);
    // The checks come 40 ms before the end and 60 ms after it. The second must also lie behind
    // `countingTime`: for five levels, 950 + 60 = 1010 ms is just past 5 * 200 = 1000.
    world.advance(time - 40);
    expect(isRising()).toBe(true);
    world.advance(100);
    expect([isRising(), levelShown(), viewOf(page).getChild(button).enabled, sound.mock.calls.length]).toEqual([
      false,
      `Lv. ${to}`,
      true,
      sounds,
    ]);
  });

  it('the player can raise the hero again, or another one, without waiting for the animation', () => {
    const shown = hero(LEANDROS, 10);
    const next = hero(ALDRIC, 3);
    page.setData(shown);
    press('btn_blue');
    answer(0, 11, 0, shown);
    world.advance(100);
    press('btn_yellow');
    answer(1, 30, 0, shown);
    world.advance(500);
    // The player switches to another hero during the animation.
    page.setData(next);
    expect([isRising(), levelShown()]).toEqual([false, 'Lv. 3']);
    press('btn_yellow');
    expect(sent.map(([, { heroUid, mode }]) => [heroUid, mode])).toEqual([
      [LEANDROS, 0],
      [LEANDROS, 1],
      [ALDRIC, 1],
    ]);
    // Counting from 11 to 30 takes 19 * 200 = 3800 ms. A counter still running for the first hero
    // would have overwritten the text by now.
    world.advance(5000);
    expect(levelShown()).toBe('Lv. 3');
  });

  it('only the level of the raised hero is animated, even if the reply arrives while another hero is shown', () => {
    const high = hero(LEANDROS, 20);
    const low = hero(ALDRIC, 3);
    page.setData(high);
    press('btn_yellow');
    page.setData(low);
    answer(0, 25, 0, low);
    expect([isRising(), levelShown()]).toEqual([false, 'Lv. 3']);

    page.setData(high);
    press('btn_blue');
    page.setData(low);
    press('btn_blue');
    // Both heroes now have a request under way. The reply for `high` must not move the bar of
    // `low`, whose own reply comes next.
    answer(1, 26, 0, low);
    expect(isRising()).toBe(false);
    answer(2, 4, 0, low);
    expect(isRising()).toBe(true);
    page.onHide();
    expect(isRising()).toBe(false);
  });
});

it('shows the attributes that levels give, not all attributes of the hero', () => {
  page.setData(Object.assign(hero(LEANDROS, 10), { attributes: { atk: 300 } }));
  // The hero's 300 must not appear. 126 and 140 are 9 and 10 times 14, which fits a hero at level
  // 10 who gains 14 with each level after the first.
  const row = rowOf(viewOf(page), 'lst_prop', 0);
  expect([childAt(row, 'text_prop').text, childAt(row, 'text_prop_after').text]).toEqual(['126', '140']);
});

it('sends one request for two taps, and another one after the server has refused the first', () => {
  const shown = hero(LEANDROS, 10);
  page.setData(shown);
  press('btn_yellow');
  press('btn_yellow');
  expect(sent).toEqual([[RAISE, { heroUid: LEANDROS, mode: 1 }]]);
  answer(0, 0, 0, shown, REFUSED);
  expect(viewOf(page).getChild('btn_yellow').enabled).toBe(true);
  press('btn_blue');
  expect(sent[1][1]).toEqual({ heroUid: LEANDROS, mode: 0 });
});

it('asks before it uses the rarest books, and only if the other books are not enough', () => {
  rarest = 1;
  // This hero can rise one level at most, and his experience and ordinary books suffice. The next
  // one could rise 20 levels, for which they do not, so the page asks first.
  page.setData(hero(LEANDROS, 29, 9999));
  press('btn_yellow');
  page.setData(hero(ALDRIC, 10));
  press('btn_yellow');
  expect(sent.map(([, body]) => body.heroUid)).toEqual([LEANDROS]);
  // No window exists, as `showPanel` is mocked. The test agrees by running the handler in the
  // recorded data.
  const question = vi.mocked(PanelManage.inst.showPanel).mock.lastCall![1] as MessageBoxData;
  question.okHandler!.run();
  expect(sent.map(([, body]) => body.heroUid)).toEqual([LEANDROS, ALDRIC]);
});

describe('when something is missing', () => {
  it.each([
    ['books raise heroes below the level of the player', 5, 29, 0, []],
    ["a hero at the player's level needs player experience, not books", 5, 30, 0, [EXPERIENCE]],
    ['a hero without books needs books', 0, 29, 0, [BOOK]],
    ['a hero without books can use experience left over', 0, 3, 9999, []],
    ['a hero at the highest level needs nothing', 5, TOP, 0, []],
  ])('%s', (_what, held, lv, exp, wanted) => {
    books = held;
    page.setData(hero(LEANDROS, lv, exp));
    press('btn_blue');
    expect(sources).toEqual(wanted);
    // A tap leads either to a hint or to a request. At the highest level it leads to neither,
    // although that hero is also above the player's level.
    expect(sent).toHaveLength(wanted.length || lv === TOP ? 0 : 1);
  });

  it('troop types ask for books before the player level, and send the opposite `mode` values', () => {
    const troops = new CampUI_UP();
    const unit = Object.assign(new ArmyClassData(), { id: 101, uid: 1, lv: 30 });
    troops.setData(unit);
    // Books and player level are both lacking now, and the hint for books must come first.
    books = 0;
    press('btn_blue', troops);
    books = 5;
    press('btn_blue', troops);
    expect(sources).toEqual([GameDataConfig.LEVEL_UP_BOOK_1, EXPERIENCE]);
    // Changes the object that the page already holds, so no new `setData` is needed.
    unit.lv = 10;
    press('btn_blue', troops);
    press('btn_yellow', troops);
    expect(sent).toEqual([[RAISE_TROOPS, { soldierId: 101, upgradeType: 1 }]]);
    // The new level arrives before the reply to the request. The animation must start nevertheless.
    troops.setData(Object.assign(new ArmyClassData(), unit, { lv: 11 }), 1);
    // The new level came in a copy, so `unit` still has level 10. The difference of one level
    // starts the animation of 1010 ms.
    expect([isRising(troops), CampData.inst.heroPreviousLv]).toEqual([true, 10]);
    world.advance(1100);
    expect(isRising(troops)).toBe(false);
  });
});

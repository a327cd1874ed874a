/*
 * The tests fill HeroData with heroes, hand one to a HeroInfoUI_Fate page through setData, and
 * then read the page's controllers, its rows and the calls it makes. One fate and its group of
 * three heroes are rebuilt before each test, and the player's silver is a variable behind a mocked
 * getter, so a test changes the state first and builds or refreshes the page afterwards. The
 * exchange rules are checked through exchangePlace directly and once through the row that the page
 * shows.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { ManageBasis } from '../../../core/ManageBasis';
import { readProps } from '../../../core/readProps';
import { TimeUtil } from '../../../core/TimeUtil';
import { HeroId } from '../../../core/testing/ids';
import { CharData } from '../../../player/CharData';
import { startPanels } from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import '../../register';
import { propLine } from '../shared/fates';
import { Exchange, exchangePlace } from './exchange';
import { HeroInfoUI_Fate } from './HeroInfoUI_Fate';

const { KENJI, YUAN_LI, WEI_LAN, TSUKIKO, RASHAD } = HeroId;
const FATE = 3003;
const GROUP = [KENJI, YUAN_LI, WEI_LAN];
const TOP = 11;

/**
 * Stores the hero under his id and returns him, so a test can go on changing the stored object.
 * The given fields are assigned last and therefore override the defaults.
 */
const addHero = (id: number, fields: Partial<HeroDataClass> = {}) =>
  (HeroData.getHero()[id] = Object.assign(
    new HeroDataClass(),
    { id, uid: id, lv: 20, star: 4, potential: 4, heroYuan: String(FATE), FSkLv: [4, 4, 4, 4] },
    fields,
  ));
const page = () => new HeroInfoUI_Fate();
const rowOf = (shown: HeroInfoUI_Fate) => shown.m_comBase.getChild('lst_Fate').rowAt(0)!;

/**
 * The mocked getter reads this variable at each access, so a test can change the balance after the
 * spy is installed.
 */
let silver = 0;

beforeAll(() => {
  startPanels();
  vi.spyOn(CharData, 'silver', 'get').mockImplementation(() => silver);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  Object.assign(ManageBasis.classes, { BagData: { inst: { getItemNum: () => 0 } } });
});

beforeEach(() => {
  // Heroes are deleted one by one because the store is shared by the tests; a hero added by an
  // earlier test would otherwise remain.
  for (const id of Object.keys(HeroData.getHero())) delete HeroData.getHero()[id];
  for (const id of GROUP) addHero(id);
  silver = 1_000_000;
  HeroData._heroFate[FATE] = 0;
});

// With 4 stars the fate can rise from level 4 but not from level 5. The last row leaves out the
// price, and toMatchObject then ignores its visibility.
it.each([
  ['not active yet', 0, 4, true, { active: 0, full: 0, enabled: true, price: true }],
  ['the stars suffice for one more', 4, 4, true, { active: 1, full: 0, enabled: true, price: true }],
  ['a star is too low', 5, 4, true, { active: 1, full: 0, enabled: false, price: false }],
  ['a hero is missing', 2, 4, false, { active: 0, full: 0, enabled: false, price: true }],
  ['at the top', TOP, 10, true, { active: 1, full: 1, enabled: false }],
] as const)('a fate can be raised or not: %s', (_what, level, star, complete, expected) => {
  HeroData._heroFate[FATE] = level;
  HeroData.getHeroById(KENJI)!.star = star;
  // At the top level the whole group gets the stars, so that the level alone, not a hero with too
  // few stars, disables the button.
  if (level === TOP) for (const id of GROUP) HeroData.getHeroById(id)!.star = star;
  if (!complete) delete HeroData.getHero()[WEI_LAN];
  const shown = page();
  shown.setData(HeroData.getHeroById(YUAN_LI));
  const row = rowOf(shown);
  const pageAt = (name: string) => row.findController(name)!.selectedIndex;
  expect({
    active: pageAt('c_active'),
    full: pageAt('c_full'),
    enabled: row.getChild('btn_chakan_ltx').enabled,
    price: row.getChild('text_NNum').visible,
  }).toMatchObject(expected);
});

it('passes the old and the new attributes to the next window, and shows where to get missing silver', () => {
  const sent = vi.spyOn(HeroLogic, 'sendHeroUpFate').mockImplementation(() => undefined);
  const money = vi.spyOn(HeroData, 'getMoneyFrom').mockImplementation(() => undefined);
  // The level must be set before setData, and a new page for each press keeps the two levels
  // apart.
  const press = (level: number) => {
    HeroData._heroFate[FATE] = level;
    const shown = page();
    shown.setData(HeroData.getHeroById(YUAN_LI));
    rowOf(shown).getChild('btn_chakan_ltx').dispatch('click');
  };
  press(0);
  press(2);
  // At level 0 there are no old attributes: the first level's values come as lastProp and newProp
  // stays undefined. At level 2 lastProp holds the present values (atk 200) and newProp those of
  // level 3 (atk 300).
  expect(sent.mock.calls.map(([fate, { star, lastProp, newProp }]) => [fate, star, lastProp, newProp])).toEqual([
    [FATE, 0, 'atk_100_10,maxhp_100_200', undefined],
    [FATE, 2, 'atk_200_20,maxhp_200_400', 'atk_300_30,maxhp_300_600'],
  ]);
  // With 10 silver the third press sends nothing, so the count stays at 2, and the price of 27,000
  // goes to getMoneyFrom.
  silver = 10;
  press(2);
  expect([sent.mock.calls.length, money.mock.calls]).toEqual([2, [[27_000]]]);
});

// Both heroes go to the same page object, since only a reused page can keep rows of the previous
// hero.
it('shows no bonds of the previous hero for a hero without bonds', () => {
  const shown = page();
  shown.setData(HeroData.getHeroById(YUAN_LI));
  shown.setData(addHero(TSUKIKO, { heroYuan: '' }));
  expect(shown.m_comBase.getChild('lst_Fate').numItems).toBe(0);
});

// The rows also fix the order of the checks: a hero without partners yields NOBODY even when his
// skill is not learned.
it.each([
  [
    'there is no related hero, even if the skill is not learned',
    YUAN_LI,
    1,
    { FSkLv: [0, 0, 0, 0] },
    '',
    Exchange.NOBODY,
  ],
  ['not learned', YUAN_LI, 0, { FSkLv: [0, 0, 0, 0] }, '', Exchange.NOT_LEARNED],
  ['a star is missing', YUAN_LI, 0, { star: 4 }, '', Exchange.NEEDS_STAR],
  ['free', YUAN_LI, 0, { star: 5 }, '0:0', Exchange.FREE],
  ['exchanged', YUAN_LI, 0, { star: 5 }, '1007:0', Exchange.EXCHANGED],
  ['waiting after an exchange', YUAN_LI, 0, { star: 5 }, '0:+60', Exchange.RESTING],
  ['the waiting time is over', YUAN_LI, 0, { star: 5 }, '0:-60', Exchange.FREE],
  ['heroes of the highest quality buy the place at any star', RASHAD, 0, { star: 10 }, '', Exchange.FOR_SALE],
] as const)('a skill can be exchanged or not: %s', (_what, id, index, fields, entry, state) => {
  const now = TimeUtil.curStimeStamp;
  // A signed number in the entry is an offset from now: '0:+60' becomes a waiting time that ends
  // in 60 seconds. Entries without a sign, such as '1007:0', stay as they are.
  const hero = addHero(id, {
    ...fields,
    resonanceSks: [entry.replace(/[+-]\d+/, (by) => String(now + Number(by)))],
  } as never);
  expect(exchangePlace(hero, index).state).toBe(state);
});

// Only the first number differs: 300 against 200 gives +3% with a gain of +1%, while the equal
// second number shows no gain.
it('shows the gain of an attribute in colour', () => {
  const [now, before] = ['atk_300_30', 'atk_200_30'].map((text) => readProps(text)[0]);
  expect(propLine(now, before)).toMatch(/\+3%\[color=#54FFA0\]\(\+1%\)\[\/color\]\+30$/);
});

it('counts the seconds down until a skill can be exchanged again', () => {
  const hero = addHero(YUAN_LI, { star: 5, resonanceSks: [`0:${TimeUtil.curStimeStamp + 2}`] });
  const shown = page();
  shown.setData(hero);
  // Looks the row up at each call, so that a row rebuilt by the countdown is read too.
  const row = () => shown.m_comBase.getChild('lst_skill').rowAt(0)!;
  expect(row().findController('c_tab')!.selectedIndex).toBe(Exchange.RESTING);
  // No real time passes in the test, so the old entry would still lie in the future when the
  // countdown ends and the state is worked out again.
  hero.resonanceSks = ['0:0'];
  // Four ticks are more than the two seconds of waiting, which leaves room for rounding.
  for (let i = 0; i < 4; i++) shown.cutDown();
  expect(row().findController('c_tab')!.selectedIndex).toBe(Exchange.FREE);
});

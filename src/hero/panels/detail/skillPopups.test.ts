/*
 * Checks who can exchange a skill with a hero, the window that offers these partners, and the
 * popup that explains a skill. The heroes are added once for the whole file and differ in one
 * respect each, so that each state of Partner occurs. partnersOf is checked directly first; the
 * window tests then use the same exchange data and rely on its order. A test that adds a hero must
 * remove him again.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { HeroId } from '../../../core/testing/ids';
import type { World } from '../../../engine/testing/headless';
import type { UiList } from '../../../engine/ui/UiList';
import { CharData } from '../../../player/CharData';
import { PanelManage } from '../../../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, startPanels, viewOf } from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import '../../register';
import { Partner, partnersOf } from './partners';

const { LEANDROS, KENJI, GAVRO, YUAN_LI, WEI_LAN, RASHAD } = HeroId;
const LATER = '0:99999999999';
const itemCounts: Record<string, number> = {};
let world: World;

/**
 * The defaults describe a hero who is fit for an exchange: five stars and all four skills learned.
 * Callers override only what should make him unfit or busy.
 */
const addHero = (id: number, potential: number, fields: Partial<HeroDataClass> = {}) =>
  (HeroData.getHero()[id] = Object.assign(
    new HeroDataClass(),
    { id, uid: id, potential, star: 5, name: `hero ${id}`, FSkLv: [1, 1, 1, 1] },
    fields,
  ));

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  ManageBasis.CharData = CharData;
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => itemCounts[id] ?? 0);
  Object.assign(ManageBasis.classes, { BagData: { inst: { getItemNum: () => 0 } } });
  addHero(LEANDROS, 4);
  // Each of these heroes fails for a different reason: GAVRO has to wait, KENJI has one star too
  // few, and RASHAD has quality 6 instead of 4. Only YUAN_LI is ready.
  addHero(GAVRO, 4, { resonanceSks: [LATER] });
  addHero(YUAN_LI, 4);
  addHero(KENJI, 4, { star: 4 });
  addHero(RASHAD, 6);
});

const exchange = {
  idx: 0,
  strHero: `${LEANDROS},${GAVRO},${KENJI},${WEI_LAN},${RASHAD},${YUAN_LI}`,
  potential: 4,
  heroId: LEANDROS,
};

// LEANDROS is left out because the exchange is his own. RASHAD leads the rest with quality 6. The
// others have quality 4: KENJI and WEI_LAN keep their order from strHero, and GAVRO follows
// because he is busy.
it('lists heroes who can exchange a skill first, then the others by quality, those who must wait last', () => {
  expect(partnersOf(exchange).map(({ id, state }) => [id, state])).toEqual([
    [YUAN_LI, Partner.READY],
    [RASHAD, Partner.OTHER_QUALITY],
    [KENJI, Partner.UNFIT],
    [WEI_LAN, Partner.UNFIT],
    [GAVRO, Partner.BUSY],
  ]);
});

it('updates the list when the player gets a hero, and keeps the selected hero', () => {
  openPanel(Idx.HERO_SKCHANGE, exchange);
  world.advance(50);
  const heroes = childAt(viewOf(Idx.HERO_SKCHANGE), 'lst_hero') as UiList;
  const NEWCOMER = WEI_LAN;
  const at = (id: number) => partnersOf(exchange).findIndex((one) => one.id === id);
  // The hero is at index 3 while the player does not own him. Once added he is ready and precedes
  // YUAN_LI in strHero, so he moves to index 0 and the selection must follow him.
  heroes.selectedIndex = at(NEWCOMER);
  heroes.event('clickitem');
  addHero(NEWCOMER, 4);
  GameEventManager.event(GameEventType.HERO_ACTIVE, [0]);
  world.advance(50);
  expect([heroes.selectedIndex, pageOf(viewOf(Idx.HERO_SKCHANGE), 'c_tab')]).toEqual([at(NEWCOMER), Partner.READY]);
  // Left in place, he would be the first ready partner in the next test, which expects YUAN_LI.
  delete HeroData.getHero()[NEWCOMER];
});

it('shows where to get missing items, and asks before it exchanges skills', () => {
  const sent = vi.spyOn(HeroLogic, 'sendHeroResonanceReq').mockImplementation(() => undefined);
  openPanel(Idx.HERO_SKCHANGE, exchange);
  world.advance(50);
  const press = () => {
    childAt(viewOf(Idx.HERO_SKCHANGE), 'btn_skill').dispatch('click');
    world.advance(50);
  };
  press();
  expect([isShown(Idx.COMMON_ITEM_ACCESSPOPUP), isShown(Idx.COMMON_MESSAGEBOX)]).toEqual([true, false]);
  // The first press found none of this item and led to its sources. Now the same press gets as far
  // as the question.
  itemCounts[20302] = 10;
  press();
  expect([isShown(Idx.COMMON_MESSAGEBOX), sent.mock.calls]).toEqual([true, []]);
  // Answers the question with yes. Until this handler runs, no request may have been sent.
  PanelManage.inst.getPanelById(Idx.COMMON_MESSAGEBOX)!.panelData.okHandler!.run();
  expect(sent.mock.calls).toEqual([[LEANDROS, YUAN_LI, 1, 0]]);
});

// The second and third case describe the same skill and differ only in the type, which alone moves
// the popup from page 1 to page 0.
it.each([
  ['of an owned hero, not awakened', '9:1411001:1:0:0:1001', 0, 0, ' (not awakened yet)'],
  ['of an owned hero, awakened', '9:6411001:1:0:0:1001', 0, 1, ''],
  ["of another player's hero", '9:6411001:1:0:0:1001', 1, 0, 'attack'],
  ['a home skill', '8:201:1:0:0:1001', 0, 1, ''],
  ['a skill of troops', '11:12101:1', 0, 1, ''],
])('explains a skill: %s', (_what, str, type, page, ending) => {
  openPanel(Idx.COMMON_HERO_SKILL_TIPS, { str, type });
  world.advance(50);
  const view = viewOf(Idx.COMMON_HERO_SKILL_TIPS);
  expect([pageOf(view, 'c_type'), childAt(view, 'text_notes').text !== '']).toEqual([page, true]);
  if (ending) expect(childAt(view, 'text_notes1').text).toContain(ending);
});

/*
 * Checks the star pages of heroes and troop types, then the window that announces a new star or
 * rank. On the pages, a tap leads to a request in `sent` or to a panel that `catchPanels` records
 * in `opened`, and `outcome` turns these into one value to compare. The window tests do not call
 * `catchPanels`, so the window really opens and `world.advance` carries it through its animation.
 * Both pages are made once and shared, so a test must give its page a unit before it taps.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { Callback } from '../../../engine/Callback';
import type { World } from '../../../engine/testing/headless';
import type { UiObject } from '../../../engine/ui/UiObject';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { PanelManage } from '../../../ui/framework/PanelManage';
import {
  childAt,
  isShown,
  loadPanelCode,
  pageOf,
  rowOf,
  startPanels,
  viewOf,
} from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import '../../register';
import { HeroInfoUI_Star } from '../hero/HeroInfoUI_Star';
import { CampUI_Star } from '../troop/CampUI_Star';
import { connection, sent } from '../../../core/testing/sentRequests';
import { partOf } from '../../../core/testing/partOf';

const { API } = Proto;
const HERO = 1001;
const TROOP = 102;
const HERO_SOUL = 70001;
const TROOP_SOUL = 12102;
const HERO_SUBSTITUTE = 20502;
const TROOP_SUBSTITUTE = 20521;
const SILVER = 10002;
const HERO_STONE = 20601;
const TROOP_STONE = 20611;

let world: World;
/**
 * Item counts by id. `beforeEach` does not reset them, so a test that depends on them sets its
 * own.
 */
let stock: Record<number, number> = {};
const opened: [id: number, record: Record<string, unknown>][] = [];
const pages: Record<'hero' | 'troop', HeroInfoUI_Star | CampUI_Star> = partOf({});

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels({}, { getResValue: (id: number) => stock[id] ?? 0 });
  ManageBasis.GameSocket = connection;
  pages.hero = new HeroInfoUI_Star();
  pages.troop = new CampUI_Star();
});

beforeEach(() => {
  // Ends the `showPanel` mock of `catchPanels`, so that later tests can open real windows. The
  // other spies end too and must be set again below.
  vi.restoreAllMocks();
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => stock[Number(id)] ?? 0);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  Requests.clearData();
  sent.length = opened.length = 0;
});

/**
 * Panels are recorded in the order in which they are requested, so an index in `opened` identifies
 * a question even after others have followed.
 */
function catchPanels(): void {
  vi.spyOn(PanelManage.inst, 'showPanel').mockImplementation((id, record) => {
    opened.push([Number(id), record as never]);
    return true;
  });
}

/**
 * `uid` differs from `id`, so a request that names the hero by the wrong one fails the comparison.
 */
function hero(star: number): HeroDataClass {
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, HERO)!;
  return (HeroData.getHero()[HERO] = Object.assign(new HeroDataClass(), {
    id: HERO,
    uid: 7,
    star,
    potential: 4,
    needSoul: row.needSoul,
    attributes: { atk: 100 },
    FSkId: HeroData.getHeroAllSkill(HERO)[1],
    ASkId: HeroData.getHeroAllSkill(HERO)[2],
  }));
}

/**
 * Unlike the hero, this unit is not entered in a data store. The window test makes `getCamp`
 * return one instead.
 */
function troop(star: number): ArmyClassData {
  const armyData = TemplateReader.getTemplateById(TemplateReader.ARMY, TROOP)!;
  return Object.assign(new ArmyClassData(), { id: TROOP, uid: 8, star, quality: 3, armyData, prop: { atk: 100 } });
}

const press = (kind: 'hero' | 'troop') =>
  (pages[kind].m_comBase.findChild('btn_Star_ltx') as UiObject).dispatch('click');

/** The result of a tap: a request, a question about substitute souls, or the popup that shows where to get something. */
function outcome(): unknown {
  // A request takes precedence over panels, and of several panels the first one counts. If there
  // is neither, the result is undefined.
  if (sent.length) return 'sent';
  const [id, record] = opened[0] ?? [];
  if (id === Idx.COMMON_MESSAGEBOX) return 'asks';
  return id === Idx.COMMON_ITEM_ACCESSPOPUP ? [record.itemID, record.demandNum] : id;
}

// The popup names one lacking item with the whole amount needed, not the missing part: with 20 + 3
// = 23 of 24 souls, it says 24. With 20 + 4 = 24, the page asks before it uses substitutes. The
// order of the checks matters: at star 5 with nothing in stock, a hero is sent for souls but
// troops for silver, and a hero's stones come before his silver.
it.each([
  ['hero', 1, 'everything there', { [HERO_SOUL]: 24, [SILVER]: 12_000 }, 'sent'],
  ['hero', 1, 'substitutes for missing souls', { [HERO_SOUL]: 20, [HERO_SUBSTITUTE]: 4, [SILVER]: 12_000 }, 'asks'],
  ['hero', 1, 'one soul short', { [HERO_SOUL]: 20, [HERO_SUBSTITUTE]: 3, [SILVER]: 12_000 }, [HERO_SOUL, 24]],
  ['hero', 1, 'no silver', { [HERO_SOUL]: 24 }, [SILVER, 12_000]],
  ['hero', 5, 'too few stones, no silver', { [HERO_SOUL]: 56, [HERO_STONE]: 7 }, [HERO_STONE, 8]],
  ['hero', 5, 'nothing at all', {}, [HERO_SOUL, 56]],
  ['troop', 1, 'everything there', { [TROOP_SOUL]: 18, [SILVER]: 7200 }, 'sent'],
  ['troop', 1, 'substitutes for missing souls', { [TROOP_SUBSTITUTE]: 18, [SILVER]: 7200 }, 'asks'],
  ['troop', 1, 'one standard short', { [TROOP_SOUL]: 17, [SILVER]: 7200 }, [TROOP_SOUL, 18]],
  ['troop', 5, 'too few stones', { [TROOP_STONE]: 5, [SILVER]: 64_800 }, [TROOP_STONE, 6]],
  ['troop', 5, 'nothing at all', {}, [SILVER, 64_800]],
] as const)('a %s at star %i with %s', (kind, star, _what, held, expected) => {
  stock = held;
  catchPanels();
  pages[kind].setData((kind === 'hero' ? hero(star) : troop(star)) as never);
  press(kind);
  expect(outcome()).toEqual(expected);
});

it('pays once for several taps, and again after the server has refused a request', () => {
  stock = { [HERO_SOUL]: 20, [HERO_SUBSTITUTE]: 100, [SILVER]: 1e6 };
  catchPanels();
  const shown = hero(1);
  pages.hero.setData(shown as never);
  const agree = (box: number) => (opened[box][1].okHandler as Callback).run();
  // Four of the 24 souls are missing, so a tap asks and pays nothing yet. Three questions are now
  // open at once.
  for (const _tap of [1, 2, 3]) press('hero');
  agree(0);
  // Changed between the two answers to prove that the old attributes were stored with the first
  // request: `HeroPrePropstar.atk` must stay 100.
  shown.attributes.atk = 120;
  agree(1);
  // While the request is unanswered, agreeing again sends nothing, and a tap does not even ask.
  // That is why there are still three questions.
  press('hero');
  expect(opened).toHaveLength(3);
  expect(sent).toEqual([[API.ProtoHero_HeroUpStarReq, expect.objectContaining({ heroUid: 7, star: 2 })]]);
  expect(HeroData.HeroPrePropstar.atk).toBe(100);

  // The refusal ends the wait, so the next tap asks again. Its question has index 3.
  Requests._received(API.ProtoHero_HeroUpStarReq, 1, 700, () => {});
  press('hero');
  agree(3);
  expect(sent).toHaveLength(2);

  // Removes the open request, which would otherwise block the answer by itself. Question 2 was
  // about the step from star 1 to 2, and the hero has star 2 by now, so agreeing to it must not
  // pay for another star.
  Requests.clearData();
  shown.star = 2;
  agree(2);
  expect(sent).toHaveLength(2);
});

// At star 1 a hero has no bonus yet, while troops already have 1.5%+20, which doubles at star 2.
it.each([
  ['hero', hero, '0', '4%+60'],
  ['troop', troop, '1.5%+20', '3%+40'],
] as const)('shows the attributes at the current and at the next star of a %s', (kind, unitAt, now, next) => {
  pages[kind].setData(unitAt(1) as never);
  const row = rowOf(pages[kind].m_comBase, 'lst_prop', 0);
  expect([childAt(row, 'text_prop').text, childAt(row, 'text_prop_after').text]).toEqual([now, next]);
});

it('does nothing at the highest star', () => {
  // Plenty of everything, so that a lack of items cannot be what stops the tap.
  stock = { [HERO_SOUL]: 1e6, [SILVER]: 1e9, [HERO_STONE]: 1e6 };
  catchPanels();
  pages.hero.setData(hero(10) as never);
  press('hero');
  expect([sent, opened, pageOf(pages.hero.m_comBase, 'c_full')]).toEqual([[], [], 1]);
});

/**
 * `skillOwner` takes digits 4 to 7 of a skill's id as its hero: 6311001 gives 1001, which is HERO.
 */
const AWAKENED = 6311001;

// `openType` is 1 for a star and 0 for a rank. `expected` maps UI controllers to their pages; for
// troops, `c_open` changes from 1 at star 4 to 2 at star 5.
it.each([
  ['a rank without a skill', { openType: 0, rank: 2, star: 1 }, { c_up: 0, c_skill: 1, c_open: 0 }],
  [
    'a star with two skills',
    { openType: 1, star: 3, skillID: 1311001, skillSID: 201 },
    { c_up: 1, c_skill: 0, c_num: 1 },
  ],
  ['a star that awakens a skill', { openType: 1, star: 6, skillup: AWAKENED }, { c_up: 1, c_skill: 2 }],
  ['troops one star before support', { openType: 1, datatype: 1, id: TROOP, star: 4 }, { c_skill: 1, c_open: 1 }],
  ['troops that reach support', { openType: 1, datatype: 1, id: TROOP, star: 5 }, { c_skill: 1, c_open: 2 }],
])('shows %s until a tap after the opening animation', (_what, fields, expected) => {
  vi.spyOn(CampData.inst, 'getCamp').mockReturnValue(troop(fields.star ?? 1));
  // Heroes and troops keep their previous attributes in different places. Both get the same values
  // here, so all cases show 130 - 100 = +30 and 5 - 5 = +0.
  HeroData.HeroPrePropstar = CampData.inst.campOldProp = { atk: 100, def: 5 };
  openPanel(Idx.HERO_HEROTRAINING_UPDATE, {
    id: HERO,
    name: 'Leandros',
    lv: 5,
    attributes: { atk: 130, def: 5 },
    ...fields,
  });
  world.advance(50);
  const view = viewOf(Idx.HERO_HEROTRAINING_UPDATE);
  // The name is part of both values so that a failed check tells which controller differs.
  for (const [controller, page] of Object.entries(expected))
    expect([controller, pageOf(view, controller)]).toEqual([controller, page]);
  expect([view.findChild('text_Ngongji1')!.text, view.findChild('text_Nfangyu1')!.text]).toEqual(['+30', '+0']);
  const closed = vi.fn();
  GameEventManager.on(GameEventType.EVENT_SHOW_ACHIEVE, null, closed);
  // A new star appears after two seconds.
  world.advance(fields.openType ? 1900 : 100);
  // For a star, this tap comes at 50 + 1900 = 1950 ms and the next at 2050, on either side of the
  // two seconds. For a rank, they come at 150 and 1050 ms.
  view.dispatch('click');
  expect(isShown(Idx.HERO_HEROTRAINING_UPDATE)).toBe(true);
  world.advance(fields.openType ? 100 : 900);
  view.dispatch('click');
  world.advance(500);
  expect([isShown(Idx.HERO_HEROTRAINING_UPDATE), closed.mock.calls.length]).toEqual([false, 1]);
  // `restoreAllMocks` does not remove event handlers, so this one must be taken off here.
  GameEventManager.off(GameEventType.EVENT_SHOW_ACHIEVE, null, closed);
});

it('closes during the opening animation if the tutorial points at the tap', () => {
  openPanel(Idx.HERO_HEROTRAINING_UPDATE, { id: HERO, lv: 5, rank: 2, attributes: {} });
  world.advance(50);
  const area = childAt(viewOf(Idx.HERO_HEROTRAINING_UPDATE), 'lod_point2');
  area.dispatch('click');
  expect(isShown(Idx.HERO_HEROTRAINING_UPDATE)).toBe(true);
  SysGameConfig.GUIDE_ONGOING = true;
  // `Object.assign` returns `area` itself, so this marks it and taps it. No time has passed since
  // the ignored tap, so the end of the animation cannot be what closes the window.
  Object.assign(area, { TrainClose: true }).dispatch('click');
  // Reset before the check, so that a failure does not leave the tutorial on for other tests.
  SysGameConfig.GUIDE_ONGOING = false;
  expect(isShown(Idx.HERO_HEROTRAINING_UPDATE)).toBe(false);
});

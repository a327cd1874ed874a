/*
 * Opens the HERO_SHARE and HERO_SHARE_BUY windows in a headless world, and calls fatesOf and
 * skillCells directly, to check the power, bonds, skills and purchases that a hero is shown with.
 * One world serves all tests, while the hero records are emptied before each of them, so a test
 * about an owned hero must add him first. After opening a window, a test advances the world before
 * it reads what is drawn. The purchase cases replace the price table, the activity data and the
 * sending of requests, and then look at what one click caused.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { ActivityLogic } from '../../../activity/ActivityLogic';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { World } from '../../../engine/testing/headless';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { decode, Proto } from '../../../proto/Proto';
import { PanelManage } from '../../../ui/framework/PanelManage';
import { childAt, loadPanelCode, rowOf, startPanels, viewOf } from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { WorldMapData } from '../../../worldmap/WorldMapData';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import '../../register';
import { Look } from '../shared/skillCell';
import { Group, skillCells } from './detailSkills';
import { fatesOf } from './HeroDtailsFate';
import { Requests } from '../../../core/Requests';
import { ItemId } from '../../../core/testing/ids';

const FATE = 3003;
const HERO = 1006;
const KENJI = 1004;
const WEI_LAN = 1007;
const FATES_OPEN_AT = 16;
/**
 * A function of its own, so that a case can change the player's level after the getter of CharData
 * has been replaced. With bonds opening at 16, level 20 shows them and level 15 does not.
 */
const LEVEL = vi.fn(() => 20);
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  vi.spyOn(CharData, 'lv', 'get').mockImplementation(LEVEL);
  vi.spyOn(FunctionManage.inst, 'getOpenLV').mockReturnValue(FATES_OPEN_AT);
  Object.assign(ManageBasis.classes, { WorldMapData, BagData: { inst: { getItemNum: () => 0 } } });
});

// Works on the live records of HeroData, so the keys are deleted one by one instead of assigning a
// new object. The bond is reset too, because one test raises it to 3.
beforeEach(() => {
  for (const id of Object.keys(HeroData.getHero())) delete HeroData.getHero()[id];
  HeroData._heroFate[FATE] = 0;
});

/**
 * Puts the hero straight into the player's records and returns him. The given fields are assigned
 * last and therefore replace the defaults.
 */
const addHero = (fields: Partial<HeroDataClass> = {}) =>
  (HeroData.getHero()[HERO] = Object.assign(
    new HeroDataClass(),
    { id: HERO, uid: 7, lv: 20, potential: 4, job: 1, strength: 54_321, FSkId: HeroData.getHeroAllSkill(HERO)[1] },
    fields,
  ));

it.each([
  ["the player's own", true, false, 20, { power: 54_321, fates: true }],
  ['one the player does not own', false, false, 20, { power: 2222, fates: true }],
  ['with all levels at their maximum', true, true, 20, { power: null, fates: true }],
  ['before fates open', true, false, 15, { power: 54_321, fates: false }],
] as const)('shows a hero: %s', (_what, owned, isMax, level, { power, fates }) => {
  if (owned) addHero();
  LEVEL.mockReturnValue(level);
  openPanel(Idx.HERO_SHARE, { id: HERO, isMax });
  world.advance(50);
  const view = viewOf(Idx.HERO_SHARE);
  const shown = childAt(view, 'com_power');
  // A hidden power gives null. The expected side gives null as well when the case has no power,
  // since null && ... stays null, so one comparison covers both situations.
  expect(shown.visible ? childAt(shown, 'text_power').text : null).toBe(power && ComFunConfig.frameValue2(power));
  expect([0, 1, 2].map((row) => rowOf(view, 'list_info', row).visible)).toEqual([true, fates, true]);
});

it('switches from the sources of his souls back to his details', () => {
  openPanel(Idx.HERO_SHARE, { id: HERO, isMax: true });
  world.advance(1000);
  const view = viewOf(Idx.HERO_SHARE);
  // The order matters: the second tab must hide the details before the first one can prove that it
  // brings them back.
  const shown = ['btn_tab2', 'btn_tab1'].map((name) => {
    const tab = childAt(view, name);
    world.tap(tab);
    return childAt(view, 'list_info').effectivelyVisible;
  });
  expect(shown).toEqual([false, true]);
});

it('shows the right number of souls while another source popup is open, and stops updating when the window closes', () => {
  // Each item's count becomes its own id. If the other popup made this window read a different
  // item, the text would change to another number and the test would notice.
  const ownedCount = vi.spyOn(ComFunConfig, 'getOwned').mockImplementation((item) => Number(item));
  openPanel(Idx.HERO_SHARE, { id: HERO, isMax: true });
  world.advance(1000);
  const view = viewOf(Idx.HERO_SHARE);
  childAt(view, 'btn_tab2').dispatch('click');
  // The click on the tab has just added the page with the sources, so it is the last child of the
  // view.
  const count = childAt(view.children.at(-1) as UiComponent, 'text_count');
  const shown = count.text;
  openPanel(Idx.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.ARMY_XILIAN_ITEM });
  GameEventManager.event(GameEventType.BAG_UPDATE);
  world.advance(50);
  expect(count.text).toBe(shown);
  PanelManage.inst.hideAllNoMainUI();
  // Forgets the calls made while the window was open but keeps the replacement. Any call counted
  // from here on comes from a listener that outlived the window.
  ownedCount.mockClear();
  GameEventManager.event(GameEventType.BAG_UPDATE);
  world.advance(50);
  expect(ownedCount).not.toHaveBeenCalled();
  ownedCount.mockRestore();
});

it('lists all bonds of a hero with maximum levels, else only those the player has activated', () => {
  addHero();
  // Reduces each bond to its id, its level and the level of one companion, whom the player does
  // not own. He therefore has a level only in the preview with maximum levels.
  const levels = (isMax: boolean) =>
    fatesOf({ id: HERO, shareType: 1, isMax }).map(({ fate, level, heroOfPlayer }) => [
      fate?.id,
      level,
      heroOfPlayer(KENJI)?.lv,
    ]);
  expect([levels(true), levels(false)]).toEqual([[[FATE, 10, SysGameConfig.HERO_LV_MAX]], []]);
  // A stored level of 3 is reported as 2, because an active bond is counted from 0 here.
  HeroData._heroFate[FATE] = 3;
  expect(levels(false)).toEqual([[FATE, 2, undefined]]);
});

it("lists the bonds of another player's hero in order, with the heroes that this player has", () => {
  const heroData = Object.assign(decode('ProtoHero.HeroInfo', new Uint8Array()), { defId: HERO, lv: 33, star: 5 });
  const entry = (rank: number, id: number, yuanStar: number) =>
    Object.assign(decode('ProtoTactical.HeroInfo', new Uint8Array()), { rank, id, lv: 12, yuanStar });
  // The entries are passed with the higher bond first, so the expected order 3003, 3004 proves the
  // sorting. Star 4 becomes level 3, while star 0 stays at 0 and does not become negative.
  const shown = fatesOf({ heroData, heroYuan: [entry(3004, 1008, 4), entry(FATE, KENJI, 0)] });
  expect(shown.map(({ fate, level }) => [fate?.id, level])).toEqual([
    [FATE, 0],
    [3004, 3],
  ]);
  // The shown hero gets his level from heroData and KENJI from his entry in heroYuan. WEI_LAN is
  // in neither, so there is no record for her.
  expect([HERO, KENJI, WEI_LAN].map((id) => shown[0].heroOfPlayer(id)?.lv)).toEqual([33, 12, undefined]);
});

it('describes the state of every skill', () => {
  const [first, second] = HeroData.getHeroAllSkill(HERO)[1];
  // A skill that belongs to another hero. In the second place of the hero it must name WEI_LAN as
  // its owner, while the popup still gets the hero who uses it.
  const lent = HeroData.getHeroAllSkill(WEI_LAN)[1][1];
  const hero = addHero({ FSkLv: [12, 3, 0, 0], FSkId: [first, lent, second, second] });
  const preview = HeroData.inst.getHeroData({ defId: HERO, shareType: 1 }, false);
  // Drops the first two parts of the popup data, the kind and the skill id. What remains is level,
  // locked, position and hero id: "3,0,1" is an unlocked skill of level 3 at the second position.
  const cells = (group: Group, shown: Parameters<typeof skillCells>[0], isMax = false) =>
    skillCells(shown, group, isMax).map(({ look, level, isAtTopLevel, owner, popupData }) => [
      look,
      level,
      isAtTopLevel,
      owner,
      popupData.slice(2).join(),
    ]);
  expect(cells(Group.BATTLE, hero).slice(0, 3)).toEqual([
    [Look.learned, 12, true, HERO, `12,0,0,${HERO}`],
    [Look.learned, 3, false, WEI_LAN, `3,0,1,${HERO}`],
    [Look.locked, 0, false, HERO, `0,1,2,${HERO}`],
  ]);
  // A hero who is not owned has level 0 in the cell, but the popup gets level 1 and the locked
  // mark, so that it has a level to describe.
  expect(cells(Group.BATTLE, preview)[0]).toEqual([Look.notOwned, 0, false, HERO, `1,1,0,${HERO}`]);
  expect(cells(Group.BATTLE, HeroData.inst.getHeroData({ defId: HERO, shareType: 1 }, true), true)[0]).toEqual([
    Look.learned,
    12,
    true,
    HERO,
    `12,0,0,${HERO}`,
  ]);
  // Changes the same hero object, so this check has to stay behind those that use him without a
  // job.
  expect(
    skillCells(Object.assign(hero, { secondJob: 101, jobSite: 101019 }), Group.JOB, false).map(({ look }) => look),
  ).toEqual([Look.learned, Look.ofJob, Look.ofJob]);
});

const SOLD_OUT = 601586;
const TOO_FEW = 601578;
const USED_UP = 601580;

// The last value is the one outcome expected from the click: the id of a refusal text, 'source'
// for the popup about missing items, or the award id that is sent. Row 12 with option 3 gives
// award 123.
it.each([
  ['nothing is left', { left: 0 }, 1, SOLD_OUT],
  ['the option has more than is left', { left: 4 }, 2, TOO_FEW],
  ['the limited offer is used up', { bought: 2 }, 3, USED_UP],
  ['the limited offer has no limit now', { bought: 2, time3: 0 }, 3, 123],
  ['the player cannot pay', { gold: 0 }, 1, 'source'],
  ['bought', {}, 2, 122],
] as const)('sells souls of a hero: %s', (_what, state, option, expected) => {
  // Every case starts from a purchase that would succeed and changes only what its name says. With
  // 4 left, option 2 fails because it holds 5 souls; with 2 bought, option 3 fails only while
  // time3 is 2, not when it is 0.
  const { left, bought, time3, gold } = { left: 40, bought: 0, time3: 2, gold: 1000, ...state };
  // Must be taken before the spy is installed. Otherwise reading any table other than GatherHero
  // would lead back into the replacement.
  const real = TemplateReader.getTemplateById.bind(TemplateReader);
  const row = {
    id: 12,
    hero: HERO,
    time3,
    limitetime: 100,
    cost1: `3:${ItemId.GOLD}:100`,
    cost2: `3:${ItemId.GOLD}:450`,
    cost3: `3:${ItemId.GOLD}:60`,
    item1: '3:71006:1',
    item2: '3:71006:5',
    item3: '3:71006:1',
  };
  const table = vi
    .spyOn(TemplateReader, 'getTemplateById')
    .mockImplementation(((name: string, id: number) => (name === 'GatherHero' ? row : real(name, id))) as never);
  vi.spyOn(ActivityLogic.inst, 'getData').mockReturnValue({
    getTemplateName: () => 'GatherHero',
    mapItem: new Map([[12, { leftNum: left }]]),
    mapOtherInfo: { 12: bought },
  } as never);
  const sent = vi.spyOn(Requests, 'send').mockReset().mockReturnValue(true);
  vi.spyOn(ManageBasis.CharData, 'getResValue').mockReturnValue(gold);
  openPanel(Idx.HERO_SHARE_BUY, {
    id: HERO,
    isMax: true,
    activity: true,
    activityId: 5,
    gatherHeroId: 12,
  });
  world.advance(50);
  // These spies are cleared after the window has opened, so that only panels and texts requested
  // by the click are counted.
  const opened = vi.spyOn(ManageBasis.PanelManage, 'getPanelUIParam').mockClear();
  const textsRead = vi.spyOn(TemplateReader, 'getLanguageById').mockClear();
  childAt(viewOf(Idx.HERO_SHARE_BUY), `btn_buy${option}/btn_ok`).dispatch('click');
  const refusal = textsRead.mock.calls
    .map(([id]) => id)
    .find((id) => [SOLD_OUT, TOO_FEW, USED_UP].includes(id as never));
  const source = opened.mock.calls.some(([id]) => id === Idx.COMMON_ITEM_ACCESSPOPUP) ? 'source' : undefined;
  const claim = sent.mock.calls.find(([code]) => code === Proto.API.ProtoActivity_ActivityGetActivityRewardReq);
  const boughtRow = (claim?.[1] as { awardId: number } | undefined)?.awardId;
  // A sent purchase outranks a refusal, and a refusal outranks the popup. A case that expects a
  // refusal therefore fails if the request goes out anyway.
  expect(boughtRow ?? refusal ?? source).toBe(expected);
  // The next case reads the real function again, so the replacement must be gone by then.
  table.mockRestore();
});

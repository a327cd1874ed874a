/*
 * Checks the hero and troop window in two ways: as arithmetic on positions and selectors, and as a
 * live panel driven by events, taps and simulated time. A shared setup starts the panels without a
 * browser, gives the player three heroes and registers small pages that log each call in `fed`, so
 * the log shows which page got which data. Before each test the panels are hidden and the log is
 * emptied. The table of heroes is not rebuilt, so whatever a test changes there lasts until it is
 * undone or overwritten.
 */
import { beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { World } from '../../../engine/testing/headless';
import { UiPackage } from '../../../engine/ui/UiPackage';
import { decode, encode } from '../../../proto/codec';
import { CharData } from '../../../player/CharData';
import { PanelManage } from '../../../ui/framework/PanelManage';
import { Page } from '../../../ui/framework/Page';
import { loadPanelCode, startPanels } from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { HeroTeamLogic } from '../../teams/HeroTeamLogic';
import { CampLogic } from '../../troops/CampLogic';
import '../../register';
import { heroPages } from '../pages';
import { firstUnit } from './firstUnit';
import { HeroAndCampUIData } from './HeroAndCampUIData';
import { UnitList } from './unitList';
import { LegionData } from '../../../legion/LegionData';
import { ManageBasis } from '../../../core/ManageBasis';
import { BagData } from '../../../items/BagData';
import { WorldMapData } from '../../../worldmap/WorldMapData';
import { partOf } from '../../../core/testing/partOf';
import { HeroId, ItemId } from '../../../core/testing/ids';

const { BOOK_OF_ARMS, STRATEGISTS_CODEX, WALL_MANUAL, SOUL_OF_LEANDROS } = ItemId;
const { LEANDROS, ALDRIC, SORCHA, KENJI, GAVRO } = HeroId;
Object.assign(ManageBasis.classes, { BagData, LegionData, WorldMapData });

const { HERO_LV, HERO_ASCEND_STAR } = FunctionManageIdx;
/**
 * This hero is not in the team that `getHeroTeam` is made to return, so a test can add an owned
 * hero from outside the team.
 */
const ON_THE_BENCH = KENJI;
/**
 * `power` equals the id, so a higher id means a stronger hero and owned heroes have a predictable
 * order: SORCHA, ALDRIC, LEANDROS. `fields` is applied last and overrides the defaults.
 */
const unit = (id: number, fields: Partial<HeroDataClass> = {}) =>
  Object.assign(
    new HeroDataClass(),
    { id, uid: id, job: 1, country: 1, potential: 3, needSoul: SOUL_OF_LEANDROS, power: id },
    fields,
  );

describe('positions', () => {
  // Ids 1 to 4 take the positions 0 to 3. The owned units are at 1 and 2, so a step among owned
  // units starts at 1 and counts 2.
  const groups = { CanActive: [unit(1)], ActiveData: [unit(2), unit(3)], NotActiveData: [unit(4)] };

  // For the third row, (2 - 1 + 1) % 2 is 0, which gives position 1. For the fourth, (1 - 1 - 1) %
  // 2 is -1; adding the count of 2 makes it 1, which gives position 2.
  it.each([
    ['next wraps from the last to the first', 3, 1, false, 0],
    ['previous wraps from the first to the last', 0, -1, false, 3],
    ['on pages next skips what is not owned', 2, 1, true, 1],
    ['on pages previous skips what is ready', 1, -1, true, 2],
  ] as const)('%s', (_what, from, by, owned, to) => expect(new UnitList(groups).step(from, by, owned)).toBe(to));

  it('finds the position of a unit in the filtered list, and 0 for units that are not in it', () => {
    const list = new UnitList(groups);
    // Id 9 is nowhere in the list, so `findIndex` gives -1, which is raised to 0. A result of 0
    // therefore does not prove that the unit is in the list.
    expect([list.getIndexById(3), list.getIndexById(9), list.stateAt(0), list.stateAt(3)]).toEqual([
      2,
      0,
      'ready',
      'missing',
    ]);
    const ownedOnly = true;
    // Now the list is only [2, 3]: id 3 moves to position 1, and id 4, which is not owned, falls
    // back to 0.
    const owned = new UnitList(groups, ownedOnly);
    expect([owned.getIndexById(3), owned.getIndexById(4), owned.stateAt(0)]).toEqual([1, 0, 'owned']);
    const empty = new UnitList({ ...groups, ActiveData: [] }, ownedOnly);
    // Position 0 is also the fallback for an unknown id, so it can be asked for when no unit is
    // there. Calling it owned would promise a unit that does not exist.
    expect(empty.stateAt(0), 'no owned unit is left').not.toBe('owned');
  });
});

let world: World;
/**
 * The hero is 0 for calls that carry none. `mode` is undefined when a page is opened and has a
 * value when an open page is updated, which lets the tests tell the two apart.
 */
const fed: [page: string, hero: number, mode: unknown][] = [];
/**
 * Looks the panel up at each call, so it works only after a test has opened the window. The name
 * hides the browser's global `window` in this module.
 */
const window = () => PanelManage.inst.getPanelById(Idx.HERO_CAMP_UI)!;

class Tab extends Page {
  constructor(name: string) {
    super('Hero3/unit_tab');
    this.name = name;
  }

  setData(hero: HeroDataClass, mode?: number): void {
    fed.push([this.name, hero.id, mode]);
  }

  refreshItem(): void {
    fed.push([this.name, 0, 'items']);
  }

  UpdataSilver(): void {
    fed.push([this.name, 0, 'silver']);
  }
}

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  Object.assign(ManageBasis, { CharData });
  // Nothing is sent to a server; tests that need a reply feed it in themselves.
  vi.spyOn(Requests, 'send').mockReturnValue(true);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(FunctionManage.inst, 'IsOpenAndPrompt').mockReturnValue(true);
  // The levels rise with the power, so the weakest hero also has the lowest level. The stars
  // differ too: 1002 % 3 is 0, so ALDRIC has 1 star, and SORCHA, with 1003, has 2.
  for (const [id, lv] of [
    [LEANDROS, 25],
    [ALDRIC, 28],
    [SORCHA, 31],
  ])
    HeroData.getHero()[id] = unit(id, { lv, star: 1 + (id % 3) });
  vi.spyOn(HeroTeamLogic, 'getHeroTeam').mockReturnValue([LEANDROS, ALDRIC, 0, SORCHA, 0, 0]);
  // After this only the level and star pages can be created, and both write to `fed`.
  heroPages.clear();
  heroPages.set(HERO_LV, () => new Tab('level'));
  heroPages.set(HERO_ASCEND_STAR, () => new Tab('star'));
  // Fails here, in the setup, if the UI package did not load, and not later in an unrelated test.
  expect(UiPackage.get('Hero3')).toBeTruthy();
});

beforeEach(() => {
  // Hiding comes first, so anything that a closing page might log is thrown away as well.
  PanelManage.inst.hideAllNoMainUI();
  fed.length = 0;
});

/**
 * Asks `firstUnit` directly, without opening the window. Both groups of heroes who are not owned
 * are empty, so the choice can only fall on an owned one.
 */
function chosen(fields: object): number {
  const groups = { CanActive: [], ActiveData: Object.values(HeroData.getHero()), NotActiveData: [] };
  return firstUnit(Object.assign(new HeroAndCampUIData(), fields), 'hero', groups, () => false);
}

// With levels 25, 28 and 31, the lowest is LEANDROS and the nearest below 30 is ALDRIC. In the
// last row the two selectors would give SORCHA and LEANDROS, and the second result must win.
it.each([
  ['the lowest level', { selectLowlevel: '1' }, LEANDROS],
  ['the nearest below a target', { selectLowlevel: 1, targetNum: 30 }, ALDRIC],
  ['a text from a button of the tutorial', { selectTopPt: '1' }, SORCHA],
  ['the unit of the later of two selectors', { selectTopPt: 1, selectLowlevel: 1 }, LEANDROS],
])('chooses %s', (_what, fields, id) => expect(chosen(fields)).toBe(id));

it.each([
  ['a level', 'selectLowlevel', { [STRATEGISTS_CODEX]: 9 }, ON_THE_BENCH],
  ['a skill', 'selectLowSkLevel', { [BOOK_OF_ARMS]: 99 }, ALDRIC],
  ['training', 'selectLowupgrade', { [WALL_MANUAL]: 2 }, SORCHA],
  ['a star', 'selectLowstar', { [SOUL_OF_LEANDROS]: 99 }, LEANDROS],
])('for %s, chooses a hero who can gain it now, not the one with the least', (_what, selector, held, id) => {
  const ownedHeroes = HeroData.getHero();
  ownedHeroes[ON_THE_BENCH] = unit(ON_THE_BENCH, { lv: 5 });
  Object.assign(ownedHeroes[ALDRIC], { FSkLv: [5], OldFSkLv: [21] });
  // Hero 1003 has lower skill levels, but his own level does not allow higher ones: hero 1002 must be chosen.
  Object.assign(ownedHeroes[SORCHA], { rank: 3, FSkLv: [7] });
  // Items not named in `held` count as 0, so the held item decides who can gain something. Silver
  // is plentiful both as a resource and through `CharData.silver`, so money never limits the
  // choice.
  const amounts: Record<string, number> = { ...held, [GameDataConfig.RESOURCE_ID_SILVER]: 1e6 };
  const spies = [
    vi.spyOn(CharData, 'lv', 'get').mockReturnValue(25),
    vi.spyOn(CharData, 'silver', 'get').mockReturnValue(1e6),
    vi.spyOn(CharData, 'getResValue').mockImplementation((item) => amounts[item] ?? 0),
  ];
  // Registered before the expectation, so the spies and the added hero are removed even if it
  // fails.
  onTestFinished(() => {
    for (const spy of spies) spy.mockRestore();
    delete ownedHeroes[ON_THE_BENCH];
  });
  expect(chosen({ [selector]: 1 })).toBe(id);
});

it('for training without items, chooses a hero whose missing item can be won', () => {
  Object.assign(HeroData.getHero()[SORCHA], { rank: 3 });
  // No item is held, and only WALL_MANUAL gets `isLock` 0; any other item gets 1. The choice must
  // therefore rest on where the missing item can be won.
  const spies = [
    vi.spyOn(CharData, 'getResValue').mockReturnValue(0),
    vi.spyOn(HeroData, 'getfbID').mockImplementation((item) => [{ isLock: Number(item !== WALL_MANUAL) }]),
  ];
  onTestFinished(() => spies.forEach((spy) => spy.mockRestore()));
  expect(chosen({ selectLowupgrade: 1 })).toBe(SORCHA);
});

it('opens a tab by its number, updates only the open page, and opens again with the same hero and tab', () => {
  openPanel(Idx.HERO_CAMP_UI, { selectID: ALDRIC, tab: 4 });
  world.advance(50);
  // `splice(0)` returns the log and empties it, so the next expectation sees only newer calls.
  expect(fed.splice(0)).toEqual([['star', ALDRIC, undefined]]);
  // The star page is open, so news about levels must not reach any page.
  GameEventManager.event(GameEventType.HERO_LEVEL_UPDATA);
  expect(fed).toEqual([]);
  window().gotoLabel(HERO_LV);
  GameEventManager.event(GameEventType.HERO_LEVEL_UPDATA);
  expect(fed.splice(0)).toEqual([
    ['level', ALDRIC, undefined],
    ['level', ALDRIC, 1],
  ]);

  // Taken while the window is still open, because the record has to describe the hero and tab
  // shown at that time.
  const record = window().heroTransData;
  PanelManage.inst.hidePanel(Idx.HERO_CAMP_UI);
  GameEventManager.event(GameEventType.HERO_LEVEL_UPDATA);
  expect(fed).toEqual([]);
  // `selectLowlevel` alone would pick LEANDROS, who has the lowest level. That ALDRIC is shown
  // again proves that the recorded hero takes precedence.
  PanelManage.inst.showPanel(Idx.HERO_CAMP_UI, Object.assign(record, { selectLowlevel: 1 }));
  world.advance(50);
  expect(fed).toEqual([['level', ALDRIC, undefined]]);
});

it('shows a red dot on the visits while one is free', () => {
  // No event announces the changed city, so each check opens the window again before it reads the
  // dot.
  const isMarked = () => {
    openPanel(Idx.HERO_CAMP_UI, { selectID: ALDRIC });
    return window().view.getChild('btn_herovisit').isRedPointShown;
  };
  WorldMapData.WCityDataS.set(1, partOf({ passHeroValid: true, baifangFreeTimes: 1, commStar: [] }));
  expect(isMarked()).toBe(true);
  WorldMapData.WCityDataS.clear();
  expect(isMarked()).toBe(false);
});

it('updates the open page when all heroes are sent again after a reconnection, and keeps the selection', () => {
  openPanel(Idx.HERO_CAMP_UI, { selectID: ALDRIC, tab: 4 });
  world.advance(50);
  fed.length = 0;
  GameEventManager.event(GameEventType.HERO_ACTIVE, [1]);
  // SORCHA comes first among the owned heroes, so a selection that was reset to the first one
  // would show up here.
  expect(fed).toEqual([['star', ALDRIC, false]]);
});

it.each([GameEventType.BAG_UPDATE, GameEventType.PLAYER_ATTR_UPDATE])(
  'redraws everything on the open page that depends on items and money: %s',
  (news) => {
    openPanel(Idx.HERO_CAMP_UI, { selectID: ALDRIC, tab: 4 });
    world.advance(50);
    fed.length = 0;
    GameEventManager.event(news);
    world.advance(50);
    // The exact list also rules out a second redraw and a full `setData`.
    expect(fed).toEqual([
      ['star', 0, 'items'],
      ['star', 0, 'silver'],
    ]);
  },
);

it('opens the first tab if the hero does not have the requested one', () => {
  openPanel(Idx.HERO_CAMP_UI, { selectID: LEANDROS, tab: 6 });
  world.advance(50);
  expect(fed).toEqual([['level', LEANDROS, undefined]]);
});

it('opens pages with the first owned hero, although heroes ready to be activated come first', () => {
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, GAVRO)!;
  const lacking = vi.spyOn(HeroLogic, 'getNoTownedHero');
  // Mode 1 asks for heroes ready to be activated, mode 0 for the others. GAVRO is thus at position
  // 0 and SORCHA, the first owned hero, at 1. The row is copied, so the shared template does not
  // get the souls.
  lacking.mockImplementation((mode) => (mode ? [{ ...row, hadNeedSoul: 100 }] : []));
  openPanel(Idx.HERO_CAMP_UI, { tab: 1 });
  world.advance(50);
  lacking.mockRestore();
  expect(fed).toEqual([['level', SORCHA, undefined]]);
});

it('completes the tutorial step of a tab when the tab is tapped', () => {
  openPanel(Idx.HERO_CAMP_UI, { selectID: ALDRIC, tab: 4 });
  const ended = vi.fn();
  // The same function is both caller and listener, so `offAllCaller` can remove it again.
  GameEventManager.on(GameEventType.GUIDE_STEP_SUCCESSANDNEXT, ended, ended);
  SysGameConfig.GUIDE_ONGOING = true;
  window().view.getChild('lst_uptabHero').event('clickitem');
  // Reset before the expectation, so a failure cannot leave the tutorial running for later tests.
  SysGameConfig.GUIDE_ONGOING = false;
  GameEventManager.offAllCaller(ended);
  expect(ended).toHaveBeenCalled();
});

it('reacts to every tap on an arrow while a figure slides in, but to no other taps', () => {
  openPanel(Idx.HERO_CAMP_UI, { selectID: LEANDROS });
  world.advance(500);
  const { view } = window();
  const arrow = view.getChild('next_btn');
  // Clicks go through stage coordinates and not straight to the arrow as an event, so a blocked
  // window would really swallow them.
  const { x, y } = arrow.localToStage(arrow.width / 2, arrow.height / 2);
  const takesPresses = () => view.getChild('btn_close').touchable;
  // Collects the heroes shown after each tap. A lost tap would repeat an id and leave fewer than
  // three.
  const shown = new Set<unknown>();
  for (let i = 0; i < 3; i++) {
    world.click(x, y);
    world.advance(200);
    shown.add(window().onShowHeroData?.id);
    expect(takesPresses()).toBe(false);
  }
  expect(shown.size).toBe(3);
  world.advance(500);
  expect(takesPresses()).toBe(true);
});

it('opened to improve a team, the arrows step only through its heroes as long as the player owns any', () => {
  openPanel(Idx.HERO_CAMP_UI, { selectID: SORCHA, tab: 1, getHeroArray: [LEANDROS, SORCHA] });
  world.advance(50);
  const press = (arrow: 'next_btn' | 'font_btn') => {
    window().view.getChild(arrow).event('click');
    return window().onShowHeroData?.id;
  };
  // ALDRIC stands between the two in the list but is not in the team. Next skips him, the second
  // next wraps round to SORCHA, and the previous arrow wraps back to LEANDROS.
  expect((['next_btn', 'next_btn', 'font_btn'] as const).map(press)).toEqual([LEANDROS, SORCHA, LEANDROS]);
  const owned = HeroData.getHero();
  const team = { [LEANDROS]: owned[LEANDROS], [SORCHA]: owned[SORCHA] };
  onTestFinished(() => void Object.assign(owned, team));
  // Without the team ALDRIC is the only owned hero left, so the step must fall back to him and
  // still come to an end.
  for (const id of [LEANDROS, SORCHA]) delete owned[id];
  GameEventManager.event(GameEventType.HERO_UPDATA);
  expect(press('next_btn')).toBe(ALDRIC);
});

it('steps on to heroes not shown yet, even if the shown hero has just become the strongest', () => {
  openPanel(Idx.HERO_CAMP_UI, { selectID: SORCHA });
  world.advance(50);
  const next = () => {
    window().view.getChild('next_btn').event('click');
    return window().onShowHeroData?.id;
  };
  expect(next()).toBe(ALDRIC);
  const raised = HeroData.getHero()[ALDRIC];
  // Sorted anew, the order would be ALDRIC, SORCHA, LEANDROS, and the next step would return to
  // SORCHA, who was already shown. Expecting LEANDROS means that the order stays as it was while
  // the player steps.
  raised.power = 5000;
  GameEventManager.event(GameEventType.HERO_UPDATA);
  expect(next()).toBe(LEANDROS);
  raised.power = 1002;
});

it('keeps the scroll position of the icons when something changes', () => {
  openPanel(Idx.HERO_CAMP_UI, { selectID: LEANDROS });
  const heroes = window().view.getChild('com_List').getChild('List_Hero');
  heroes.scrollToView(heroes.numItems - 1);
  const { posX } = heroes.scrollPane!;
  GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
  world.advance(50);
  // At 0, the comparison below would also hold for a list that had jumped back to its start.
  expect(posX).toBeGreaterThan(0);
  expect(heroes.scrollPane!.posX).toBe(posX);
  // The new hero is listed before the shown one, so the selected index must rise by one.
  const { selectedIndex } = heroes;
  const ownedHeroes = HeroData.getHero();
  ownedHeroes[KENJI] = unit(KENJI);
  onTestFinished(() => void delete ownedHeroes[KENJI]);
  GameEventManager.event(GameEventType.HERO_UPDATA);
  world.advance(50);
  expect([heroes.selectedIndex, heroes.scrollPane!.posX]).toEqual([selectedIndex + 1, posX]);
});

it('does not restart the blinking star of an icon when items arrive', () => {
  const spies = [
    vi.spyOn(CharData, 'silver', 'get').mockReturnValue(1e6),
    vi.spyOn(CharData, 'getResValue').mockReturnValue(1e6),
  ];
  onTestFinished(() => spies.forEach((spy) => spy.mockRestore()));
  openPanel(Idx.HERO_CAMP_UI, { selectID: LEANDROS });
  world.advance(50);
  const heroes = window().view.getChild('com_List').getChild('List_Hero');
  const blinking = heroes.rowAt(heroes.selectedIndex)!.getTransition('star');
  world.advance(3000);
  expect(blinking.playing).toBe(true);
  // Set only once the star is blinking, so the first start is not counted.
  const begin = vi.spyOn(blinking, 'play');
  GameEventManager.event(GameEventType.BAG_UPDATE);
  world.advance(50);
  expect(begin).not.toHaveBeenCalled();
});

it('does not draw troop types in the hero list while that is still scrolling', () => {
  openPanel(Idx.HERO_CAMP_UI, { selectID: LEANDROS });
  world.advance(50);
  // Keeps the console quiet and records errors, which is how a failed drawing of a row would be
  // noticed here.
  const errors = vi.spyOn(console, 'error').mockReturnValue();
  const heroes = window().view.getChild('com_List').getChild('List_Hero');
  // Scrolls with an animation, so the list is still moving when the window switches to troop
  // types.
  heroes.scrollToView(heroes.numItems - 1, true);
  openPanel(Idx.HERO_CAMP_UI, { type: 1 });
  world.advance(1000);
  expect(errors).not.toHaveBeenCalled();
});

it('shows the gains of the upgraded troop type, even if another one is shown by now', () => {
  // Builds the server's message for one troop type and passes it through the codec, so the handler
  // gets it in decoded form. The attack is 100 per star, which makes the gain of a star easy to
  // check.
  const update = (soldierId: number, star: number) => {
    const name = 'ProtoBarracks.BarracksUpdateSoldierResp';
    const soldier = { soldierId, soldierUid: soldierId, star, propvalue: [100n * BigInt(star)] };
    CampLogic.recvUpDataSoldier(decode(name, encode(name, { soldierInfo: [soldier], propkey: ['atk'] })));
  };
  // Both types must be known with 1 star first; otherwise there would be no earlier value to
  // compare with.
  for (const id of [101, 102]) update(id, 1);
  openPanel(Idx.HERO_CAMP_UI, { type: 1, selectID: 102 });
  world.advance(50);
  CampLogic.sendBarracksUpgradeSoldierStar(101);
  update(101, 2);
  world.advance(50);
  const { view, panelData } = PanelManage.inst.getPanelById(Idx.HERO_HEROTRAINING_UPDATE)!;
  // The window shows 102, but the gains must belong to 101: 200 at 2 stars less 100 at 1 star is
  // +100.
  expect([panelData.id, view.getChild('text_Ngongji1').text]).toEqual([101, '+100']);
});

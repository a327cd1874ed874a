/*
 * Tests refining troops, choosing troops for a hero and activating support sites, by tapping
 * buttons in panels without a display and comparing the requests collected in `sent`. `train` and
 * `recruit` write troops and heroes into the shared game data, and `stock` decides what the player
 * can pay. Replies are fed in by hand through `Requests._received`, so a request stays open until
 * a test answers or refuses it. `beforeEach` resets this shared state, but tests that change the
 * refinement locks or the sort order put them back themselves.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { TemplateReader } from '../../../core/TemplateReader';
import type { World } from '../../../engine/testing/headless';
import type { UiButton } from '../../../engine/ui/UiButton';
import type { UiList } from '../../../engine/ui/UiList';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { decode, Proto } from '../../../proto/Proto';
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
import { MessageBox } from '../../../ui/widgets/MessageBox';
import '../../../ui/widgets/register';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import '../../register';
import { nextSupportSite } from '../../troops/troopRules';
import { refinableSkills } from './CampRefreshSkillShow';
import { CampUI_Refresh } from './CampUI_Refresh';
import { WorldMapData } from '../../../worldmap/WorldMapData';
import { connection, sent } from '../../../core/testing/sentRequests';

Object.assign(ManageBasis.classes, { WorldMapData });

const { API } = Proto;
const WHETSTONE = GameDataConfig.ARMY_XILIAN_ITEM;
const BLESSING = 20622;
const SILVER = GameDataConfig.RESOURCE_ID_SILVER;
const SHIELDS = 101;
const SPEARS = 102;
const BOWS = 103;
const SCHOLARS = 104;
const RIDERS = 105;
const LEANDROS = 1001;
const ALDRIC = 1002;

let world: World;
let stock: Record<number, number> = {};

beforeAll(async () => {
  await loadPanelCode();
  // The function looks up `stock` at every call, so tests can replace the whole object or change
  // one amount later. An item that is not listed counts as 0.
  world = startPanels({}, { getResValue: (id: number) => stock[id] ?? 0 });
  ManageBasis.GameSocket = connection;
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => stock[Number(id)] ?? 0);
  // With every function open, the list of troops also offers sorting by match.
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  CampLogic.receiveLogin();
});

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  MessageBox.clearAllMessageBox();
  Requests.clearData();
  CampData.inst.clearData();
  // Entries are deleted one by one because other code reads the same record through `getHero`.
  for (const id of Object.keys(HeroData.getHero())) delete HeroData.getHero()[id];
  // Emptied in place: an imported array cannot be reassigned, and the connection keeps adding to
  // this one.
  sent.length = 0;
  stock = { [WHETSTONE]: 100, [SILVER]: 1_000_000, [BLESSING]: 100 };
});

interface Fields {
  star?: number;
  power?: number;
  hero?: number;
  site?: number;
  refined?: number;
  skills?: number[];
}

/**
 * Puts a troop type into the camp data as if the server had sent it. Calling it again for the same
 * type acts as an update, and other types stay. The first skill is the normal attack, so the
 * default fills skill slots 1 and 2.
 */
function train(
  soldierId: number,
  { star = 5, power = 1000, hero = 0, site = 0, refined = 100, skills = [10_101, 12_101, 12_402, 0, 0] }: Fields = {},
) {
  CampData.inst.init(
    [
      Object.assign(decode('ProtoBarracks.SoldierInfo', new Uint8Array()), {
        soldierId,
        soldierUid: BigInt(soldierId),
        lv: 20,
        star,
        power,
        skills,
        patk: refined,
        pdef: refined,
        php: refined * 20,
        phit: refined,
        pcrit: refined,
        ithero: BigInt(hero),
        armyStunt: site ? [{ type: 1, site }] : [],
      }),
    ],
    [],
    [],
  );
  return CampData.inst.getCamp(soldierId)!;
}

/**
 * Sets only the hero's side of the link. For a hero who leads troops, `train` must also get his id
 * as `hero`, or the two sides disagree.
 */
function recruit(id: number, itArmy = 0): void {
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, id)!;
  HeroData.getHero()[id] = Object.assign(new HeroDataClass(), {
    id,
    uid: id,
    itArmy,
    job: row.job,
    country: row.country,
    name: row.name,
  });
}

/**
 * Ends the latest request with status 3, where a successful reply has 1. `sent.length` fits as its
 * number because `sent` is emptied before each test.
 */
const refuse = (code: number) => Requests._received(code, sent.length, 3, () => {});

describe('refinement', () => {
  // Builds a new page each time, so locks that show up on a second page must have been stored
  // outside the first.
  const show = (fields?: Fields) => {
    const page = new CampUI_Refresh();
    page.setData(train(SHIELDS, fields));
    return page.m_comBase;
  };
  const press = (view: UiComponent, path: string) => childAt<UiButton>(view, path).fireClick();
  // Slots count from 1, list rows from 0.
  const lockSkill = (view: UiComponent, slot: number) => press(rowOf(view, 'lst_skill', slot - 1), 'btn_lock');
  // Taps only buttons that are selected, since a tap on an open lock would close it. Needed at the
  // end of a test because the locks outlive the page.
  const unlockAll = (view: UiComponent) => {
    for (const name of ['com_atk', 'com_def', 'com_hp', 'com_hit', 'com_crit'])
      if (childAt<UiButton>(view, `${name}/btn_lock`).selected) press(view, `${name}/btn_lock`);
    for (const slot of [1, 2])
      if (childAt<UiButton>(rowOf(view, 'lst_skill', slot - 1), 'btn_lock').selected) lockSkill(view, slot);
  };

  const REFINE = API.ProtoBarracks_BarracksRefinementSoldierReq;
  const refinements = () => sent.filter(([code]) => code === REFINE);

  it('saves the locks, and leaves locked values out of the request', () => {
    const first = show();
    press(first, 'com_def/btn_lock');
    press(first, 'com_crit/btn_lock');
    lockSkill(first, 2);
    const view = show();
    // Three locks are set: defence, critical hit and one skill.
    expect(childAt(view, 'text_refreshmoney/title').text).toContain(`${CampData.inst.getRightPrice(3)}`);
    press(view, 'btn_XiLian');
    press(view, 'btn_XiLian');
    // Two taps give one request, as the second comes while the first is open. `unlocks` counts the
    // five values from 0, so 1 (defence) and 4 (critical hit) are left out. `skillIndex` names the
    // locked slot, counted from 1.
    expect(refinements()).toEqual([[REFINE, { soldierId: SHIELDS, unlocks: [0, 2, 3], skillIndex: [2] }]]);
    refuse(REFINE);
    press(view, 'btn_XiLian');
    expect(refinements()).toHaveLength(2);
    unlockAll(view);
  });

  // The last column is the panel that should open instead; null means that none opens.
  it.each([
    ['everything is locked', { locked: true }, Idx.COMMON_PROMPT_TEXT],
    ['whetstones are missing', { stones: 0 }, Idx.COMMON_ITEM_ACCESSPOPUP],
    ['a value at its maximum is not locked', { refined: 200 }, Idx.COMMON_MESSAGEBOX],
    ['the star is too low', { star: 2 }, null],
  ] as const)(
    'does not start when %s',
    (_what, { locked = false, stones = 100, ...fields }: Fields & { locked?: boolean; stones?: number }, panel) => {
      const view = show(fields);
      if (locked) {
        for (const name of ['com_atk', 'com_def', 'com_hp', 'com_hit', 'com_crit']) press(view, `${name}/btn_lock`);
        for (const slot of [1, 2]) lockSkill(view, slot);
      }
      // Changed after the page is built, so the tap itself has to check the stock.
      stock[WHETSTONE] = stones;
      // Records the panel ids without opening anything. It must be restored, or later tests could
      // not open their windows.
      const opened = vi.spyOn(PanelManage.inst, 'showPanel').mockReturnValue(true);
      press(view, 'btn_XiLian');
      expect([refinements().length, opened.mock.calls.map(([id]) => id)]).toEqual([0, panel === null ? [] : [panel]]);
      opened.mockRestore();
      unlockAll(view);
    },
  );

  it('lists the skills that a troop type has, then the others from the best tier down', () => {
    const troop = train(SHIELDS, { skills: [10_101, 12_101, 12_402, 0, 0] });
    // Changes a copy, so the original `armyData` keeps its own skill lists.
    troop.armyData = { ...troop.armyData, sk1: '121,122|124,125|111', SkNum: '2|1|1' };
    // Groups in `sk1` run from the lowest tier to the best, and `SkNum` limits each. Owned skills
    // come first, 12_402 from the second group before 12_101 from the first; then 111, 125 and 122
    // follow as their first levels. The counts also start with the best tier: none of 1, one of 1,
    // one of 2.
    expect(refinableSkills(troop)).toEqual({
      skills: [12_402, 12_101, 11_101, 12_501, 12_201],
      counts: ['0/1', '1/1', '1/2'],
    });
  });
});

describe('choosing troops', () => {
  const open = (hero: number, armyID = 0) => {
    openPanel(Idx.HERO_GET_ARMY, { heroData: HeroData.getHeroById(hero), armyID });
    world.advance(50);
    return viewOf(Idx.HERO_GET_ARMY);
  };
  const names = (view: UiComponent) =>
    [0, 1, 2, 3].map((row) => childAt(rowOf(view, 'lst_item', row), 'text_name').text);
  // The window sorts again on `clickitem`, not when `selectedIndex` changes, so both steps are
  // needed.
  const sortBy = (view: UiComponent, order: number) => {
    const tabs = childAt<UiList>(view, 'lis_sort');
    tabs.selectedIndex = order;
    tabs.event('clickitem');
  };

  beforeEach(() => {
    recruit(LEANDROS, SCHOLARS);
    recruit(ALDRIC, SHIELDS);
    train(SHIELDS, { power: 900, hero: ALDRIC });
    train(SPEARS, { power: 500 });
    train(BOWS, { power: 700 });
    train(SCHOLARS, { power: 100, hero: LEANDROS });
  });

  // Scholars lead each list despite a power of only 100, since Leandros has them. By holder, the
  // free bows (700) and spears (500) pass the shields (900), which Aldric leads. By match, spears
  // pass the stronger bows.
  it.each([
    ['power', 0, [SCHOLARS, SHIELDS, BOWS, SPEARS]],
    ['holder', 1, [SCHOLARS, BOWS, SPEARS, SHIELDS]],
    ['match', 2, [SCHOLARS, SHIELDS, SPEARS, BOWS]],
  ])("sorts by %s, but the hero's own troops come first", (_what, order, ids) => {
    const view = open(LEANDROS);
    sortBy(view, order);
    expect(names(view)).toEqual(ids.map((id) => TemplateReader.getTemplateById(TemplateReader.ARMY, id)!.name));
    // The window keeps its order between openings, so the next test would otherwise start with
    // this one.
    sortBy(view, 0);
  });

  it('adds troops that the player gets while the window is open', () => {
    const view = open(LEANDROS);
    train(RIDERS, { power: 2000 });
    GameEventManager.event(GameEventType.CAMP_UPDATA);
    world.advance(50);
    // A power of 2000 brings the riders only to row 1, because row 0 belongs to the hero's own
    // troops.
    expect(names(view)[1]).toBe(TemplateReader.getTemplateById(TemplateReader.ARMY, RIDERS)!.name);
  });

  it('highlights the first free troops for a hero without troops, and gives him the tapped ones', () => {
    recruit(1003);
    const view = open(1003);
    const lit = () => [0, 1, 2, 3].map((row) => pageOf(childAt(rowOf(view, 'lst_item', row), 'btn_2'), 'c_ani'));
    // By power the rows are shields, bows, spears and scholars. Shields have a leader, so the bows
    // in row 1 are the first free troops.
    expect(lit()).toEqual([0, 1, 0, 0]);
    childAt(rowOf(view, 'lst_item', 1), 'btn_2').dispatch('click');
    expect(sent).toEqual([[API.ProtoHero_HeroBindArmyReq, { heroUid: 1003, armyUid: BOWS }]]);
    expect(isShown(Idx.HERO_GET_ARMY)).toBe(false);
    open(1003, SPEARS);
    // Opening the window for a certain troop type replaces the suggestion: only the spears in row
    // 2 are lit.
    expect(lit()).toEqual([0, 0, 1, 0]);
  });
});

describe('a support', () => {
  const UPGRADE = API.ProtoBarracks_ArmyUpgradeStuntReq;
  const open = (site: number) => {
    openPanel(Idx.CAMP_SUPSKILL_SITE, {
      additionData: ['all', '0', '40'],
      idx: 0,
      armyData: train(SHIELDS, { site }),
      pipeiNum: 100,
    });
    world.advance(50);
    return viewOf(Idx.CAMP_SUPSKILL_SITE);
  };
  /**
   * Replies as the server does: the next site is active, and the player has paid one blessing (the item that a site
   * costs).
   */
  const answer = (lights = 700) => {
    // Must be worked out before `train` overwrites the last active site.
    const site = nextSupportSite(1, 1, CampData.inst.getCamp(SHIELDS)!.talentSite[1]);
    // Paid before the reply is handled, since the reply may start the next site and that depends
    // on what is left.
    stock[BLESSING]--;
    train(SHIELDS, { site });
    Requests._received(UPGRADE, sent.length, 1, () => GameEventManager.eventMsg(UPGRADE));
    world.advance(lights);
  };

  it('activates the rest of a row automatically as far as the player can pay', () => {
    stock[BLESSING] = 3;
    const view = open(0);
    childAt(view, 'btn_ltx2').dispatch('click');
    childAt(view, 'btn_ltx2').dispatch('click');
    expect(sent).toHaveLength(1);
    for (const _site of [1, 2, 3]) answer();
    // The second tap is ignored while a request is open. The first two replies each trigger
    // another request; after the third the stock is 0, so the window for getting more opens
    // instead.
    expect([sent.length, isShown(Idx.COMMON_ITEM_ACCESSPOPUP)]).toEqual([3, true]);
  });

  // `btn_ltx1` activates one site and `btn_ltx2` keeps going. Replies are followed by only 200 of
  // time, too short for the lighting to end. Three taps make three requests, and the automatic run
  // adds the fourth during the last 600.
  it('activates a site with every tap, even while the previous one lights up', () => {
    const view = open(0);
    for (const button of ['btn_ltx1', 'btn_ltx1', 'btn_ltx2']) {
      childAt(view, button).dispatch('click');
      answer(200);
    }
    world.advance(600);
    expect(sent).toHaveLength(4);
  });

  it('shows a site as active once the new troop data has arrived, even if it comes after the reply', () => {
    const view = open(0);
    const isLit = () => pageOf(childAt(view, 'btn_talent0'), 'IsActivation') === 0;
    childAt(view, 'btn_ltx1').dispatch('click');
    // A reply without new troop data: the site stays dark, and another tap must not request it a
    // second time.
    Requests._received(UPGRADE, sent.length, 1, () => GameEventManager.eventMsg(UPGRADE));
    world.advance(200);
    childAt(view, 'btn_ltx1').dispatch('click');
    expect([isLit(), sent.length]).toEqual([false, 1]);
    train(SHIELDS, { site: nextSupportSite(1, 1, 0) });
    GameEventManager.event(GameEventType.CAMP_UPDATA);
    world.advance(50);
    childAt(view, 'btn_ltx1').dispatch('click');
    expect([isLit(), sent.length]).toEqual([true, 2]);
  });

  it('stops when a request is refused, and at the end of the row, which opens a window', () => {
    // Two sites of the row are left. The refused request does not continue by itself, the second
    // tap sends again, and its reply triggers the third and last request.
    const view = open(11_004);
    childAt(view, 'btn_ltx2').dispatch('click');
    refuse(UPGRADE);
    childAt(view, 'btn_ltx2').dispatch('click');
    answer();
    answer();
    expect([sent.length, isShown(Idx.CAMP_SINGLE_PAGE)]).toEqual([3, true]);
    expect(pageOf(childAt(view, 'com_star'), 'c_star')).toBe(1);
  });

  it('stops when its window is closed', () => {
    const view = open(0);
    childAt(view, 'btn_ltx2').dispatch('click');
    answer();
    PanelManage.inst.hidePanel(Idx.CAMP_SUPSKILL_SITE);
    // The second request was already open when the window closed. Its reply still arrives but must
    // not start a third.
    answer();
    expect(sent).toHaveLength(2);
  });

  it('is complete after its last site', () => {
    const view = open(11_406);
    // Page 0 of `IsActivation` means active, so the last place of the row is lit.
    expect([pageOf(view, 'c_now'), pageOf(childAt(view, 'btn_talent5'), 'IsActivation')]).toEqual([2, 0]);
    childAt(view, 'btn_ltx1').dispatch('click');
    expect(sent).toEqual([]);
  });
});

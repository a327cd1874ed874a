/*
 * The tests drive the talent, union and second job pages of a hero from tap to reply. A tap puts a
 * request into the shared list `sent`, the test plays the server by calling a HeroLogic receiver
 * or changing the hero, and setData then refreshes the page. Animations and windows that open
 * later need world.advance, since time moves only when a test moves it. Item counts, sent
 * requests, open windows and the talent fields of HeroData are shared, so they are reset before
 * each test.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { catchRequests, sent } from '../../../core/testing/sentRequests';
import { HeroId, ItemId } from '../../../core/testing/ids';
import type { World } from '../../../engine/testing/headless';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import { UiObject } from '../../../engine/ui/UiObject';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { PanelManage } from '../../../ui/framework/PanelManage';
import { isShown, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import '../../register';
import { jobLevel, nextJobCost } from '../shared/jobs';
import { HeroinfoUI_Transfer } from './HeroinfoUI_Transfer';
import { HeroInfo_Union } from './HeroInfo_Union';
import { HeroInfoUI_Talent } from './HeroInfoUI_Talent';

const { LEANDROS, ALDRIC } = HeroId;
const { API } = Proto;
const STONE = 141001;
const SOUL = 70001;
const SILVER = GameDataConfig.RESOURCE_ID_SILVER;

let world: World;
/**
 * The mocked CharData getters look here at each access, so a test can take an item away while a
 * page is open.
 */
const itemCounts: Record<number, number> = {};
/**
 * Stands in for the window around the talent page, of which the page gets just the mask that is
 * shown during the animation.
 */
const host = { talentMask: new UiObject() };
/**
 * Walks down the names of the path, separated by slashes, and taps the last child. A wrong name
 * fails at once instead of skipping the tap.
 */
const click = (page: { m_comBase: unknown }, path: string) =>
  path
    .split('/')
    .reduce((from, name) => from.findChild(name) as UiComponent, page.m_comBase as UiComponent)
    .dispatch('click');
const stateOf = (page: { m_comBase: unknown }, controller: string, child?: string) => {
  const base = page.m_comBase as UiComponent;
  return pageOf(child ? (base.findChild(child) as UiComponent) : base, controller);
};

/**
 * Makes a hero who meets the requirements of the three pages unless `fields` says otherwise, and
 * stores him by id. A second call with the same id replaces the first hero, so tests with two
 * heroes pass another id and uid.
 */
function hero(fields: Partial<HeroDataClass> = {}): HeroDataClass {
  const made = Object.assign(
    new HeroDataClass(),
    {
      id: LEANDROS,
      uid: 1,
      lv: 60,
      star: 6,
      rank: 4,
      job: 1,
      potential: 4,
      needSoul: SOUL,
      talentSkill: '9:0:9300011,18:0:9300012',
      talentSite: 0,
    },
    fields,
  );
  // Must follow the assignment, so that it works on the final fields, including a heroUnion given
  // by the test.
  made.refreshHeroActUnion();
  return (HeroData.getHero()[made.id] = made);
}

beforeAll(async () => {
  // The panel code has to be loaded before the panels start, hence the await.
  await loadPanelCode();
  world = startPanels();
  Object.assign(ManageBasis, { CharData, HeroData: HeroData.inst });
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => itemCounts[Number(id)] ?? 0);
  vi.spyOn(CharData, 'silver', 'get').mockImplementation(() => itemCounts[SILVER]);
  vi.spyOn(CharData, 'gold', 'get').mockImplementation(() => itemCounts[GameDataConfig.RESOURCE_ID_GOLD]);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  // Only one request of each kind can be open until the test replies to it.
  catchRequests({ oneOpen: true });
});

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  // Empties the array in place, because `sent` is an import that cannot be reassigned and the
  // request catcher fills the same array.
  sent.length = 0;
  Object.assign(itemCounts, {
    [STONE]: 1000,
    [SOUL]: 1000,
    [SILVER]: 1e6,
    [GameDataConfig.RESOURCE_ID_GOLD]: 1000,
    20651: 100,
    20652: 100,
  });
  // Values left by a talent test would make the next page believe that a talent has just risen.
  Object.assign(HeroData.inst, { lastSite: undefined, upTalentHeroId: 0 });
  HeroData.TransferTime = 0;
});

describe('talents', () => {
  // One digit for each of the nine talents on the page, 1 if lit. Page 0 of the controller is the
  // lit one, so the value is turned round.
  const lit = (page: HeroInfoUI_Talent) =>
    Array.from({ length: 9 }, (_, i) => (stateOf(page, 'IsActivation', `btn_talent${i}`) === 0 ? 1 : 0)).join('');
  // Imitates a successful upgrade: the old site must be recorded before talentSite changes,
  // because the page animates from lastSite to the new site.
  const risen = (page: HeroInfoUI_Talent, shown: HeroDataClass, site: number) => {
    Object.assign(HeroData.inst, { lastSite: shown.talentSite, upTalentHeroId: shown.id });
    shown.talentSite = site;
    page.setData(shown, 0);
  };

  // The number in each row is the expected page of IsComplete. The first row combines too few
  // stars with site 18, the last in talentSkill, so it fails if completion is checked before the
  // stars.
  it.each([
    ['closed below the required star, even if all sites are active', { star: 3, talentSite: 18 }, 3],
    ['complete at the last site', { talentSite: 18 }, 1],
    ['waiting for a higher level', { lv: 11 }, 2],
    ['open', { lv: 12 }, 0],
  ])('are %s', (_what, fields, state) => {
    const page = new HeroInfoUI_Talent(host);
    page.setData(hero(fields));
    expect(stateOf(page, 'IsComplete')).toBe(state);
    click(page, 'btn_UpTalent_ltx');
    // Page 0, the open state, is the only one here in which a tap may send a request.
    expect(sent).toHaveLength(state ? 0 : 1);
  });

  it('light up one after the other; then the next page is shown and the window reacts to taps again', () => {
    const page = new HeroInfoUI_Talent(host);
    const shown = hero({ talentSite: 6 });
    page.setData(shown);
    risen(page, shown, 9);
    // Sites 7, 8 and 9 light up in turn: the first within 50 ms, the second within the next 500.
    world.advance(50);
    expect([lit(page), host.talentMask.visible]).toEqual(['111111100', true]);
    world.advance(500);
    expect(lit(page)).toBe('111111110');
    world.advance(1000);
    // Site 9 completes the first nine talents, so the page moves on to floor 1, where none is lit
    // yet, and the mask disappears.
    expect([page.Floor, lit(page), host.talentMask.visible]).toEqual([1, '000000000', false]);
    expect(isShown(Idx.COMMON_HERO_TALENTSKILL)).toBe(true);
  });

  it('are all active after a tap on the mask; the next hero is shown without animation', () => {
    const page = new HeroInfoUI_Talent(host);
    const shown = hero({ talentSite: 9 });
    page.setData(shown);
    // Both sites lie on floor 1, where site 13 means 13 - 9 = 4 lit talents. The tap on the mask
    // shows them without any time passing.
    risen(page, shown, 13);
    host.talentMask.dispatch('click');
    expect([lit(page), host.talentMask.visible]).toEqual(['111100000', false]);
    page.setData(hero({ id: ALDRIC, uid: 2, talentSite: 2 }), 0);
    expect([lit(page), host.talentMask.visible]).toEqual(['110000000', false]);
  });

  it('show where to get what is missing instead of sending a request', () => {
    const page = new HeroInfoUI_Talent(host);
    const wanted: unknown[] = [];
    // Replaces the opening of windows, so that the test sees which item and amount the player is
    // led to. The comparison just gives the mock a boolean to return.
    const source = vi.spyOn(PanelManage.inst, 'showPanel').mockImplementation((_id, record) => {
      const { itemID, demandNum } = record as unknown as { itemID: number; demandNum: number };
      return wanted.push([itemID, demandNum]) > 0;
    });
    page.setData(hero());
    itemCounts[STONE] = 0;
    click(page, 'btn_UpTalent_ltx2');
    // The stones are refilled before the silver is removed, so that each tap lacks exactly one
    // thing.
    itemCounts[STONE] = 1000;
    itemCounts[SILVER] = 0;
    click(page, 'btn_UpTalent_ltx2');
    expect(wanted).toEqual([
      [STONE, 3],
      [SILVER, 1000],
    ]);
    expect(sent).toEqual([]);
    // PanelManage.inst is shared, and later tests need windows that really open.
    source.mockRestore();
  });
});

describe('unions', () => {
  // The position gives the type, counted from 1: the second pair becomes the line of type 2.
  const lines = (...steps: [lv: number, num: number][]) => steps.map(([lv, num], i) => ({ type: i + 1, lv, num }));

  it('raise the selected line, also after a reply, and once for two taps', () => {
    const page = new HeroInfo_Union();
    const shown = hero({ heroUnion: lines([1, 2], [0, 10], [0, 1], [0, 1]) });
    page.setData(shown);
    click(page, 'com_union2');
    click(page, 'btn_add');
    // The first request is still unanswered, so the second tap must not add another one.
    click(page, 'btn_add');
    expect(sent).toEqual([[API.ProtoHero_UpgradeHeroAttackReq, { heroUid: 1, type: 2 }]]);
    sent.length = 0;
    // The reply names neither hero nor line, yet it must change the line that was requested. That
    // line goes from level 0, step 10 to level 1, step 1, which also opens the window for a new
    // level.
    HeroLogic.recvUpgradeHeroAttackResp({ lv: 1, num: 1 });
    // The false keeps the selected line; the tap below proves it by asking for type 2 again.
    page.setData(shown, false);
    world.advance(50);
    expect([shown.heroUnion[1], isShown(Idx.HERO_UNION_STAR)]).toEqual([{ type: 2, lv: 1, num: 1 }, true]);
    click(page, 'btn_add');
    expect(sent[0][1]).toEqual({ heroUid: 1, type: 2 });
  });

  it('cannot be raised below the required star or at the end of a line', () => {
    const page = new HeroInfo_Union();
    page.setData(hero({ star: 4 }));
    expect([stateOf(page, 'c_state'), stateOf(page, 'c_chosse', 'com_union1')]).toEqual([0, 0]);
    click(page, 'btn_add');
    // The default hero has enough stars, so here only the end of the line, level 2 with step 10,
    // can stop the tap.
    page.setData(hero({ heroUnion: lines([2, 10], [0, 1], [0, 1], [0, 1]) }));
    click(page, 'btn_add');
    expect(sent).toEqual([]);
  });

  it('reset the line of the open tab and keep that tab open', () => {
    const shown = hero({ heroUnion: lines([1, 2], [1, 1], [0, 1], [0, 1]) });
    openPanel(Idx.HERO_UNION_PROP, { heroData: shown });
    world.advance(50);
    const view = viewOf(Idx.HERO_UNION_PROP);
    const tabs = view.findChild('lst_tab') as { selectedIndex: number };
    // Taps the button, then runs the OK handler of the newest window request, as if the player had
    // agreed. It reads `box`, so it may be called only after the spy exists.
    const confirm = () => {
      (view.findChild('btn_add') as UiObject).dispatch('click');
      const asked = box.mock.calls.at(-1)![1] as unknown as { okHandler: { run(): void } };
      asked.okHandler.run();
    };
    // Records the calls but still lets them through. It starts after the window is open, so that
    // opening is not among them.
    const box = vi.spyOn(PanelManage.inst, 'showPanel');
    rowOf(view, 'lst_tab', 2).dispatch('click');
    confirm();
    expect(sent).toEqual([[API.ProtoHero_HeroAttackResetReq, { heroUid: 1, type: 2 }]]);
    sent.length = 0;
    HeroLogic.recvHeroAttackResetResp({ lv: 0, num: 1, item: '' });
    // The tab with index 2 belongs to the line of type 2. Once the line is back at level 0, step
    // 1, there is nothing to reset and the button is disabled.
    expect([
      tabs.selectedIndex,
      pageOf(view, 'c_tab'),
      (view.findChild('btn_add') as UiObject & { enabled: boolean }).enabled,
    ]).toEqual([2, 2, false]);
    box.mockRestore();
  });
});

describe('second jobs', () => {
  // A site such as 101016 starts with the job, 101. The last step of a level already counts as the
  // next level: 101019 gives level 2 and its price in another item, while 101039 has no further
  // price.
  it.each([
    ['before the first step', 0, 1, false, `3:${ItemId.SILVER}:1000,3:${ItemId.NOVICES_LETTER}:1`],
    ['inside a level', 101016, 1, false, `3:${ItemId.SILVER}:7000,3:${ItemId.NOVICES_LETTER}:3`],
    ['after the last step of a level', 101019, 2, false, `3:${ItemId.SILVER}:2000,3:${ItemId.ADEPTS_LETTER}:1`],
    ['at the end', 101039, 3, true, ''],
  ])('know their level and the next price %s', (_what, jobSite, level, atTop, cost) => {
    expect([jobLevel({ secondJob: 101, jobSite }), nextJobCost({ secondJob: 101, jobSite })]).toEqual([
      { level, atTop },
      cost,
    ]);
  });

  // Delivers the server's reply for the hero with uid 1. Clearing `sent` first means that its
  // length afterwards counts only requests made after this reply.
  const answer = (site: number) => {
    sent.length = 0;
    HeroLogic.recvUpJobLv({ heroUid: 1n, jobStr: `101:${site}` });
  };

  // Each row holds the site to start from and the event that must end the automatic steps.
  it.each([
    ['the end of the level', 101017, () => answer(101019)],
    [
      'a missing item',
      101015,
      () => {
        itemCounts[20651] = 0;
        answer(101017);
      },
    ],
    [
      'a refusal',
      101015,
      () => GameEventManager.event(GameEventType.REQUEST_FAILED, [API.ProtoHero_HeroUpJobLvReq, 2, undefined]),
    ],
    [
      'a switch to another hero',
      101015,
      (page: HeroinfoUI_Transfer) => page.setData(hero({ id: ALDRIC, uid: 2, secondJob: 102, jobSite: 102015 })),
    ],
    ['a switch to the list of jobs', 101015, (page: HeroinfoUI_Transfer) => click(page, 'btn_R')],
  ])('are learned step by step until %s', (_what, from, end) => {
    const page = new HeroinfoUI_Transfer();
    const shown = hero({ secondJob: 101, jobSite: from });
    page.setData(shown);
    click(page, 'btn_Up_one');
    answer(from + 1);
    page.setData(shown, true);
    world.advance(700);
    // One tap starts the series: after the reply and the pause the page has sent the next request
    // by itself, and tenClick is 1 while the series runs.
    expect([sent.length, page.tenClick]).toEqual([1, 1]);
    end(page);
    // The first hero is refreshed even after a switch, which must not start the series again.
    page.setData(shown, true);
    world.advance(700);
    expect(page.tenClick).toBe(0);
  });

  it('show the window for a new level only if the hero who has reached it is still shown', () => {
    const page = new HeroinfoUI_Transfer();
    const shown = hero({ secondJob: 101, jobSite: 101018 });
    // Another hero is on the page when the reply for uid 1 arrives, so his refresh must not show
    // the window.
    page.setData(hero({ id: ALDRIC, uid: 2, secondJob: 102, jobSite: 102019 }));
    answer(101019);
    page.setData(HeroData.getHeroById(ALDRIC)!, true);
    world.advance(50);
    expect(isShown(Idx.HERO_JOB_STAR)).toBe(false);
    // Puts the hero back before the last step of the level, so that the same reply completes the
    // level again, this time while he is shown.
    shown.jobSite = 101018;
    page.setData(shown);
    answer(101019);
    page.setData(shown, true);
    world.advance(50);
    expect(isShown(Idx.HERO_JOB_STAR)).toBe(true);
  });

  it('can be changed for the price of the day, but not to the current job', () => {
    const page = new HeroinfoUI_Transfer();
    const shown = hero({ secondJob: 101, jobSite: 101012 });
    const gold = vi.spyOn(CharData, 'ShowGoldInsufficientPopup').mockReturnValue();
    HeroData.TransferTime = 9;
    // One less than the price of 200, so that the tap must lead to the popup and not to a change.
    itemCounts[GameDataConfig.RESOURCE_ID_GOLD] = 199;
    page.setData(shown);
    click(page, 'btn_R');
    const job = (index: number) => rowOf(page.m_comBase, 'lis_job', index);
    expect([pageOf(job(0), 'c_state'), pageOf(job(1), 'c_state')]).toEqual([1, 2]);
    // Both jobs are tapped but the popup is asked for once: the tap on the current job, in row 0,
    // does nothing.
    for (const index of [0, 1]) (job(index).findChild('btn_choose') as UiObject).dispatch('click');
    expect(gold.mock.calls).toEqual([[200]]);

    // At the start of a new day the price falls, even while the jobs are shown.
    const price = () => (job(1).findChild('com_cost') as UiObject).text;
    const before = price();
    HeroData.TransferTime = 0;
    page.setData(shown, false);
    // The refresh must keep the list of jobs open and still replace the price in it.
    expect([pageOf(page.m_comBase, 'c_choose'), price() === before]).toEqual([1, false]);
  });
});

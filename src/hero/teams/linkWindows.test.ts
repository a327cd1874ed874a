/*
 * Drives the windows around hero teams in a headless world: skill links, revival of teams and
 * officers, the warning before a fight, and the link count of the team window. The tests share one
 * world and one hero roster; before each of them the windows are hidden and the caught requests
 * dropped. Changes to the roster, the bag counts and the registered stubs carry over to later
 * tests. Windows change over time, so the world is advanced before results are read.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { BattleType } from '../../core/BattleType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiList } from '../../engine/ui/UiList';
import type { World } from '../../engine/testing/headless';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { PanelManage } from '../../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { HeroData } from '../heroes/HeroData';
import { HeroDataClass } from '../heroes/HeroDataClass';
import { BRIEF_TIPS } from './HeroTeamLinkEffect';
import { bySkill, type Link } from './linkGroups';
import '../register';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { isShowPowerMB } from './teamChecks';
import { partOf } from '../../core/testing/partOf';
import { HeroId } from '../../core/testing/ids';

const { LEANDROS, ALDRIC, SORCHA, RASHAD } = HeroId;
const SCROLL = 20301;

let world: World;
const itemCounts: Record<number, number> = {};

const hero = (id: number) =>
  Object.assign(new HeroDataClass(), { id, uid: id, name: `hero ${id}`, country: 1, potential: 3, FSkId: [1, 2] });
/**
 * `slvA` is fixed at 1, so a link is active unless `slvB` is 0. The skills carry only an id, which
 * is what `bySkill` groups by.
 */
const link = (a: number, b: number, skill = 1, slvB = 1): Link =>
  ({ heroA: hero(a), heroB: hero(b), skA: { id: skill }, skB: { id: 2 }, slvA: 1, slvB }) as never;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  // The bag stub reads `itemCounts` at each call, so a test can change a count between two
  // openings of a window without registering the stub again.
  Object.assign(ManageBasis.classes, {
    WorldMapData,
    CityWarLogic: { getPlayerDispatchGroup() {} },
    BagData: { inst: { getItemNum: (id: number) => itemCounts[id] ?? 0 } },
  });
  catchRequests();
  for (const id of [LEANDROS, ALDRIC, SORCHA]) HeroData.getHero()[id] = hero(id);
});

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  sent.length = 0;
});

it('draws one diagram for each skill that triggers others, with the best skill of every partner', () => {
  const links = [
    link(ALDRIC, LEANDROS, 7),
    link(LEANDROS, ALDRIC, 3, 0),
    link(LEANDROS, ALDRIC, 3, 4),
    link(LEANDROS, SORCHA, 3),
  ];
  // Skill 3 comes before skill 7 because `bySkill` sorts by skill id, although the link of skill 7
  // is first in the input. For ALDRIC, level 4 replaces level 0 under the same map key, which
  // keeps his place ahead of SORCHA.
  expect(bySkill(links).map((group) => group.map(({ heroB, slvB }) => [heroB.id, slvB]))).toEqual([
    [
      [ALDRIC, 4],
      [SORCHA, 1],
    ],
    [[LEANDROS, 1]],
  ]);
  for (const aryHero of [links, links.slice(0, 1), []]) {
    openPanel(Idx.HERO_LINK, { aryHero });
    world.advance(50);
    expect(viewOf(Idx.HERO_LINK).findController('c_assist')!.selectedIndex).toBe(aryHero.length ? 0 : 1);
  }
});

it('shows new links hero by hero, and calls its handler when it closes', () => {
  const closed = vi.fn();
  // ALDRIC has one link and LEANDROS two. The checks below expect the row with two links first,
  // though the link of ALDRIC leads the input.
  openPanel(Idx.HERO_TEAM_LINK_EFFECT, {
    aryHero: [link(ALDRIC, LEANDROS), link(LEANDROS, SORCHA), link(LEANDROS, SORCHA, 2)],
    cHandler: Callback.of(null, closed),
  });
  const window = viewOf(Idx.HERO_TEAM_LINK_EFFECT);
  world.advance(100);
  const items = [0, 1].map((index) => rowOf(window, 'lst_skilltips', index));
  expect(items.map((item) => item.visible)).toEqual([true, false]);
  // Two skills of the same triggered hero count as two links, but the hero is listed once.
  expect(childAt(items[0], 'text_dec').text).toBe('2');
  expect(childAt<UiList>(items[0], 'com_hero2/lst_hero').numItems).toBe(1);
  // The times add up: the second row is hidden at 100, shown at 500 with `c_style` still on page
  // 0, and the page is 1 at 2100.
  world.advance(400);
  expect([items[1].visible, window.findController('c_style')!.selectedIndex]).toEqual([true, 0]);
  world.advance(1600);
  expect(window.findController('c_style')!.selectedIndex).toBe(1);
  childAt(window, 'btn_choose').dispatch('click');
  childAt(window, 'btn_none').dispatch('click');
  expect([GameLocalStorage.getItem(BRIEF_TIPS), closed.mock.calls.length]).toEqual(['1', 1]);
});

it('revives the chosen teams, or all that can still be revived', () => {
  // A team whose `nRebirthValue` has reached `nMaxRebirthValue` cannot be revived again. Here that
  // is team 2, with 3 of 3, so it is absent from both requests below.
  const team = (nTeamID: number, aryHeroID: number[], nRebirthValue: number) => ({
    nTeamID,
    nCityID: 5,
    aryHeroID,
    nRebirthValue,
    nMaxRebirthValue: 3,
  });
  const open = () => {
    openPanel(Idx.HERO_TEAM_REBIRTH_WND, {
      aryTeam: [team(1, [LEANDROS, ALDRIC], 0), team(2, [SORCHA], 3), team(3, [SORCHA], 2)],
    });
    world.advance(50);
    return viewOf(Idx.HERO_TEAM_REBIRTH_WND);
  };
  const enabled = (window: UiComponent) =>
    ['btn_rebirth', 'btn_rebirthall'].map((name) => childAt(window, name).enabled);
  // Reviving all teams costs 60 scrolls: 10 for each of the two heroes of team 1, and 40 for the hero of team 3, who
  // was revived twice before.
  itemCounts[SCROLL] = 59;
  let window = open();
  expect(enabled(window)).toEqual([false, false]);
  // Both rows are clicked, yet only team 1 ends up in the request. Its two heroes cost 20 scrolls,
  // which 59 can pay, so this button is enabled while reviving all stays disabled.
  for (const index of [0, 1]) rowOf(window, 'lst_hero', index).dispatch('click');
  expect(enabled(window)).toEqual([true, false]);
  childAt(window, 'btn_rebirth').dispatch('click');
  expect(isShown(Idx.HERO_TEAM_REBIRTH_WND)).toBe(false);
  itemCounts[SCROLL] = 60;
  window = open();
  childAt(window, 'btn_rebirthall').dispatch('click');
  world.advance(50);
  const [box] = PanelManage.inst.getPanelById(Idx.COMMON_MESSAGEBOX)!.BoxShowMap.values();
  box.com.getChild('butn_ok_ltx').dispatch('click');
  const REVIVE = Proto.API.ProtoCityWar_CityWarReviveHeroReq;
  expect(sent).toEqual([
    [REVIVE, { heroStrs: '', cityId: 5, groupUid: [1] }],
    [REVIVE, { heroStrs: '', cityId: 5, groupUid: [1, 3] }],
  ]);
});

it('revives the ticked officers, also when the window is opened a second time', () => {
  const sendCityPosCommon = vi.fn();
  Object.assign(ManageBasis.classes, { CityLogic: { sendCityPosCommon } });
  ManageBasis.CityData = partOf({
    CityOfficerDeadHero: [LEANDROS, ALDRIC, SORCHA],
    PlayerPosInfo: { recoverTimes: 2 },
  });
  // Each round gives the heroes to tap and the ids expected in the request. In the first, the
  // second tap on LEANDROS takes him out again, which leaves ALDRIC. The last round expects SORCHA
  // alone, so the selection of the round before must not survive reopening.
  for (const [taps, ticked] of [
    [[LEANDROS, ALDRIC, LEANDROS], `${ALDRIC}`],
    // The player has only two revivals left, so the third tap must select nobody.
    [[LEANDROS, ALDRIC, SORCHA], `${LEANDROS},${ALDRIC}`],
    [[SORCHA], `${SORCHA}`],
  ] as const) {
    openPanel(Idx.COMMON_BATTLE_REVIVE);
    world.advance(500);
    const window = viewOf(Idx.COMMON_BATTLE_REVIVE);
    const rows = childAt<UiList<UiButton>>(window, 'lst_hero').children as UiButton[];
    for (const id of taps) {
      const row = rows.find(({ name }) => name === `hero_${id}`)!;
      world.tap(row);
      // The server can send this message about the offices at any time. The selection must stay.
      GameEventManager.eventMsg(Proto.API.ProtoCityPos_CityPosCommonReq, {});
      world.advance(500);
    }
    expect(rows.filter(({ selected }) => selected).map(({ name }) => name)).toEqual(
      ticked.split(',').map((id) => `hero_${id}`),
    );
    childAt(window, 'btn_rebirth2').dispatch('click');
    expect(sendCityPosCommon).toHaveBeenLastCalledWith(5, 0, null, ticked);
  }
});

it('neither a second press on the fight button nor the close button confirms a warning', () => {
  const level = vi.spyOn(CharData, 'lv', 'get').mockReturnValue(20);
  const fight = vi.fn();
  expect(isShowPowerMB(1, 1000, 0, 0, Callback.of(null, fight))).toBe(true);
  world.advance(400);
  // The press lands near the lower right corner of the stage, where the fight button is expected.
  // The warning must stay open and `fight` must not run.
  world.click(stage.width - 100, stage.height - 40);
  expect([isShown(Idx.COMMON_MESSAGEBOX), fight.mock.calls.length]).toEqual([true, 0]);
  const [{ com }] = PanelManage.inst.getPanelById(Idx.COMMON_MESSAGEBOX)!.BoxShowMap.values();
  const cross = com.getChild('com_window').getChild('btn_close');
  world.tap(cross);
  expect([isShown(Idx.COMMON_MESSAGEBOX), fight.mock.calls.length]).toEqual([false, 0]);
  // Ends the fixed level of 20, so that it does not reach the test that follows.
  level.mockRestore();
});

it('the team window counts the links of heroes who learn their skills while it is open', () => {
  // All four levels start at 0, so a link between these two heroes is not active yet and the first
  // count is 0.
  const [first, second] = [LEANDROS, RASHAD].map((id) =>
    Object.assign(hero(id), { FSkId: HeroData.getHeroAllSkill(id, 3)[1], FSkLv: [0, 0, 0, 0] }),
  );
  Object.assign(HeroData.getHero(), { [LEANDROS]: first, [RASHAD]: second });
  openPanel(Idx.HERO_TEAM_WND, {
    nFormationID: BattleType.COMBAT_TYPE_ZX,
    strSpecifiedDefaultHero: `${LEANDROS},${RASHAD}`,
  });
  const count = () => childAt(viewOf(Idx.HERO_TEAM_WND), 'btn_assist/text_num').text;
  expect(count()).toBe('0');
  // The roster holds these same two objects, so setting their levels changes the player's heroes.
  // The event must follow, because a handler run earlier would still find levels of 0.
  first.FSkLv = second.FSkLv = [1, 1, 1, 1];
  GameEventManager.event(GameEventType.HERO_UPDATA);
  world.advance(50);
  expect(count()).toBe('1');
});

/*
 * Tests the main interface with real panels in a headless world: which parts are visible, the icon
 * bar, shortcuts, resources, and the windows that follow a level-up. The world, the panel manager
 * and the tables are built once and shared; before each test the panels are closed, the player is
 * put back to level 5 and the interface is opened anew on the world map. A test usually changes
 * player data or a spied method, sends the game event that announces it, advances the clock, and
 * then reads the display. Spies and singletons outlive a test, so many tests put back what they
 * changed.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { GloryState } from '../activity/privilegeRules';
import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { TimeUtil } from '../core/TimeUtil';
import { HeroId } from '../core/testing/ids';
import { stage } from '../engine/Stage';
import type { World } from '../engine/testing/headless';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { EscortData } from '../events/EscortData';
import '../fieldmap/register';
import { HomeMap } from '../home/city/HomeMap';
import '../home/register';
import { LegionData } from '../legion/LegionData';
import { GuideMissionLogic } from '../tasks/GuideMissionLogic';
import '../tasks/register';
import { PlayerSettings } from '../player/PlayerSettings';
import { PanelManage } from '../ui/framework/PanelManage';
import { startPanels, table } from '../ui/framework/testing/panels';
import { CityCellData } from '../worldmap/CityCellData';
import { CityData } from '../worldmap/CityData';
import { CAPITAL, WarType } from '../worldmap/cityRules';
import { WorldMap } from '../worldmap/WorldMap';
import { WorldMapData } from '../worldmap/WorldMapData';
import { ConditionButton as B } from './ConditionButton';
import type { FunctionIcon } from './FunctionIcon';
import { ComWarnEffectData } from './ComWarnEffectData';
import { FunctionOpenData } from './FunctionOpenData';
import { MainInterface } from './MainInterface';
import type { MainUnderCondition } from './MainUnderCondition';
import type { MainUnderUI } from './MainUnderUI';
import type { PlayerHeadIcon } from './PlayerHeadIcon';
import { PlayerUplevelData } from './PlayerUplevelData';
import './register';
import { LoginLogic } from '../net/LoginLogic';
import { BagData } from '../items/BagData';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import '../player/testing/player';
import { KingMissionPlan } from '../events/KingMissionPlan';

// Runs while the module loads, and therefore before `beforeAll` starts the panels.
Object.assign(ManageBasis.classes, { BagData, CampData, HeroData, LegionData, LoginLogic });

/**
 * Column names of the function table. `gate` fills them by position, so a new column needs a value
 * at the same place there.
 */
const FUNCTIONS = 'id name memo lv icon sort window guideid pl_id pl_param asTarget targetReward function';
/**
 * A row with 13 values, one for each name in `FUNCTIONS`. `gate(F.AUCTION, 1, '1:30:2')` gives
 * level 1, window 0 and list 1, sort index 30 and label 2. `guideid` is always 0, so no row brings
 * a lesson.
 */
const gate = (id: F, lv = 1, sort = '', window = 0) => [id, `f${id}`, '', lv, '', sort, window, 0, '', '', 0, '', ''];

/**
 * The functions that have a row of their own in `beforeAll`. Both places must name the same ones:
 * a function that is only in the table gets a second row from `closed`, and one that is only here
 * gets no row.
 */
const OPEN = new Set([
  F.PLAYER_HEAD_ICON,
  F.LORD,
  F.SHOP,
  F.HOME_BATTLE,
  F.GUIDE_MISSION,
  F.HOME_ARENA,
  F.LEGION,
  F.TASK_DAILY,
  F.ALL_RANK,
  F.MAP_STAR,
  F.AUCTION,
  F.MAIL,
  F.TRIGGERGIFT,
  F.EVENT_ESCORT,
  F.DYNASTY_HEGMONY,
  F.RECHARGE_CARD,
  F.MAP_CITY_FIGHTING,
  F.KING_MISSION,
  F.HOME_PUB,
  F.INSTANCE_HERO_CHAPTER,
  F.WMAP_HEROFIGHTING,
]);
/**
 * Rows for all other functions, with level 99, which no test reaches. `Object.values` of a numeric
 * enum also returns the names of its members, so the filter keeps only the numbers.
 */
const closed = () =>
  Object.values(F)
    .filter((id): id is F => typeof id === 'number' && !OPEN.has(id))
    .map((id) => gate(id, 99));

let world: World;
let panels: PanelManage;
let host: MainInterface;
/**
 * Player data that `beforeEach` copies into `CharData`. Tests raise the level in `CharData`, and
 * the next copy undoes that.
 */
const player = {
  lv: 5,
  exp: 0,
  vipLv: 0,
  charName: 'Aurelia',
  FunGotIds: null as number[] | null,
  playerUid: 7,
  m_DrumLv: 1,
  getHeadId: 0,
  worldLv: 1,
  severLv: 1,
  getTotalPower: () => 100,
  // Resource 10005 is locked, which the test of the resource bar relies on.
  getResIsOpen: (id: number) => id !== 10005,
  isColorGoldSwitch: () => false,
  getBaseAttr: () => 0,
  getCurServerTime: () => 0,
  canActivityDrumpt: () => false,
  drumRedPoint: () => false,
  godBeastRedPoint: () => false,
  checkComRwdSign: () => false,
};
/**
 * Only sets the number of the scene and sends no event. A test that wants the interface to react
 * opens it again or sends `SCENE_CHANGE_COMPLETE`.
 */
const scene = (id: SceneType) => ((ManageBasis.SceneManage as { CurrSceneID: number }).CurrSceneID = id);
/**
 * Names of the visible parts in the order of `MainUIMap`. Comparisons with `toEqual` therefore
 * check that order too.
 */
const shown = () => [...host.MainUIMap.values()].filter((info) => info.visible).map((info) => info.name);
/**
 * The caller states the type, and nothing checks it. An unknown name throws here, because the
 * lookup returns undefined.
 */
const group = <T>(name: string) => host.MainUIMap.get(name)!.Com as T;

// Levels and windows in this table carry the level-up tests. Levels 6 and 7 open a function with
// window 1, level 8 opens none, and level 9 has one with window 3 and one with window 4. Rewards
// exist only for levels 6 and 7, and both include 10001. Changing a row can therefore alter
// expectations far below.
beforeAll(() => {
  world = startPanels(
    {
      FunctionLv_A: table(
        FUNCTIONS,
        ...[F.PLAYER_HEAD_ICON, F.LORD, F.SHOP, F.HOME_BATTLE, F.EVENT_ESCORT, F.GUIDE_MISSION].map((id) => gate(id)),
        gate(F.HOME_PUB, 4, '', 1),
        gate(F.INSTANCE_HERO_CHAPTER, 4, '', 1),
        gate(F.WMAP_HEROFIGHTING, 5, '', 1),
        gate(F.HOME_ARENA, 6, '', 1),
        gate(F.LEGION, 7, '', 1),
        gate(F.TASK_DAILY, 9, '', 3),
        gate(F.ALL_RANK, 1, '1:10'),
        gate(F.MAP_STAR, 1, '1:-1'),
        gate(F.AUCTION, 1, '1:30:2'),
        gate(F.MAIL, 1, '2'),
        gate(F.TRIGGERGIFT, 1, '1:50'),
        gate(F.DYNASTY_HEGMONY, 9, '1:60', 4),
        gate(F.RECHARGE_CARD, 1, '104:2'),
        gate(F.MAP_CITY_FIGHTING, 1, '104:1'),
        gate(F.KING_MISSION, 1, '104:3'),
        ...closed(),
      ),
      UserLv_A: table('id exp rewards', [5, 10, ''], [6, 10, '3:10001:1,3:10002:2'], [7, 10, '3:10001:3'], [8, 10, '']),
    },
    player,
  );
  // Fixed answers that let the panels open and send messages without a connection or a platform
  // SDK.
  Object.assign(ManageBasis, {
    WorldMap,
    GameSocket: { isConnected: () => true, sendMsg: () => true },
    SdkProcess: { sdkInterceptPanel: () => false, platform: '' },
    TaskLogic: { isShowRedDot_Achievement: () => false },
    PropertySLogic: { getTotalAttr: () => 0 },
    TweenEffect: { ListItemMoveObj: () => {} },
    DataStatistics: { OpenPanel: () => {}, ClosePanel: () => {}, TaskUpload: () => {} },
  });
  panels = PanelManage.inst;
});

// The level and the scene must be set before the interface opens, because both decide which parts
// it shows. Advancing 40 ms then gives updates that wait for a frame time to run. `host` is
// fetched again each time.
beforeEach(() => {
  panels.hideAll();
  player.lv = 5;
  Object.assign(ManageBasis.CharData, player);
  GuideMissionLogic.clearData();
  scene(SceneType.WMAP);
  panels.showPanel(P.MAIN_INTERFACE);
  host = panels.getPanelById(P.MAIN_INTERFACE)!;
  world.advance(40);
});

describe('the main interface', () => {
  it('shows each part only if the scene, the level and other features allow it', () => {
    expect(shown()).toEqual([
      'com_player_head',
      'gro_chat',
      'gro_menu_up',
      'gro_menu_down',
      'lst_mission',
      'lst_Condition',
    ]);
    // The event takes the name of a part and whether it may be seen. The unknown name `nobody`
    // must have no effect and must not throw.
    GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, ['gro_chat', false]);
    GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, ['nobody', true]);
    expect(shown()).not.toContain('gro_chat');
    // A hidden part has no rectangle, so callers of `getRect` have to expect null.
    expect(MainInterface.getRect('gro_chat')).toBeNull();
    // The interface is closed and opened again because `scene` alone does not tell it about the
    // change.
    panels.hidePanel(P.MAIN_INTERFACE);
    scene(SceneType.HEGEMONY);
    panels.showPanel(P.MAIN_INTERFACE);
    expect(shown()).toEqual(['gro_rmap_left', 'gro_rmap_right_up', 'gro_rmap_up', 'gro_chat']);
  });

  it('hides the hand that points at the missions in a scene without missions', () => {
    // The hand lies in one of the layers of the interface, so each layer is searched and the first
    // hit is taken.
    const hand = (host.children as UiComponent[]).map((layer) => layer.findChild('gp_hand')).find(Boolean)!;
    GameEventManager.event(E.SHOW_GUIDE_HAND, true);
    expect(hand.visible).toBe(true);
    panels.hidePanel(P.MAIN_INTERFACE);
    scene(SceneType.HEGEMONY);
    panels.showPanel(P.MAIN_INTERFACE);
    expect(hand.visible).toBe(false);
  });

  it('takes no taps at the places of hidden parts', () => {
    panels.hidePanel(P.MAIN_INTERFACE);
    scene(SceneType.HEGEMONY);
    panels.showPanel(P.MAIN_INTERFACE);
    // The position on the stage is taken before the parts are moved away, so that both clicks
    // below hit the same point.
    const { x, y } = (host.getBtn('com_place') as UiComponent).getChild('Btn_Showcan').localToStage(27, 31);
    // With the replaced result, the click is counted but opens no window.
    const open = vi.spyOn(panels, 'showPanel').mockReturnValue(true);
    // The first round hides the parts, the second brings them back. The number of calls adds up
    // over both rounds: 0 after the click on the empty place, 1 after the click on the button that
    // has returned.
    const opened = [false, true].map((isBack) => {
      MainInterface.playGroups('ani_hide1', isBack, 0, () => {});
      world.advance(1000);
      world.click(x, y);
      return open.mock.calls.length;
    });
    // Restored before the assertion, so that a failure does not leave `showPanel` replaced for
    // later tests.
    open.mockRestore();
    expect(opened).toEqual([0, 1]);
  });

  it('shows the missions when the first one arrives', () => {
    GuideMissionLogic.recvGetMissionInfo({
      infos: [
        { defId: HeroId.LEANDROS, state: 0, reachNum: 0n },
        { defId: HeroId.ALDRIC, state: 1, reachNum: 1n },
        { defId: 1000, state: 0, reachNum: 0n },
      ],
      gp: 1,
      stage: '0,3,,5',
    });
    world.advance(60);
    expect(shown()).toContain('gro_mission');
    // Mission 1000 arrives last but comes first, so the list does not keep the order of the
    // message.
    expect(GuideMissionLogic.getMissionArrInfo().map(({ defId }) => defId)).toEqual([1000, 1002, 1001]);
    // From `0,3,,5` the zero and the empty piece are dropped, which leaves 3 and 5.
    expect(GuideMissionLogic.getMissionAryStage()).toEqual([3, 5]);
    expect((host.getBtn('text_title') as UiComponent).text).toMatch(/^2\./);
  });

  it('arranges its buttons without gaps and finds them by name', () => {
    // `getBtn` also finds buttons that are hidden, so the result is not null although the level is
    // too low for this one.
    expect(host.getBtn('Legion', 'gro_menu_down')!.visible).toBe(false);
    // Neighbouring buttons are 116 apart: -120 is the first place from the right and -236 the
    // second.
    expect([host.getBtn('instance')!.x, host.getBtn('Shop')!.x]).toEqual([-120, -236]);
    player.lv = ManageBasis.CharData.lv;
    Object.assign(ManageBasis.CharData, { lv: 7 });
    // Writing the level alone changes nothing on the display. The event starts the update, and the
    // following 40 ms let it finish.
    GameEventManager.event(E.PLAYER_LV_UPDATE);
    world.advance(40);
    // Arena, unlocked at level 6, takes the first place, and `instance` moves from -120 to -236 to
    // make room.
    expect([host.getBtn('Arena')!.x, host.getBtn('instance')!.x, host.getBtn('Legion')!.visible]).toEqual([
      -120,
      -236,
      true,
    ]);
  });

  it('shows the news of the privilege trial until the player has read it', () => {
    const { view } = group<MainUnderUI>('gro_menu_down');
    const bubble = view.getChild('lab_menud_tip');
    const { m_data } = ActivityPrivilegeLogic.inst;
    const isShown = () => view.getController('c_bubble').selectedIndex === 1;
    // Stands for one second of the public timer without moving the clock of the world, so only
    // listeners of this event advance.
    const second = () => GameEventManager.event(E.EVENT_PUBLIC_TIMER_1S);
    Object.assign(m_data, { isShowBubble: true, stateRYTX: GloryState.TRIAL });
    second();
    expect(isShown()).toBe(true);
    // After the first second has shown the bubble, ten more are enough to count it as read, which
    // also clears the flag in the data.
    for (let i = 0; i < 10; i++) second();
    expect([m_data.isShowBubble, isShown()]).toEqual([false, false]);
    m_data.isShowBubble = true;
    second();
    // This spy replaces no result. It only records that a tap on the bubble asks for the window of
    // the privilege.
    const open = vi.spyOn(panels, 'getPanelUIParam');
    bubble.dispatch('click');
    expect(open).toHaveBeenCalledWith(P.ACTIVITY_PRIVILEGE_MB);
    open.mockRestore();
    // `m_data` belongs to a singleton, so the flag would otherwise show the bubble in later tests.
    m_data.isShowBubble = false;
  });

  it.each([
    [4, true],
    [CAPITAL, false],
  ])('shows a countdown to an attack of computer enemies on a city of grade %i: %s', (cityType, tells) => {
    const city = Object.assign(new CityCellData(), {
      m_nWarType: WarType.NPC,
      m_nAtkRemain: Infinity,
      m_temCity: { cityType },
    });
    // The city has to be in the map before the level event, because the item is read directly
    // after it.
    CityData.inst.m_mapCity = new Map([[1, city]]);
    Object.assign(ManageBasis.CharData, { lv: 7 });
    GameEventManager.event(E.PLAYER_LV_UPDATE);
    const item = group<MainUnderUI>('gro_menu_down').view.getChild('lst_right').getChildAt(0) as UiComponent;
    // Emptied before the assertion, so that the city does not reach later tests even if this one
    // fails.
    CityData.inst.m_mapCity = new Map();
    // The text counts only while its group is visible. For the capital the result is an empty
    // string, which does not match the pattern of a countdown.
    const news = item.getChild('gp_tips').visible ? item.getChild('text_tips').text : '';
    expect(/^\d\d:\d\d:\d\d$/.test(news)).toBe(tells);
  });

  it('removes the news of an attack when it is over', () => {
    Object.assign(ManageBasis.CharData, { lv: 7 });
    GameEventManager.event(E.PLAYER_LV_UPDATE);
    const attack = vi.spyOn(CityData.inst, 'isNpcAtkStart').mockReturnValue(true);
    const item = group<MainUnderUI>('gro_menu_down').view.getChild('lst_right').getChildAt(0) as UiComponent;
    // Each call lets one second pass and then reads the controller page, where 1 means that the
    // attack is shown.
    const tells = () => {
      GameEventManager.event(E.EVENT_PUBLIC_TIMER_1S);
      return item.getController('c_demon').selectedIndex === 1;
    };
    expect(tells()).toBe(true);
    attack.mockReturnValue(false);
    expect(tells()).toBe(false);
    attack.mockRestore();
  });

  it('sorts the icons by their table, and omits functions that have nothing to show', () => {
    const icons = group<FunctionIcon>('gro_menu_up');
    // `MapStar` comes first because its sort index is -1. `auction` with 30 precedes `rank` with
    // 10. `TRIGGERGIFT` has index 50 but nothing to show, so it is left out.
    expect(icons.m_aryShow1.map((entry) => entry.name)).toEqual(['MapStar', 'contests', 'auction', 'rank']);
    // The label comes from the third number of `1:30:2`.
    expect(icons.m_aryShow1[2].nTab).toBe(2);
    icons.closeActivityIcon();
    expect(icons.getActivityBtn('rank')).toBeNull();
    icons.openActivityIcon();
    expect(icons.getActivityBtn('rank')?.name).toBe('rank');
  });

  it('updates the icons after a battle', () => {
    const icons = group<FunctionIcon>('gro_menu_up');
    // Emptied on purpose, so that entries after the event prove that the list was built again.
    icons.m_aryInfo = [];
    Object.assign(ManageBasis.SceneManage, { PreviousSceneID: SceneType.BATTLE });
    GameEventManager.event(E.SCENE_CHANGE_COMPLETE);
    expect(icons.m_aryInfo.length).toBeGreaterThan(0);
  });

  it('groups related icons in a folder, which a tap elsewhere closes', () => {
    const icons = group<FunctionIcon>('gro_menu_up');
    // While the folder is closed, the search for an icon in it returns the button of the folder.
    // The name of the result thus tells whether the folder is open.
    const found = () => icons.getActivityBtn('MonthlyCard')!;
    expect(found().name).toBe('contests');
    // Sends the event of the list directly, without a tap. Real taps follow further down.
    (found().parent as UiList).event('clickitem', [found()]);
    expect(found().name).toBe('MonthlyCard');
    GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    expect(found().name).toBe('contests');
    const tap = (on: UiObject) => {
      world.tap(on);
      world.advance(1000);
      return found().name;
    };
    const portrait = group<PlayerHeadIcon>('com_player_head')
      .view.getChild('com_PlayerHead')
      .getChild('com_playerHead');
    const scenes = group<MainUnderUI>('gro_menu_down').view.getChild('ChangeScene' as 'lod_menud_icon');
    // Kept in a variable, because `found` returns another button once the folder is open.
    const contests = found();
    // The taps on the folder open it, and those on the portrait and on the scene button close it
    // again.
    expect([contests, portrait, contests, scenes].map(tap)).toEqual([
      'MonthlyCard',
      'contests',
      'MonthlyCard',
      'contests',
    ]);
    // The scene button also toggles a menu of its own, so a second tap puts that back.
    tap(scenes);
  });

  it('hides the right buttons over the east of the city until the map moves or a window closes', () => {
    scene(SceneType.HOME);
    // The panel needs its class before `showPanel` can create the map.
    panels.getPanelData(P.HOME_MAP)!._class = HomeMap;
    panels.showPanel(P.HOME_MAP);
    const map = panels.getPanelById(P.HOME_MAP)!;
    const { view } = group<MainUnderUI>('gro_menu_down');
    const toggle = view.getChild('ChangeScene' as 'lod_menud_icon');
    const [WEST, EAST] = [0, HomeMap.HOME_WIDTH];
    // Places the map, unfolds and folds the scene menu, and then compares the opacity of the right
    // buttons before and after `then`. The menu is folded again at the end, so each call starts
    // from the same state.
    const look = (x: number, then: () => void) => {
      map.setMapPos({ x, y: 0 });
      for (const shown of [true, false]) {
        world.tap(toggle);
        world.advance(1000);
        expect(view.getChild('gro_move').visible).toBe(shown);
      }
      const before = view.getChild('lod_btnPos').alpha;
      then();
      world.advance(1000);
      return [before, view.getChild('lod_btnPos').alpha];
    };
    const nothing = () => {};
    // Over the west the buttons stay visible. Over the east they are gone, and a second of waiting
    // does not bring them back; only moving the map or closing a full-screen window does.
    expect([
      look(WEST, nothing),
      look(EAST, nothing),
      look(EAST, () => map.setMapPos({ x: WEST, y: 0, time: 300 })),
      look(EAST, () => GameEventManager.event(E.PANEL_HIDE_SUCCESS, [{ isFullScreen: true } as never])),
    ]).toEqual([
      [1, 1],
      [0, 0],
      [0, 1],
      [0, 1],
    ]);
  });

  it('shows a contest outside its folder in its last hour', () => {
    const icons = group<FunctionIcon>('gro_menu_up');
    const end = vi.spyOn(KingMissionPlan, 'endTime');
    vi.spyOn(KingMissionPlan, 'isOn').mockReturnValue(true);
    vi.spyOn(KingMissionPlan, 'getCurPlanName').mockReturnValue('Call to Arms');
    // Moves the end of the contest to the given number of seconds from now, lets the timer notice
    // it, and returns the icon that leads to the contest.
    const foundWith = (seconds: number) => {
      end.mockReturnValue(TimeUtil.curStimeStamp + seconds);
      GameEventManager.event(E.EVENT_PUBLIC_TIMER_1S);
      world.advance(40);
      return icons.getActivityBtn('KingMission')?.name;
    };
    icons.update();
    // 7200 seconds are two hours, so the contest is still in its folder. 3000 seconds are less
    // than the 3600 of the last hour, so it has its own icon.
    expect([foundWith(7200), foundWith(3000)]).toEqual(['contests', 'KingMission']);
    vi.restoreAllMocks();
  });

  it('places the resources from the right, without those that are not unlocked', () => {
    const bar = panels.getPanelById(P.MAIN_RESSHOW)!;
    // 10005 does not appear, because `getResIsOpen` returns false for it.
    expect(bar.aryResID).toEqual([10001, 10006, 10004, 10003, 10002]);
    expect(bar.m_mapResCom.get(10002)!.x).toBe(0);
    // The first resource is the rightmost: its local x of 150 lies 8 from the right edge of the
    // stage. Precision 0 accepts a difference below 0.5.
    expect(bar.getRes(10001)!.localToStage(150, 0).x).toBeCloseTo(stage.width - 8, 0);
    // An unknown resource still gets a position with numbers, so callers need no check for null.
    expect(bar.getResPos(99)).toEqual({ x: expect.any(Number), y: expect.any(Number) });
  });

  it('folds the icons only while the list of resources is unfolded', () => {
    const icons = group<FunctionIcon>('gro_menu_up');
    const stocks = panels.getPanelById(P.MAIN_RESSHOW)!.m_comBase.getChild('com_res').getChild('btn_resshow');
    stocks.getChild('btn_show').event('click');
    expect(icons.isFolded).toBe(true);
    // Letting go anywhere on the stage folds the resources again, and the icons return with the
    // next update.
    stage.event('up');
    world.advance(40);
    expect(icons.isFolded).toBe(false);
  });
});

it('redraws each part once when many attributes change in a frame', () => {
  // The spies keep the real results and only count. `getTotalPower` stands for a redraw of the
  // player's head, `isHaveLegion` for a check of the red dots.
  const head = vi.spyOn(ManageBasis.CharData, 'getTotalPower');
  const dots = vi.spyOn(LegionData, 'isHaveLegion');
  // Sends all events within one frame and then runs that frame. Returns how often each part did
  // its work.
  const burst = (count: number) => {
    head.mockClear();
    dots.mockClear();
    for (let value = 1; value <= count; value++) {
      GameEventManager.event(E.PLAYER_ATTR_UPDATE_SPECIFY, { resID: 2, lastValue: value - 1, value });
      GameEventManager.event(E.PLAYER_ATTR_UPDATE);
    }
    world.frame();
    return [head.mock.calls.length, dots.mock.calls.length];
  };
  const one = burst(1);
  expect(one[0]).toBe(1);
  // One redraw may check the legion several times, so the count for 100 changes is compared with
  // that for one change instead of a fixed number.
  expect(burst(100)).toEqual(one);
});

describe('shortcuts', () => {
  it('show the most important of a group, the highest group first', () => {
    const list = group<MainUnderCondition>('lst_Condition');
    const legion = vi.spyOn(LegionData, 'isGiftShowRedDot').mockReturnValue(true);
    const escort = vi.spyOn(EscortData.inst, 'isShowEscortRedDot').mockReturnValue(true);
    GameEventManager.event(E.BAG_UPDATE);
    world.advance(40);
    expect(list.m_aryConditionByGroup.map(({ id }) => id)).toEqual([B.LegionGift, B.Escort]);
    // The copy keeps the group of the first condition. `LegionHelp` therefore takes the place of
    // `LegionGift` instead of adding a third entry.
    list.aryConditionAdd({ ...list.m_aryCondition[0], id: B.LegionHelp, sort: 2 }, true, true);
    expect(list.m_aryConditionByGroup.map(({ id }) => id)).toEqual([B.LegionHelp, B.Escort]);
    // A city in the third of these lists raises the attack shortcut, which then comes before the
    // others.
    const threatened = vi.spyOn(CityData.inst, 'isNoIgnoreFire').mockReturnValue([[], [], [new CityCellData()]]);
    GameEventManager.event(E.CITY_UPDATE, [1]);
    world.advance(40);
    expect(list.m_aryConditionByGroup[0].id).toBe(B.CityBeAttacked);
    for (const spy of [legion, escort, threatened]) spy.mockRestore();
    // With the spies gone, this event makes the list check its conditions again, and nothing
    // remains.
    GameEventManager.event(E.BAG_UPDATE);
    world.advance(40);
    expect(list.m_comBase.getChild('lst_condition').numItems).toBe(0);
  });
});

describe('a level-up', () => {
  it('sums up the rewards of all new levels, then presents each unlocked function', () => {
    Object.assign(ManageBasis.CharData, { lv: 8 });
    expect(panels.showPanel(P.PLAYER_UPLEVEL, Object.assign(new PlayerUplevelData(), { lastPlayerLv: 5 }))).toBe(true);
    const window = panels.getPanelById(P.PLAYER_UPLEVEL)!.m_comBase;
    // Levels 6 and 7 give three rewards: 10001, 10002 and 10001 again. The two for 10001 are
    // merged, which leaves two items.
    expect((window.findChild('lst_item') as UiList).numItems).toBe(2);
    // Agrees with `nextFeaturesAfter(8)`: level 8 unlocks nothing itself, and of the functions at
    // level 9 only the one with window 3 is announced, not the one with window 4.
    expect((window.findChild('lst_function') as UiList).numItems).toBe(1);
    // The usual way of closing has no effect on this window. Only the reward button closes it, and
    // then the unlocked functions are presented.
    panels.getPanelById(P.PLAYER_UPLEVEL)!.closeInterface();
    expect(panels.IsPanelShow(P.PLAYER_UPLEVEL)).toBe(true);
    (window.findChild('btn_getReward') as UiComponent).event('click');
    expect([panels.IsPanelShow(P.PLAYER_UPLEVEL), panels.IsPanelShow(P.FUNCTION_OPEN)]).toEqual([false, true]);
    const open = panels.getPanelById(P.FUNCTION_OPEN)!;
    expect(open.m_comBase.getChild('text_name').text).toBe(`f${F.HOME_ARENA}`);
    open.closeInterface();
    world.advance(4000);
    expect(panels.IsPanelShow(P.FUNCTION_OPEN)).toBe(false);
  });

  it('presents functions whose icons fly to the bar after the others of their level', () => {
    Object.assign(ManageBasis.CharData, { lv: 5 });
    panels.showPanel(P.FUNCTION_OPEN, Object.assign(new FunctionOpenData(), { lastPlayerLv: 3 }));
    const open = panels.getPanelById(P.FUNCTION_OPEN)!;
    const name = () => open.m_comBase.getChild('text_name').text;
    // The table lists `HOME_PUB` first, but its icon flies to the bar, so the other function of
    // level 4 goes before it. The function of level 5 does not follow, since no city is cleared.
    expect(name()).toBe(`f${F.INSTANCE_HERO_CHAPTER}`);
    open.closeInterface();
    expect(name()).toBe(`f${F.HOME_PUB}`);
    open.closeInterface();
    world.advance(4000);
    expect(panels.IsPanelShow(P.FUNCTION_OPEN)).toBe(false);
  });

  it('holds back the functions of an earlier level-up, and presents them afterwards', () => {
    Object.assign(ManageBasis.CharData, { lv: 8 });
    const level = (lastPlayerLv: number) => Object.assign(new PlayerUplevelData(), { lastPlayerLv });
    panels.showPanel(P.PLAYER_UPLEVEL, level(7));
    // The level-up window is still open, so this one has to wait.
    panels.showPanel(P.FUNCTION_OPEN, Object.assign(new FunctionOpenData(), { lastPlayerLv: 5 }));
    expect([panels.IsPanelShow(P.PLAYER_UPLEVEL), panels.IsPanelShow(P.FUNCTION_OPEN)]).toEqual([true, false]);
    panels.getPanelById(P.PLAYER_UPLEVEL)!.m_comBase.getChild('btn_getReward').dispatch('click');
    const open = panels.getPanelById(P.FUNCTION_OPEN)!;
    // `HOME_ARENA` belongs to level 6, so the waiting window kept its own start at level 5.
    // Starting from level 7 there would be nothing to present.
    expect([!!open.parent, open.m_comBase.getChild('text_name').text]).toEqual([true, `f${F.HOME_ARENA}`]);
    panels.hidePanel(P.FUNCTION_OPEN);
  });

  it('follows the link of a function without presenting the next one over it', () => {
    panels.showPanel(P.FUNCTION_OPEN, Object.assign(new FunctionOpenData(), { lastPlayerLv: 5 }));
    const open = panels.getPanelById(P.FUNCTION_OPEN)!;
    const [row] = open.m_aryFunction;
    // Two functions with different links, so that the recorded jumps show whether the second was
    // followed or presented as well.
    open.m_aryFunction = ['1', '2'].map((place) => ({ ...row, id: F.AUCTION, pl_id: place }));
    const jump = vi.spyOn(panels, 'Jump').mockReturnValue(undefined);
    open.m_comBase.getChild('btn_jump').dispatch('click');
    expect([panels.IsPanelShow(P.FUNCTION_OPEN), jump.mock.calls.map(([place]) => place)]).toEqual([false, ['1']]);
    jump.mockRestore();
  });

  it('adds the icons of functions that are presented one by one', () => {
    const icons = group<FunctionIcon>('gro_menu_up');
    const icon = () => icons.getActivityBtn('DynastyHegmony');
    Object.assign(ManageBasis.CharData, { lv: 9 });
    icons.update();
    // Reaching the level is not enough: the icon is held back until the function has been
    // presented.
    expect(icon()).toBeNull();
    // The timer, not the change of level, makes the icon bar open the window.
    GameEventManager.event(E.EVENT_PUBLIC_TIMER_1S);
    const open = panels.getPanelById(P.FUNCTION_OPEN)!;
    expect([!!open.parent, open.m_comBase.getChild('text_name').text]).toEqual([true, `f${F.DYNASTY_HEGMONY}`]);
    open.closeInterface();
    world.advance(4000);
    // Opacity 1 shows that the flight is over and the icon has been made visible again.
    expect([!!open.parent, icon()?.alpha]).toEqual([false, 1]);
  });

  it('does not block input while an icon flies: the next tap works and ends the flight', () => {
    const hall = group<MainUnderUI>('gro_menu_down');
    Object.assign(ManageBasis.CharData, { lv: 8 });
    panels.showPanel(P.FUNCTION_OPEN, Object.assign(new FunctionOpenData(), { lastPlayerLv: 5 }));
    panels.getPanelById(P.FUNCTION_OPEN)!.closeInterface();
    // 400 ms after closing, the icon is still on its way.
    world.advance(400);
    const shop = hall.getBtn('Shop')!;
    const pressed = vi.fn();
    shop.onClick(pressed, pressed);
    world.tap(shop);
    expect([pressed.mock.calls.length, panels.IsPanelShow(P.FUNCTION_OPEN)]).toEqual([1, false]);
    // The tap ends the flight early, and the target button must then be fully visible at once.
    expect(hall.getBtn('Arena')!.alpha).toBe(1);
    // The function serves as the owner of its own handler, so this call removes it from a button
    // that outlives the test.
    shop.offAll(pressed);
  });

  it('that unlocks nothing presents nothing, but sends the event that others wait for', () => {
    const listener = vi.fn();
    GameEventManager.once(E.FUN_OPEN_PANEL_HIDE_SUCCESS, null, listener);
    // Between levels 4 and 5 only the hero visits unlock, and they wait for a cleared city.
    // `showPanel` returns false, yet the event must come, or listeners would wait forever.
    expect(panels.showPanel(P.FUNCTION_OPEN, Object.assign(new FunctionOpenData(), { lastPlayerLv: 4 }))).toBe(false);
    expect(listener).toHaveBeenCalledTimes(1);
  });

  it('presents hero visits only after the first city is cleared', () => {
    const cleared = vi.spyOn(WorldMapData, 'getMaxCityClearanceId');
    // With 0 as the highest cleared city nothing is presented; with 1 the same level-up opens the
    // window.
    const isPresented = [0, 1].map((city) => {
      cleared.mockReturnValue(city);
      return panels.showPanel(P.FUNCTION_OPEN, Object.assign(new FunctionOpenData(), { lastPlayerLv: 4 }));
    });
    expect(isPresented).toEqual([false, true]);
    cleared.mockRestore();
  });

  it('during a battle is presented after the return, together with further ones', () => {
    scene(SceneType.BATTLE);
    const up = (lastPlayerLv: number) =>
      panels.showPanel(P.PLAYER_UPLEVEL, Object.assign(new PlayerUplevelData(), { lastPlayerLv }));
    Object.assign(ManageBasis.CharData, { lv: 7 });
    // Both calls are refused during the battle but remembered.
    expect([up(5), up(6)]).toEqual([false, false]);
    scene(SceneType.HOME);
    GameEventManager.event(E.SCENE_CHANGE_COMPLETE);
    expect(panels.IsPanelShow(P.PLAYER_UPLEVEL)).toBe(true);
    // Two items prove that the lower start, level 5, was kept. From level 6 only the reward of
    // level 7 would count, which is a single item.
    expect(panels.getPanelById(P.PLAYER_UPLEVEL)!.m_comBase.getChild('lst_item').numItems).toBe(2);
  });

  it('is added to the window if another one is still presented', () => {
    panels.hidePanel(P.PLAYER_UPLEVEL);
    const rewards = () => panels.getPanelById(P.PLAYER_UPLEVEL)!.m_comBase.getChild('lst_item').numItems;
    Object.assign(ManageBasis.CharData, { lv: 5 });
    panels.showPanel(P.PLAYER_UPLEVEL, Object.assign(new PlayerUplevelData(), { lastPlayerLv: 4 }));
    // Level 5 has no rewards in the table, so the window starts empty.
    expect(rewards()).toBe(0);
    Object.assign(ManageBasis.CharData, { lv: 7 });
    GameEventManager.event(E.PLAYER_LV_UPDATE);
    // The event alone adds levels 6 and 7 to the open window; no second call of `showPanel` is
    // needed.
    expect(rewards()).toBe(2);
  });
});

it('a warning disappears when the player switches its kind off; a more serious one stays', () => {
  const warn = () =>
    panels.showPanel(P.COMMON_WARNEFFECT, Object.assign(new ComWarnEffectData(), { static: 0 })) &&
    panels.IsPanelShow(P.COMMON_WARNEFFECT);
  const settings = new PlayerSettings(UiPackage.createComponent('PlayerHead/PlayerHead')!);
  expect(warn()).toBe(true);
  // True switches this kind of warning off, and false, further down, allows it again.
  settings.changeStatus(true, 'mapflash');
  // The first value is read before `warn` tries again, so it shows that the switch itself closed
  // the open warning.
  expect([panels.IsPanelShow(P.COMMON_WARNEFFECT), warn()]).toEqual([false, false]);
  settings.changeStatus(false, 'mapflash');
  expect(warn()).toBe(true);
  // The more serious level 2 comes first, and the later level 1 must not replace it.
  for (const level of [2, 1])
    panels.showPanel(P.COMMON_WARNEFFECT, Object.assign(new ComWarnEffectData(), { static: level }));
  expect(panels.getPanelById(P.COMMON_WARNEFFECT)!.CurrStatic).toBe(2);
});

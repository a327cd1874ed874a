/*
 * Runs the shared popups, bubbles, notices, floating labels and team windows on a headless stage,
 * with small tables instead of the game's data. `beforeAll` builds one world and one panel manager
 * for the whole run, and `beforeEach` resets part of their state, so a test has to undo its other
 * changes itself. Tests open panels through `show`, let time pass, tap the stage or dispatch
 * clicks, and read the result through `content`, `page` and `text`. There are two clocks:
 * `world.advance` runs animations and timers, while `player.time` is the server time in seconds
 * and moves only when a test changes it.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import type { World } from '../../engine/testing/headless';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { root } from '../../engine/ui/UiRoot';
import { BattleType } from '../../core/BattleType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Proto } from '../../proto/Proto';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { GameUI } from '../framework/GameUI';
import { PanelManage } from '../framework/PanelManage';
import { startPanels, table } from '../framework/testing/panels';
import { BoxViewInfoPopupData } from './BoxViewInfoPopupData';
import { ComAchieveParam } from './ComAchieveParam';
import { CommonBoxReviewData } from './CommonBoxReviewData';
import { CommonBattleTeamparam } from './CommonBattleTeamparam';
import { CommonBulletScreen } from './CommonBulletScreen';
import { CommonLabelController } from './CommonLabelController';
import { CommonTeamViewData } from './CommonTeamViewData';
import { CommonTeamViewMemberData } from './CommonTeamViewMemberData';
import { ComNoticeParam } from './ComNoticeParam';
import { ComSelectItem } from './ComSelectItem';
import { DescriptionWindowData } from './DescriptionWindowData';
import { ItemAccessPopupData } from './ItemAccessPopupData';
import { ItemViewInfoPopupData } from './ItemViewInfoPopupData';
import './register';
import { TextPrompt } from './TextPrompt';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { GodOfWarData } from '../../pvp/godOfWar/GodOfWarData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { CampData } from '../../hero/troops/CampData';
import { HeroData } from '../../hero/heroes/HeroData';
import { partOf } from '../../core/testing/partOf';
import { HeroId } from '../../core/testing/ids';

// Widgets look such classes up in `ManageBasis.classes` at run time, so they must be there before
// a panel opens. `beforeAll` adds stubs for the bag and the legion.
Object.assign(ManageBasis.classes, { ActivityLogic, CampData, GodOfWarData, HeroData, PlayerHeadFrameLogic });

let world: World;
let panels: PanelManage;
/**
 * The stubs read this object at each access, so a test changes the server time by changing the
 * field.
 */
const player = { time: 1_700_000_000, gold: 100 };
/**
 * Amounts by item id. It stays empty, so the bag stub answers 0 for each item.
 */
const bag: Record<number, number> = {};
/**
 * Stands in for `PanelManage.Jump`: tests see which link was followed without opening the target
 * panel.
 */
const jump = vi.fn();

/**
 * The cast is needed because the record's type depends on the panel id. The result says whether
 * the panel opened.
 */
const show = (id: Idx, record: object) => panels.showPanel(id, record as never);
const content = (id: Idx) => panels.getPanelById(id)!.m_comBase;
const page = (id: Idx, name: string) => content(id).findController(name)!.selectedIndex;
const text = (id: Idx, name: string) => content(id).getChild(name).text as string;
/**
 * Assigns the id directly. The test that needs SCENE_CHANGE_BEGIN sends this event itself.
 */
const scene = (id: SceneType) => ((ManageBasis.SceneManage as { CurrSceneID: number }).CurrSceneID = id);
/**
 * Texts of the prompts that float now, or undefined as long as `TextPrompt` has no instance.
 */
const prompted = () =>
  TextPrompt.inst?.m_Float.map(
    (item) => (item.getChild('list_ShowFloat').getChildAt(0) as UiComponent).getChild('title').text,
  );

beforeAll(() => {
  // The rows depend on each other. Soul 11 has 9 in `drop`, and both rows of `DropFrom` have 9 in
  // `from`, which makes them its sources. Notice 2 needs function 20200, whose level of 999 keeps
  // it closed. Item 21 has empty `data` for the case of an empty box. The id 404 is in no table,
  // and tests use it as the unknown id.
  world = startPanels(
    {
      Item: table(
        'id name desc quality type funid data drop icon',
        [10001, 'Gold', '', 5, 2, 0, '', 0, ''],
        [1, 'Iron', 'Hard.', 3, 2, 0, '', 0, ''],
        [11, 'Soul', 'Of a hero.', 4, 7, 1, '1001:40', 9, ''],
        [20, 'Chest', '', 3, 3, 101, `3:1:5,4:${HeroId.LEANDROS}:1`, 0, ''],
        [21, 'Empty chest', '', 3, 3, 101, '', 0, ''],
        [22, 'Choice', '', 3, 3, 5, '3:1:1|1', 0, ''],
      ),
      ChooseBox: table('id item', [1, '3:1:7,3:11:1']),
      DropFrom: table(
        'id from name funid pl_id pl_param activityID sort',
        [1, 9, 'Arena', 0, '2:900', 'tab:1', '0', 1],
        [2, 9, 'Legion', 60100, `2:${Idx.LEGION_BAOKU}`, '', '0', 2],
      ),
      FunctionLv_A: table('id lv memo icon', [60100, 1, '', ''], [20200, 999, 'later', '']),
      Notice: table(
        'id type title openlv icon pl_id pl_param ani_type',
        [1, 1, '{s1} fell.', '', '', '2:900', 'tab:1', 0],
        [2, 1, 'Closed', 'fun:20200', '', '', '', 0],
        [3, 3, 'A long notice for everybody', '', '', '', '', 200],
      ),
    },
    { getCurServerTime: () => player.time, charName: 'Me', isColorGoldSwitch: () => false, getBaseAttr: () => 0 },
  );
  // Getters instead of copied values: a later `player.time += 65` is visible to the widgets at
  // once.
  Object.defineProperties(ManageBasis.CharData, { time: { get: () => player.time }, gold: { get: () => player.gold } });
  // A `legionID` of 0 means that the player has no legion. `beforeEach` does not reset it, so a
  // test that sets another id must put 0 back.
  Object.assign(ManageBasis.classes, {
    BagData: { inst: { getItemNum: (id: number) => bag[id] ?? 0 } },
    LegionData: { isHaveLegion: () => false, inst: { legionID: 0 } },
  });
  // No event is found, so no activity counts as running. `playNum` gives no tweens, so a power
  // counter appears without rolling.
  Object.assign(ManageBasis, {
    ActivityLogic: { getDataByPanelID: () => null, getDataByDefineID: () => null },
    CrossServerLogic: { isCrossService: () => false },
    TweenEffect: { playNum: () => [] },
    TaskLogic: {},
  });
  panels = PanelManage.inst;
  // Replaced on the shared instance, so it holds for all tests. `beforeEach` clears only the
  // recorded calls.
  panels.Jump = jump;
});

// Prompts and panels of the previous test disappear, and the server clock moves on by 100,000
// seconds. This is far more than the 1,000 that the share test waits between two messages, so a
// pause begun in one test is over in the next. Stubs added by a test stay in place.
beforeEach(() => {
  scene(SceneType.HOME);
  TextPrompt.HideAll();
  panels.hideAll();
  jump.mockClear();
  player.time += 100_000;
});

describe('the item popup', () => {
  const open = (fields: Partial<ItemViewInfoPopupData>) =>
    show(Idx.COMMON_ITEM_VIEWINFOPOPUP, Object.assign(new ItemViewInfoPopupData(), fields));
  // The mask is a child of the panel itself, not of its content, so `content` would not find it.
  const masked = () => !!panels.getPanelById(Idx.COMMON_ITEM_VIEWINFOPOPUP)!.findChild('MaskCom');

  // `str` begins with kind, id and count. The cases show what further parts do: a fourth part of 0
  // puts the popup beside the middle without a mask, 3 puts it there with a mask, and a 1 in the
  // seventh part centres it again. Without a fourth part, it is centred and has a mask. In the
  // last case, the count -2 comes with its own `desc` and `quality`, and the name is "Choice Box"
  // instead of "Iron".
  it.each<[string, Partial<ItemViewInfoPopupData>, object]>([
    [
      'an item that the player lacks',
      { str: '3:1:9' },
      { name: 'Iron', skill: 0, owned: false, mask: true, beside: false },
    ],
    [
      'a hero soul with its info button',
      { str: '3:11:9' },
      { name: 'Soul', skill: 3, owned: false, mask: true, beside: false },
    ],
    [
      'an item beside an open panel',
      { str: '3:1:1:0' },
      { name: 'Iron', skill: 0, owned: false, mask: false, beside: true },
    ],
    ['an item from a slot', { str: '3:1:1:3' }, { name: 'Iron', skill: 0, owned: false, mask: true, beside: true }],
    [
      'an item from a slot, centred',
      { str: '3:1:1:3:0:0:1' },
      { name: 'Iron', skill: 0, owned: false, mask: true, beside: false },
    ],
    [
      'a choice after a hero',
      { str: '3:1:-2', desc: 'A,B', quality: 4 },
      { name: 'Choice Box', skill: 0, owned: false, mask: true, beside: false },
    ],
  ])('shows %s', (_name, fields, expected) => {
    // The soul comes first in each case because it sets page 3 of `c_skill`. If the next opening
    // did not reset the view, this page would show up in the result for Iron, which expects 0.
    open({ str: '3:11:1' });
    expect(open(fields)).toBe(true);
    const view = content(Idx.COMMON_ITEM_VIEWINFOPOPUP);
    // `beside` compares the view's x with the middle of the stage, so it is true only for a popup
    // in the right half.
    expect({
      name: text(Idx.COMMON_ITEM_VIEWINFOPOPUP, 'text_name'),
      skill: page(Idx.COMMON_ITEM_VIEWINFOPOPUP, 'c_skill'),
      owned: view.getChild('text_hasnum').visible,
      mask: masked(),
      beside: view.x > stage.width / 2,
    }).toEqual(expected);
  });

  it('does not open for unknown items or expired times, and leaves no listeners', () => {
    const listeners = stage.listenerCount;
    // The second popup ends exactly now: an end time equal to the server time already counts as
    // expired.
    expect([open({ str: '3:404:1' }), open({ str: '3:1:1', type: 1, showTime: player.time })]).toEqual([false, false]);
    // The count of listeners on the stage is the same as before, so a refused opening must remove
    // what it has registered, or register nothing.
    expect([panels.IsPanelShow(Idx.COMMON_ITEM_VIEWINFOPOPUP), stage.listenerCount]).toEqual([false, listeners]);
  });

  it('counts down and closes at the end', () => {
    // 65 seconds are left, which the popup writes as "01:05".
    expect(open({ str: '3:1:1', type: 2, showTime: player.time + 65 })).toBe(true);
    expect(text(Idx.COMMON_ITEM_VIEWINFOPOPUP, 'text_skillopen')).toContain('01:05');
    // The server clock has to reach the end first. The popup notices it only when its timer runs,
    // during the following `advance`.
    player.time += 65;
    world.advance(600);
    expect(panels.IsPanelShow(Idx.COMMON_ITEM_VIEWINFOPOPUP)).toBe(false);
  });

  it('hides the info button during a battle', () => {
    // The same soul has page 3 outside of battles, see the table of cases above.
    scene(SceneType.BATTLE);
    open({ str: '3:11:1' });
    expect(page(Idx.COMMON_ITEM_VIEWINFOPOPUP, 'c_skill')).toBe(1);
  });
});

it('a box lists its content, entries can be tapped, and an empty box does not open', () => {
  const open = (boxID: number) =>
    show(Idx.COMMON_BOX_VIEWINFOPOPUP, Object.assign(new BoxViewInfoPopupData(), { boxID }));
  // The `data` of item 20 has two entries separated by a comma, so the list has two rows, and row
  // 1 holds the entry of the hero.
  expect(open(20)).toBe(true);
  const list = content(Idx.COMMON_BOX_VIEWINFOPOPUP).getChild('lst_item');
  expect([list.numItems, list.rowAt(1).data]).toEqual([2, `4:${HeroId.LEANDROS}:1`]);
  // The box is opened again without closing it. `list` still works afterwards because the panel
  // keeps its content and only fills it anew.
  expect(open(22)).toBe(true);
  // The `data` of item 22, "3:1:1|1", also gives two rows. Row 1 is on page 1 of `is_show`, and a
  // tap on it opens the item popup with Iron in its notes; row 1 of `ChooseBox` has Iron among its
  // entries.
  expect([list.numItems, list.rowAt(1).getController('is_show').selectedIndex]).toEqual([2, 1]);
  list.rowAt(1).dispatch('click');
  expect(content(Idx.COMMON_ITEM_VIEWINFOPOPUP).getChild('text_notes').findChild('title').text).toContain('Iron');
  panels.hideAll();
  // `hideAll` must come before this, or the box from the earlier steps would still count as shown.
  expect([open(21), open(404), panels.IsPanelShow(Idx.COMMON_BOX_VIEWINFOPOPUP)]).toEqual([false, false, false]);
  // `getPanelById` returns the panel although it is hidden.
  expect(panels.getPanelById(Idx.COMMON_BOX_VIEWINFOPOPUP)!.getClorOrStr(1)).toBe(4);
});

it('`MaskClick` can be changed while the window is open', () => {
  const id = Idx.COMMON_BOX_VIEWINFOPOPUP;
  show(id, Object.assign(new BoxViewInfoPopupData(), { boxID: 20 }));
  const window = panels.getPanelById(id)!;
  // The order matters: with false the window survives the tap, so the same window can be tapped
  // again with true, which closes it.
  const isOpen = [false, true].map((closes) => {
    window.MaskClick = closes;
    world.advance(1000);
    // A point outside of the window, on its mask.
    world.click(20, 700);
    return panels.IsPanelShow(id);
  });
  expect(isOpen).toEqual([true, false]);
});

describe('the bubble with the content of a chest', () => {
  it('stays inside the stage for every position of the chest and the bubble', () => {
    const chest = new UiComponent();
    chest.setSize(96, 96);
    root.addChild(chest);
    const sides = [0, 1, 2, 3];
    // Positions near the upper, the lower and the right edge. The chest is 96 wide, so at x 1230
    // it reaches to 1326.
    const places = [
      [600, 60],
      [600, 640],
      [1230, 300],
    ];
    // Tries 4 arrow directions at 3 places, 12 bubbles in all, and keeps the places where the
    // bubble leaves the stage. A failure therefore prints the coordinates of the chest.
    const outside = sides.flatMap((ArrowState) =>
      places.filter(([x, y]) => {
        chest.setXY(x, y);
        show(
          Idx.COMMON_BOXREVIEW,
          Object.assign(new CommonBoxReviewData(), { reward: '3:1:1,3:1:2,3:1:3', BoxCom: chest, ArrowState }),
        );
        const { width, height, pivotX, pivotY, x: atX, y: atY } = content(Idx.COMMON_BOXREVIEW);
        // x and y are the position of the pivot, so the upper left corner must be calculated. With
        // a width of 200, a `pivotX` of 0.5 and an x of 300, the left edge is at 200.
        const [left, top] = [atX - pivotX * width, atY - pivotY * height];
        return left < 0 || top < 0 || left + width > stage.width || top + height > stage.height;
      }),
    );
    expect(outside).toEqual([]);
    // `root` is shared by all tests, so what a test adds to it must be disposed.
    chest.dispose();
  });
});

describe('a bubble', () => {
  // The panel that is open below the bubble and counts as its opener.
  const window = Idx.COMMON_BOX_VIEWINFOPOPUP;
  const tip = (str: string) => show(Idx.COMMON_ITEM_VIEWINFOPOPUP, Object.assign(new ItemViewInfoPopupData(), { str }));
  // Each entry has a title for the test, the panel id, and a function that opens the bubble. The
  // fourth part 0 in "3:1:1:0" and `SizeType` 2 choose the form of a bubble.
  const bubbles: [string, Idx, () => unknown][] = [
    ['the popup of a skill or item', Idx.COMMON_ITEM_VIEWINFOPOPUP, () => tip('3:1:1:0')],
    [
      'the content of a chest',
      Idx.COMMON_BOXREVIEW,
      () => show(Idx.COMMON_BOXREVIEW, Object.assign(new CommonBoxReviewData(), { reward: '3:1:1' })),
    ],
    [
      'an explanation',
      Idx.COMMON_DESCRIPTIONWINDOW,
      () =>
        show(Idx.COMMON_DESCRIPTIONWINDOW, Object.assign(new DescriptionWindowData(), { str: 'Short', SizeType: 2 })),
    ],
  ];
  const openWindow = () => show(window, Object.assign(new BoxViewInfoPopupData(), { boxID: 20 }));

  it.each(bubbles)(
    'closes after a tap beside it, a scene change, or together with its opener: %s',
    (_name, id, open) => {
      // Three ways to end a bubble, each tried with the window and the bubble opened anew.
      const left = [
        () => world.click(20, 700),
        () => GameEventManager.event(GameEventType.SCENE_CHANGE_BEGIN),
        () => panels.hidePanel(window),
      ].map((end) => {
        // The window must open before the bubble, so that it is the opener when the third way
        // hides it.
        openWindow();
        open();
        world.advance(1000);
        const isOpen = panels.IsPanelShow(id);
        end();
        return [isOpen, panels.IsPanelShow(id), panels.IsPanelShow(window)];
      });
      // Each row tells whether the bubble was open before, whether it is open afterwards, and
      // whether the window is. In the first row, the tap closes only the bubble: the window below
      // needs a tap of its own. In the third, hiding the window takes the bubble with it.
      expect(left).toEqual([
        [true, false, true],
        [true, false, true],
        [true, false, false],
      ]);
    },
  );

  it('closes with its own button, is replaced by another bubble, and blocks other buttons during that tap', () => {
    const pressed: string[] = [];
    // The first two buttons open a bubble each, the third one only records that it was pressed.
    const buttons = (['WolrdMap/star_box', 'WolrdMap/star_box', 'Common/btn_share'] as const).map((url, i) => {
      const button = UiPackage.createComponent(url)!;
      button.setXY(20 + 150 * i, 20);
      button.onClick(null, () => {
        pressed.push(`${i}`);
        if (i < 2) tip(`3:1:${i}:0`);
      });
      return root.addChild(button);
    });
    // Six taps, on the buttons 0, 0, 0, 1, 2, 2. Button i begins at x 20 + 150 * i, so the tap at
    // 40 + 150 * i hits it.
    const shown = [0, 0, 0, 1, 2, 2].map((i) => {
      world.advance(1000);
      world.click(40 + 150 * i, 40);
      return panels.IsPanelShow(Idx.COMMON_ITEM_VIEWINFOPOPUP);
    });
    // Only four of the six taps reach a handler. The second tap on button 0 closes its bubble
    // without pressing the button, and the third opens it again. Button 1 replaces this bubble
    // with its own. The first tap on button 2 only closes the bubble, and the next one presses the
    // button.
    expect([shown, pressed.join()]).toEqual([[true, false, true, true, false, false], '0,0,1,2']);
    for (const button of buttons) button.dispose();
  });
});

describe('the sources of an item', () => {
  const open = (fields: Partial<ItemAccessPopupData>) =>
    show(Idx.COMMON_ITEM_ACCESSPOPUP, Object.assign(ItemAccessPopupData.create(), fields));
  const popup = () => panels.getPanelById(Idx.COMMON_ITEM_ACCESSPOPUP)!;

  it('close the popup, run the callback once and follow the link', () => {
    const hook = vi.fn();
    expect(open({ itemID: 11, demandNum: 40 })).toBe(true);
    // The hook must run when the popup ends, whether by following a link or by closing.
    popup().onClickGoTo(null, hook);
    content(Idx.COMMON_ITEM_ACCESSPOPUP).getChild('lst_Access').getChildAt(0).dispatch('click');
    expect([panels.IsPanelShow(Idx.COMMON_ITEM_ACCESSPOPUP), hook.mock.calls.length]).toEqual([false, 1]);
    // The link comes from the "Arena" row, the first in the list, and the popup itself is passed
    // as the opener.
    expect(jump).toHaveBeenCalledExactlyOnceWith('2:900', 'tab:1', popup());
    open({ itemID: 11 });
    popup().onClickGoTo(null, hook);
    popup().closeInterface();
    // The second opening ends without a tap on a source: the hook has run once more, but no link
    // was followed, so `jump` still has its single call.
    expect([hook.mock.calls.length, jump.mock.calls.length]).toEqual([2, 1]);
  });

  it('open the window for joining a legion if the player has none', () => {
    open({ itemID: 11 });
    const rows = content(Idx.COMMON_ITEM_ACCESSPOPUP).getChild('lst_Access').children as UiComponent[];
    // "Arena" is available and has page 0. "Legion" has page 1: its `funid` 60100 begins with 6
    // and `legionID` is 0, which is what `lacksLegion` checks.
    expect(rows.map((row) => row.findController('status')!.selectedIndex)).toEqual([0, 1]);
    popup().onClickAccess(1);
    // The tap does not use the link of the source, which leads to the legion's shop, but another
    // one.
    expect(jump).toHaveBeenCalledExactlyOnceWith('-1:620', 'close:1', popup());
  });

  it('are not listed for gold, which is bought, nor when the popup would return after a notice', () => {
    // Answers like a player with 100 gold: 150 is too much, 50 is not.
    const offer = vi.fn((price: number) => price > 100);
    Object.assign(ManageBasis.CharData, { isShortOfGold: offer });
    const opened = vi.spyOn(panels, 'showPanel');
    // `openPanel` calls `showPanel` only if it gets a record. An empty one is enough here, since
    // the test looks only at which panels are requested.
    const records = vi.spyOn(panels, 'getPanelUIParam').mockReturnValue(partOf({}));
    expect(open({ itemID: 10001, demandNum: 150 })).toBe(false);
    expect(offer).toHaveBeenCalledWith(150);
    // With enough gold, the shop for gold does not open.
    open({ itemID: 10001, demandNum: 50 });
    // One request for two openings: it comes from the demand of 150, and the demand of 50 adds
    // none.
    expect(opened.mock.calls.map(([id]) => id).filter((id) => id === Idx.RECHARGE_DLG)).toHaveLength(1);
    // The spies must go before the last step, which needs the real records again, and `beforeEach`
    // would not remove them.
    opened.mockRestore();
    records.mockRestore();
    expect(open({ itemID: 11, isPanelBack: true })).toBe(false);
  });
});

describe('an explanation', () => {
  const button = () => {
    const made = UiPackage.create('Common', 'btn_help')!;
    // Near the lower right corner, where a tip has little room and must move to stay on the stage.
    root.addChild(made).setXY(stage.width - 80, stage.height - 60);
    return made;
  };
  const open = (fields: Partial<DescriptionWindowData>) =>
    show(Idx.COMMON_DESCRIPTIONWINDOW, Object.assign(new DescriptionWindowData(), fields));
  // Read from the panel, so the test at the boundary holds for other limits too.
  const limit = () => panels.getPanelById(Idx.COMMON_DESCRIPTIONWINDOW)!.ShowTextNumMax;

  it('is a tip beside the button if it is short, otherwise a window with paragraphs', () => {
    const pressed = button();
    const form = (fields: Partial<DescriptionWindowData>) => {
      open(fields);
      return page(Idx.COMMON_DESCRIPTIONWINDOW, 'c_type');
    };
    // With a button, a text of exactly the limit is still a tip (page 1), and one character more
    // makes it a window (page 0). Without a button, even one character gets the window, unless
    // `SizeType` 2 asks for the tip.
    expect([
      form({ str: 'x'.repeat(limit()), button: pressed }),
      form({ str: 'x'.repeat(limit() + 1), button: pressed }),
      form({ str: 'x' }),
      form({ str: 'x', SizeType: 2 }),
    ]).toEqual([1, 0, 0, 1]);
    // "|" breaks the line inside of a paragraph, and a line break begins a new one. This gives two
    // rows, of which the first has two lines and must be higher.
    open({ str: 'one|two\nthree' });
    const list = content(Idx.COMMON_DESCRIPTIONWINDOW).getChild('lst_title');
    expect(list.children.map((row: UiComponent) => row.getChild('title').text)).toEqual(['one\ntwo', 'three']);
    expect(list.getChildAt(0).height).toBeGreaterThan(list.getChildAt(1).height);
    pressed.dispose();
  });

  it('stays inside the stage, closes at the next tap and runs its callback once', () => {
    const pressed = button();
    const handler = vi.fn();
    open({ str: 'Some words about this button', button: pressed, handler: Callback.of(null, handler, [], false) });
    world.advance(50);
    const view = content(Idx.COMMON_DESCRIPTIONWINDOW);
    // The right and lower edges of the tip keep a distance of 30 from the edges of the stage. Its
    // size is multiplied by its scale, and rounding removes fractions from the positions.
    expect([Math.round(view.x + view.width * view.scaleX), Math.round(view.y + view.height * view.scaleY)]).toEqual([
      stage.width - 30,
      stage.height - 30,
    ]);
    world.click(5, 5);
    // This tap finds the explanation closed. The handler must not run a second time.
    world.click(5, 5);
    expect([panels.IsPanelShow(Idx.COMMON_DESCRIPTIONWINDOW), handler.mock.calls.length]).toEqual([false, 1]);
    pressed.dispose();
  });
});

describe('notices', () => {
  // The parameter replaces "{s1}" in the text of notice 1, so its card says "Ford fell."
  const open = (noticeID: number) =>
    show(Idx.COMMON_NOTICE, Object.assign(new ComNoticeParam(), { noticeID, aryTextParam: ['Ford'] }));
  const cards = () =>
    panels
      .getPanelById(Idx.COMMON_NOTICE)!
      .children.filter((child) => child.name === 'Common:Com_Notice') as UiComponent[];

  it('are shown below each other, and the panel closes with the last one', () => {
    open(1);
    world.advance(1000);
    open(1);
    expect(cards().map((card) => card.getChild('text_des').text)).toEqual(['Ford fell.', 'Ford fell.']);
    // Gives the second card time to reach its place directly below the first.
    world.advance(500);
    const [first, second] = cards();
    expect([first.y, second.y]).toEqual([0, first.height]);
    // Now 5000 have passed since the first notice and 4000 since the second. Only the first card
    // is gone, so a card stays longer than 4000 but not longer than 5000. After another 1500, the
    // second is gone as well, and the panel closes with it.
    world.advance(3500);
    expect([cards().length, panels.IsPanelShow(Idx.COMMON_NOTICE)]).toEqual([1, true]);
    world.advance(1500);
    expect([cards().length, panels.IsPanelShow(Idx.COMMON_NOTICE)]).toEqual([0, false]);
  });

  it('follow their link after a tap, except in a battle, and disappear after a swipe', () => {
    const x = stage.width / 2;
    const y = 40;
    open(1);
    // The card has to arrive at its place before the tap can hit it.
    world.advance(500);
    world.click(x, y);
    // `jump` is counted over the whole test, so the 1 in the following checks means that no
    // further link was followed.
    expect([jump.mock.calls.length, cards().length]).toEqual([1, 0]);
    scene(SceneType.BATTLE);
    open(1);
    world.advance(500);
    world.click(x, y);
    expect([jump.mock.calls.length, cards().length]).toEqual([1, 0]);
    open(1);
    world.advance(500);
    // An upward movement of 6 is enough to remove the card.
    world.drag(x, y, x, y - 6, 1);
    world.advance(500);
    expect([jump.mock.calls.length, cards().length]).toEqual([1, 0]);
  });

  it('do not appear for a closed function or an unknown id', () => {
    expect([open(2), open(404)]).toEqual([false, false]);
  });
});

it('an achievement waits for the end of a battle, the last one replaces the others, and a logout discards it', () => {
  const open = (strTitle: string) =>
    show(Idx.COMMON_ACHIEVE, Object.assign(new ComAchieveParam(), { tab: 2, strTitle }));
  scene(SceneType.BATTLE);
  // Both calls return false because nothing opens during the battle. Only the later one is kept.
  expect([open('one'), open('two')]).toEqual([false, false]);
  scene(SceneType.HOME);
  world.advance(200);
  // The waiting achievement opens by itself within 200 after the scene has changed. Page 2 belongs
  // to the `tab` of the record.
  expect([text(Idx.COMMON_ACHIEVE, 'text_detail'), page(Idx.COMMON_ACHIEVE, 'c_state')]).toEqual(['two', 2]);
  world.advance(4000);
  expect(panels.IsPanelShow(Idx.COMMON_ACHIEVE)).toBe(false);
  scene(SceneType.BATTLE);
  open('three');
  scene(SceneType.LOGIN);
  // Time must pass while the login scene is current, so that the waiting achievement meets it.
  // Going straight back to the home scene would test only the end of a battle.
  world.advance(200);
  scene(SceneType.HOME);
  world.advance(200);
  expect(panels.IsPanelShow(Idx.COMMON_ACHIEVE)).toBe(false);
});

it('an achievement hides while a new function is presented, and returns afterwards', () => {
  show(Idx.COMMON_ACHIEVE, Object.assign(new ComAchieveParam(), { strTitle: 'one' }));
  // Reads the list of shown panels, because `IsPanelShow` is replaced further down and goes
  // through the mock.
  const isShown = () => panels.showPanelArr.some(({ panelID }) => panelID === Idx.COMMON_ACHIEVE);
  expect(isShown()).toBe(true);
  // Keeps the real method for the mock. Calling `panels.IsPanelShow` inside of the mock would call
  // the mock again without end.
  const { IsPanelShow } = panels;
  const notice = vi
    .spyOn(panels, 'IsPanelShow')
    .mockImplementation((id) => id === Idx.FUNCTION_OPEN || IsPanelShow.call(panels, id));
  // Announces that a panel has opened. With the mock in place, the presentation of a new function
  // now seems to be open, and the achievement has to give way.
  GameEventManager.event(GameEventType.PANEL_SHOW_SUCCESS, [panels.getPanelById(Idx.COMMON_ACHIEVE)!]);
  world.advance(500);
  expect(isShown()).toBe(false);
  // From here on, the presentation counts as closed, and the achievement comes back without
  // another call of `show`.
  notice.mockRestore();
  world.advance(200);
  expect(isShown()).toBe(true);
  panels.hidePanel(Idx.COMMON_ACHIEVE);
});

it('a share button lists its channels, and requires a pause between two messages', () => {
  const button = UiPackage.createComponent('Common/btn_share')!;
  root.addChild(button).setXY(400, 300);
  const shared: string[] = [];
  // The callbacks belong to the world, the legion and the map. Below, `btn_faction` runs the one
  // for the legion and `btn_resource` the one for the map.
  const share = ComSelectItem.setSelectItem(
    button,
    () => shared.push('world'),
    () => shared.push('legion'),
    () => shared.push('map'),
  );
  const press = (name: string) => button.findChild(name)!.dispatch('click');
  const window = Idx.COMMON_BOX_VIEWINFOPOPUP;
  show(window, Object.assign(new BoxViewInfoPopupData(), { boxID: 20 }));
  world.click(410, 310);
  world.advance(50);
  expect(share.getShowType).toBe(1);
  world.click(5, 5);
  // The tap beside the list of channels closes the list, but not the window that is open as well.
  expect([share.getShowType, panels.IsPanelShow(window)]).toEqual([0, true]);
  press('btn_world');
  press('btn_resource');
  press('btn_faction');
  // Only the world message went out. The map was refused because no time has passed since then,
  // and the legion because the player has none. Each refusal shows a prompt, which makes two.
  expect([shared, prompted()?.length]).toEqual([['world'], 2]);
  Object.assign(ManageBasis.classes.LegionData.inst, { legionID: 5 });
  // Goes through although the clock has not moved: with a legion, this channel does not wait for
  // the pause after the world message.
  press('btn_faction');
  player.time += 1000;
  press('btn_resource');
  expect(shared).toEqual(['world', 'legion', 'map']);
  // The failed chat request ends the pause, so the next world message is accepted directly after
  // the one for the map.
  GameEventManager.event(GameEventType.REQUEST_FAILED, [Proto.API.ProtoChat_ChatReq, -1]);
  press('btn_world');
  // `splice` returns what was added after the first three messages.
  expect(shared.splice(3)).toEqual(['world']);
  // Later tests expect a player without a legion.
  Object.assign(ManageBasis.classes.LegionData.inst, { legionID: 0 });
  share.dispose();
  button.dispose();
});

describe('floating labels', () => {
  const labels = () => GameUI.noticeLayer.children.filter((child) => child.name === 'label_controller').length;
  // Requests a power counter from 1 to 5. The returned mock records when its label has ended.
  const power = () => {
    const ended = vi.fn();
    CommonLabelController.addController({
      strConName: 'Com_power',
      strTxName: 'fade_in',
      complete: Callback.of(null, ended),
      mapParam: { currentNumber: 1, targetNumber: 5 },
    });
    return ended;
  };

  it('show power counters one after another, and a closed panel discards the waiting ones', () => {
    // Removes what earlier tests may have left in the queue, which is shared by all labels.
    CommonLabelController.clearData();
    const first = power();
    const second = power();
    const third = power();
    // Three counters are requested, but only the first is visible, and the others wait.
    expect(labels()).toBe(1);
    world.advance(2600);
    expect([first.mock.calls.length, labels()]).toEqual([1, 1]);
    // Comes while the second counter is visible. It may finish, and only the third, which is still
    // waiting, is dropped.
    GameEventManager.event(GameEventType.CLEAR_POWER_QUEUE);
    world.advance(5000);
    expect([second.mock.calls.length, third.mock.calls.length, labels()]).toEqual([1, 0, 0]);
    scene(SceneType.BATTLE);
    power();
    // A counter requested during a battle is not shown. The next one, at home, appears at once.
    expect(labels()).toBe(0);
    scene(SceneType.HOME);
    power();
    expect(labels()).toBe(1);
    // Lets the label end, because the next tests count labels and look for the newest one.
    world.advance(3000);
  });

  it('sort their lines by attribute and place them above each other', () => {
    CommonLabelController.addController({
      strConName: 'Com_FloatText',
      mapParam: {
        aryItem: [
          { des: 'b', moveType: 1, propertyID: 2 },
          { des: 'a', moveType: 0, propertyID: 1 },
        ],
      },
    });
    const label = GameUI.noticeLayer.children.at(-1) as UiComponent;
    const lines = (label.getChild('loader').component as UiComponent).children as UiComponent[];
    // "a" has the lower `propertyID` and comes first although it was given second. `LINE_PAGES`
    // turns its `moveType` 0 into page 1, and the 1 of "b" into page 2. The last line is at y 0
    // and the others are above it, so only "a" has a negative y.
    expect(
      lines.map((line) => [line.getChild('title').text, line.findController('status')!.selectedIndex, line.y < 0]),
    ).toEqual([
      ['a', 1, true],
      ['b', 2, false],
    ]);
    world.advance(3000);
    expect(labels()).toBe(0);
  });

  it('move down until the first of many lines is on the screen', () => {
    // Without a `propertyID`, the lines keep the order of the array, so "0" is the highest.
    const aryItem = Array.from({ length: 13 }, (_, i) => ({ des: String(i), moveType: 0 }));
    CommonLabelController.addController({ strConName: 'Com_FloatText', y: 300, mapParam: { aryItem } });
    const label = GameUI.noticeLayer.children.at(-1) as UiComponent;
    const [firstLine] = (label.getChild('loader').component as UiComponent).children;
    // The pivot of a line is in its middle, so half its height leads to its upper edge, which must
    // be exactly at the top of the stage. If lines were 50 apart, the first of 13 would be 600
    // above the label, far outside of the stage with the requested y of 300.
    expect(label.y + firstLine.y - firstLine.height / 2).toBe(0);
    world.advance(3000);
  });
});

it('flying chat messages are reused, and a notice waits for the previous one', () => {
  const host = UiPackage.createComponent('Common/com_window')!;
  root.addChild(host);
  host.setSize(stage.width, 400);
  const bullets = CommonBulletScreen.setData(1, host, 0);
  // Messages that have left the screen remain children of the host, but invisible, so both
  // conditions are needed.
  const flying = () => host.children.filter((child) => 'lane' in child && child.visible);
  bullets.AddBulletCharShow({ content: '[color=#ff0000]hi', headFrame: '' });
  const [first] = flying();
  expect(bullets.bulletNum).toBe(1);
  world.advance(60_000);
  bullets.AddBulletCharShow({ content: 'again' });
  // The second message uses the same component as the first. `bulletNum` stays 1 because it counts
  // the components that were made, not the messages.
  expect([flying(), bullets.bulletNum]).toEqual([[first], 1]);
  bullets.clearBullet();
  bullets.AddBulletCharShow({ content: 'a long message '.repeat(10) });
  const [long] = flying();
  // Runs single frames to catch the moment at which the message is hidden. Its right edge must
  // have passed the left edge of the screen by then.
  while (long.visible) world.frame();
  expect(long.x + long.width, 'its last words have left the screen').toBeLessThanOrEqual(0);
  bullets.AddBulletCharShow({ noticeId: 3 }, 1);
  world.advance(200);
  bullets.AddBulletCharShow({ noticeId: 3 }, 1);
  const [a, b] = flying() as unknown as { x: number; width: number; delay: number }[];
  // The second notice waits with its left edge at the right edge of the stage. The loop ends with
  // the first frame in which it moves, and by then the whole first notice must be on the stage.
  while (b.x === stage.width) world.frame();
  expect(a.x + a.width).toBeLessThanOrEqual(stage.width);
  expect(bullets.bulletNum).toBe(3);
  bullets.clearBullet(1);
  // `clearBullet(1)` hides the notices, but their components are kept for reuse, so the number
  // does not fall.
  expect([flying(), bullets.bulletNum]).toEqual([[], 3]);
  host.dispose();
});

it('the challenge button of a team sends its target and position', () => {
  const events: unknown[] = [];
  // The array of results is also the caller of both listeners, so `offAllCaller(events)` removes
  // them together.
  GameEventManager.on(GameEventType.ARENA_BATTLE, events, (target) => events.push(target));
  GameEventManager.on(GameEventType.TOWER_BATTLE, events, (where) => events.push(where));
  const target = { rank: 7 };
  show(
    Idx.COMMON_TEAM_VIEW,
    Object.assign(new CommonTeamViewData(), {
      nShowBtnSelect: 4,
      btn4Obj: target,
      battleType: BattleType.COMBAT_TYPE_TOWER,
      layer: 2,
      position: 3,
    }),
  );
  // The record names no members, yet the list has its five places.
  expect(content(Idx.COMMON_TEAM_VIEW).getChild('lst_team').numItems).toBe(5);
  content(Idx.COMMON_TEAM_VIEW).getChild('btn_challenge').dispatch('click');
  GameEventManager.offAllCaller(events);
  expect(events).toEqual([target, { layer: 2, position: 3, type: 4 }]);
});

it('a late reply about the previous opponent does not replace the shown team', () => {
  // Shows a team and lets the server's reply about an opponent called "Guard" arrive directly
  // afterwards.
  const look = (nPlayerName: string, heroes: number[]) => {
    const aryMember = heroes.map((nHeroID) => Object.assign(new CommonTeamViewMemberData(), { nHeroID }));
    show(Idx.COMMON_TEAM_VIEW, Object.assign(new CommonTeamViewData(), { nPlayerName, aryMember }));
    GameEventManager.eventMsg(Proto.API.ProtoCampaign_CampaignTowerForeverInstanceReq, { name: 'Guard' });
    return content(Idx.COMMON_TEAM_VIEW).getChild('text_name').text;
  };
  // The first team has no members, so the reply fills it in and changes the name. The second
  // already has its member, so the reply must belong to someone else, and "Anna" stays.
  expect([look('?', []), look('Anna', [1001])]).toEqual(['Guard', 'Anna']);
});

it('battle teams are sent as one text; `closeHandler` runs after closing, but not after sending', async () => {
  const { CommonBattleTeamData } = await import('../../hero/teams/CommonBattleTeamData');
  const sent = vi.fn();
  const closed = vi.fn();
  const store = CommonBattleTeamData.inst;
  // Accepts teams of any size, so this check does not stop the sending.
  store.checkTeamNum = () => true;
  // These entries stay for the following test. The stub for `HeroData` replaces the real class
  // from the top.
  Object.assign(ManageBasis.classes, {
    CommonBattleTeamData,
    GodOfWarLogic: { sendClashEmbattleReq: sent },
    HeroData: { getTeamPower: () => 0 },
  });
  ManageBasis.HeroData = { getHeroByUid: () => null } as never;
  // Team 1 is left out on purpose, between the teams 0 and 2.
  const open = () =>
    show(
      Idx.COMMON_BATTLE_TEAM,
      Object.assign(new CommonBattleTeamparam(), {
        BatleType: BattleType.COMBAT_TYPE_GODOFWAR,
        closeHandler: Callback.of(null, closed),
        mapHero: { 0: { heros: [1, 2, 3, 4, 5, -1] }, 2: { heros: [6, -1] } },
      }),
    );
  expect(open()).toBe(true);
  content(Idx.COMMON_BATTLE_TEAM).getChild('btn_complete').dispatch('click');
  // Heroes are joined by "," and teams by ":". The gap at team 1 is sent as "-1", so team 2 keeps
  // its position.
  expect(sent).toHaveBeenCalledExactlyOnceWith('1,2,3,4,5,-1:-1:6,-1');
  // Sending closes the window without `closeHandler` and empties the stored teams.
  expect([panels.IsPanelShow(Idx.COMMON_BATTLE_TEAM), closed.mock.calls.length, store.tem_MapHero]).toEqual([
    false,
    0,
    {},
  ]);
  open();
  // The other way out: closing without sending runs the handler, for the first time in this test.
  panels.getPanelById(Idx.COMMON_BATTLE_TEAM)!.closeInterfaceAndRestore();
  expect(closed.mock.calls.length).toBe(1);
});

it('teams on a treasure hunt can be viewed, but not cleared or sent', () => {
  const send = vi.fn();
  // The hunt has already begun, which is why the teams are only for viewing.
  Object.assign(ManageBasis.classes, { InstanceXBLogic: { inst: { checkIsInFb: () => true }, sendCreTeam: send } });
  const mapHero = { 0: { heros: [1, 2, 3, 4, 5, -1] } };
  show(
    Idx.COMMON_BATTLE_TEAM,
    Object.assign(new CommonBattleTeamparam(), { BatleType: BattleType.COMBAT_TYPE_XUNBAO, mapHero }),
  );
  expect(content(Idx.COMMON_BATTLE_TEAM).getChild('btn_none').effectivelyVisible).toBe(false);
  content(Idx.COMMON_BATTLE_TEAM).getChild('btn_complete').dispatch('click');
  // The button still closes the window, but no request is sent.
  expect([panels.IsPanelShow(Idx.COMMON_BATTLE_TEAM), send.mock.calls]).toEqual([false, []]);
});

/*
 * Runs the shared widgets and their panels in a headless world with small tables, and reads the
 * results back from the drawn components. The tests share one world, one `PanelManage` and the
 * plain objects `player`, `bag` and `bought`, which the replaced game classes read at call time. A
 * value changed by one test therefore stays for the next unless it is set again. There are two
 * clocks: `world.advance` runs animations and timers, while the server time is `player.time` and
 * moves only by assignment. Before each test the open boxes, prompts and panels are cleared, but
 * event listeners stay registered.
 */
import { beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { Callback } from '../../engine/Callback';
import type { World } from '../../engine/testing/headless';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { UiPackage } from '../../engine/ui/UiPackage';
import { root } from '../../engine/ui/UiRoot';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxPriorityType } from '../../core/MessageBoxPriorityType';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { PanelManage } from '../framework/PanelManage';
import { startPanels, table } from '../framework/testing/panels';
import { ComChooseItem } from './ComChooseItem';
import { PackChoices } from './PackChoices';
import { CommonBuyCount } from './CommonBuyCount';
import { CommonRanking } from './CommonRanking';
import { CommonRankingParam } from './CommonRankingParam';
import { CommonWait } from './CommonWait';
import { ComRanking1Data } from './ComRanking1Data';
import { sortByDamage } from './ComRanking1';
import { ComSlot } from './ComSlot';
import { ComSlot_Base } from './ComSlot_Base';
import { MessageBox } from './MessageBox';
import { MessageBoxData } from './MessageBoxData';
import { ObtainItemDialogData } from './ObtainItemDialogData';
import { ObtainItemSwapData1 } from './ObtainItemSwapData1';
import './register';
import { ResShow } from './ResShow';
import { TextPrompt } from './TextPrompt';
import { TextPromptParam } from './TextPromptParam';
import { InstanceDWLogic } from '../../pve/jointAssault/InstanceDWLogic';
import { CampData } from '../../hero/troops/CampData';
import { HeroData } from '../../hero/heroes/HeroData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { partOf } from '../../core/testing/partOf';
import { ItemId } from '../../core/testing/ids';

// Code such as `hasPhantomCard` takes its classes from `ManageBasis.classes` when it runs instead
// of importing them, so they have to be registered before the first test calls it.
Object.assign(ManageBasis.classes, { CampData, HeroData, InstanceDWLogic, PlayerHeadFrameLogic });

let world: World;
let panels: PanelManage;
/**
 * Tests change the state of the game by assigning to these fields. A `rate` of 1000 works as 10
 * percent more experience.
 */
const player = { time: 1_700_000_000, gold: 100, vipLv: 0, rate: 0, stock: {} as Record<number, number> };
const bag: Record<number, number> = {};
const bought: Record<number, number> = {};

/**
 * The cast allows records that have just the fields a test needs. The result tells whether the
 * panel accepted the record, and several tests compare it with false.
 */
const show = (id: Idx, record: object) => panels.showPanel(id, record as never);
/** Runs `run` and returns the panels that it opens, with their records. The panels are not really opened. */
const opened = (run: () => void) => {
  const ids: unknown[] = [];
  const real = panels.showPanel;
  // The replacement returns the new length of `ids`, which is at least 1, so a caller that checks
  // the result sees a truthy value.
  panels.showPanel = ((id: number, record: object) => ids.push([id, record])) as never;
  run();
  panels.showPanel = real;
  return ids;
};

beforeAll(() => {
  // The first argument of `table` names the columns, and the rows give their values in that order.
  // Entries such as "3:12:2" are kind, id and count: kind 3 is an item, kind 4 a hero. The ids and
  // prices here are repeated in the expectations below, so changing a row changes results in
  // several tests.
  world = startPanels(
    {
      Item: table(
        'id name quality type funid data icon',
        [10001, 'Gold', 5, 2, 0, '', ''],
        [10002, 'Silver', 2, 2, 0, '', ''],
        [10021, 'Experience', 3, 2, 0, '', ''],
        [7, 'Relic', 6, 2, 0, '', ''],
        [8, 'Crown', 6, 2, 0, '', ''],
        [9, 'Cup', 6, 2, 0, '', ''],
        [11, 'Chest', 3, 3, 1, '5', ''],
        [12, 'Sword', 4, 5, 1, '', ''],
        [13, 'Soul', 4, 7, 1, '1001:40', ''],
        [14, 'Seal', 3, 16, 0, '', ''],
        [70001, 'Soul of L', 4, 7, 1, '1001:40', ''],
      ),
      HeroStar: table('id backNum', [1, '5,10,15,20,25']),
      ChooseBox: table('id item', [1, '3:7:1,3:12:2'], [2, '3:13:1']),
      Purchase: table('id cost vip_item time', [901, '10,20,50', 'a', 1]),
      Vip: table('id a mxPt', [0, 5, 100], [1, 5, 100]),
    },
    {
      // `stock` is looked up at each call, so a test may replace the whole object. A resource that
      // is not in it counts as 0.
      getResValue: (id: number) => player.stock[id] ?? 0,
      getBaseAttr: () => 0,
      getAddPer: () => player.rate,
      isColorGoldSwitch: () => false,
      charName: 'Me',
      ShowGoldInsufficientPopup: () => {},
      getCurServerTime: () => player.time,
    },
  );
  // Getters instead of copied values: code that reads `CharData.time` or `gold` later gets the
  // current value of `player`. With `Object.assign` the values of this moment would stay.
  Object.defineProperties(ManageBasis.CharData, {
    time: { get: () => player.time },
    gold: { get: () => player.gold },
    vipLv: { get: () => player.vipLv },
  });
  Object.assign(ManageBasis.classes, {
    BagData: { inst: { getItemNum: (id: number) => bag[id] ?? 0 } },
    VipData: { getBuyCount: (id: number) => bought[id] ?? 0, getVipAnyTimes: () => 0 },
    LegionData: {
      // Without a legion the reward window leaves out item 14. Two tests below depend on this
      // answer.
      isHaveLegion: () => false,
      getLegionSimpleInfo: () => undefined,
      inst: { m_nDaySurplusExp: Infinity, legionID: 0 },
    },
  });
  ManageBasis.LegionLogic = partOf({
    // The flag is put in brackets before the name, so a ranking entry "One,CD" has to appear as
    // "[CD]One".
    formatLegionFlagName: (name: string, flag = '') => `[${flag}]${name}`,
    sendUpdateInfo: () => {},
  });
  // This is the limit of the store in the test of the resource bar: 500 silver counts as full, 20
  // does not.
  ManageBasis.PropertySLogic = partOf({ getTotalAttr: () => 500 });
  panels = PanelManage.inst;
});

beforeEach(() => {
  MessageBox.clearAllMessageBox();
  // Besides the boxes themselves, the remembered ticks have to go. Otherwise a question that was
  // ticked in one test would answer itself in the next.
  MessageBox.clearData();
  TextPrompt.HideAll();
  panels.hideAll();
});

describe('slots', () => {
  const make = () => UiPackage.createComponent('Common/Com_Slot_Default')!;

  it('show an entry, and remove its marks for the next one', () => {
    // 12345 is 12.345 thousand and is shown as 12.34K, so the last digit is cut off and not
    // rounded up.
    const slot = make();
    ComSlot.setComSlot(slot, '3:13:12345').setReceive(1).setGray(true).showCTime(true);
    expect([
      slot.getChild('text_num').text,
      slot.getChild('text_name').text,
      slot.findController('c_tab')!.selectedIndex,
      slot.findController('status')!.selectedIndex,
    ]).toEqual(['12.34K', 'Soul', 1, 1]);
    // The two dots match any two characters: the test asks for a mark of the right form, not for a
    // certain one.
    expect(slot.getChild('lod_countrysign_mark').url).toMatch(/logo_.._slot$/);
    // The same slot now gets an entry without marks. `setComSlot` itself has to take back what
    // `setReceive` and `showCTime` did, because a list draws new entries into old cells. The count
    // 0 puts `cNum` on page 1.
    ComSlot.setComSlot(slot, `3:${ItemId.SILVER}:0`);
    expect([
      slot.findController('cNum')!.selectedIndex,
      slot.findController('status')!.selectedIndex,
      slot.findChild<string>('mark_time')!.visible,
    ]).toEqual([1, 0, false]);
  });

  it('keep their glow when the same entry is drawn again', () => {
    const slot = make();
    // Returns the object inside the loader, so that the checks below can compare identity and
    // notice a glow that was replaced by an equal one.
    const glowOf = (entry: string, glows: boolean) => {
      ComSlot.setComSlot(slot, entry).showSecondAniSlot(glows);
      return slot.getChild('lod_ani').content;
    };
    const glow = glowOf('3:13:1', true);
    expect(glow).toBeTruthy();
    // Only the count differs from the entry before, so the glow object must be the same one.
    expect(glowOf('3:13:2', true)).toBe(glow);
    expect(glowOf('3:13:2', false)).toBeNull();
    // The glow is switched on again first, because the next entry is drawn without a call of
    // `showSecondAniSlot`. `setComSlot` alone must remove the glow when the item changes.
    glowOf('3:13:2', true);
    ComSlot.setComSlot(slot, `3:${ItemId.SILVER}:0`);
    expect(slot.getChild('lod_ani').content).toBeNull();
  });

  // In the last case the entry asks for 99 but the record has 6, the number in the bag. For the
  // skill, the given level 4 is passed on instead.
  it.each<[string, number, number | string, number, Idx, object]>([
    ['equipment', 3, 12, 1, Idx.BAG_EQUIP_DETAIL, { isShare: true, itemID: 12 }],
    ['a box', 3, 11, 1, Idx.COMMON_BOX_VIEWINFOPOPUP, { boxID: 11 }],
    [
      'a skill with its level',
      ComSlot.SKILL,
      1401001,
      4,
      Idx.COMMON_ITEM_VIEWINFOPOPUP,
      { str: `${ComSlot.SKILL}:1401001:4:3` },
    ],
    ['an item with what the player holds', 3, 10002, 99, Idx.COMMON_ITEM_VIEWINFOPOPUP, { str: '3:10002:6' }],
  ])('open the details of %s after a tap', (_name, kind, id, count, panel, record) => {
    bag[10002] = 6;
    // The detail panel of equipment gets an entry in the map by copying the one of the wait panel.
    // `opened` catches the call before a panel is built, so the other copied fields do not matter.
    panels.PanelMap.set(Idx.BAG_EQUIP_DETAIL, { ...panels.getPanelData(Idx.COMMON_WAIT)!, name: Idx.BAG_EQUIP_DETAIL });
    expect(opened(() => ComSlot.ShowItemInfo(kind, id, count))).toEqual([[panel, expect.objectContaining(record)]]);
    // A hero entry may have the text "ask" in place of an id. There is nothing to show for it, so
    // a tap opens no panel.
    expect(opened(() => ComSlot.ShowItemInfo(4, 'ask'))).toEqual([]);
  });

  it('split gained experience into reward and bonus', () => {
    const slot = make();
    // The entry holds the total, including the bonus: 1000 plus 10 percent is 1100. The slot has
    // to work backwards from 1100 to 1000 and 100.
    player.rate = 1000;
    ComSlot.setComSlot(slot, `3:${ItemId.EXPERIENCE}:1100`).showAddExp(true, 1100);
    expect([
      slot.getChild('text_num').text,
      slot.getChild('text_addNum').text,
      slot.getChild('text_addNum').visible,
    ]).toEqual(['1000', '+100 bonus', true]);
    // `player` is shared, so a rate that stayed would split the experience in later tests as well.
    player.rate = 0;
  });

  it('are reused together with their glow, the first returned one first', () => {
    // Slots are requested by an owner and a key. Passing false to `show`, as for the second slot,
    // puts `cNum` on page 1 although the count is 5.
    const first = ComSlot_Base.getSlot('panel', 0).show('3:7:1');
    const second = ComSlot_Base.getSlot('panel', 1).show('3:8:5', false);
    const glow = first.ani;
    expect([glow?.playing, second.slot.findController('cNum')!.selectedIndex]).toEqual([true, 1]);
    // Silver has no glow, so the first slot takes its own off. The slot keeps it for later: the
    // second slot must not receive it, and the last check finds it again in the first.
    first.show(`3:${ItemId.SILVER}:1`);
    expect([first.ani, second.show('3:9:1').ani === glow]).toEqual([null, false]);
    let taps = 0;
    first.onClick(null, () => taps++);
    // Gives back both slots of the owner "panel". The next request comes from another owner with
    // another kind of key and must still get the first slot.
    ComSlot_Base.clearSlot('panel');
    const again = ComSlot_Base.getSlot('other', 'a');
    // The tap handler belonged to the previous owner. If it survived the return, `taps` would be 1
    // and a tap in one panel would run code of another.
    again.dispatch('click');
    expect([again === first, taps]).toEqual([true, 0]);
    expect(again.show('3:7:1').ani).toBe(glow);
  });
});

describe('prompts', () => {
  const prompt = (fields: Partial<TextPromptParam>) =>
    show(Idx.COMMON_PROMPT_TEXT, Object.assign(TextPromptParam.create(), fields));
  // Reads the rows of one prompt as pairs of text and page. Without an argument it takes the last
  // element of `m_Float`, which is the newest prompt.
  const lines = (item = TextPrompt.inst!.m_Float.at(-1)!) =>
    item
      .getChild('list_ShowFloat')
      .children.map((row) => [
        (row as UiComponent).getChild('title').text,
        (row as UiComponent).findController('status')!.selectedIndex,
      ]);

  // One line break at the end adds no row, but an empty line in the middle keeps its place. A text
  // that is just a line break gives one empty row. `moveType` 1 leads to page 2, and a text id in
  // `LgID` wins over `des`.
  it.each<[Partial<TextPromptParam>, unknown[]]>([
    [
      { des: 'a\nb\n' },
      [
        ['a', 0],
        ['b', 0],
      ],
    ],
    [
      { des: 'a\n\nb', type: 1 },
      [
        ['a', 1],
        ['', 1],
        ['b', 1],
      ],
    ],
    [{ des: '\n', moveType: 1 }, [['', 2]]],
    [{ des: 'x', LgID: 105012, type: 1, moveType: 0 }, [['Confirm', 1]]],
  ])('%j reads %j', (fields, expected) => {
    expect(prompt(fields)).toBe(true);
    expect(lines()).toEqual(expected);
  });

  it('show at most seven texts, replace those with the same tag, and disappear', () => {
    for (let i = 0; i < 7; i++) prompt({ des: `${i}` });
    // Kept to show that the eighth prompt takes over the object of the oldest one. The number
    // stays at seven, and the reused object moves to the end.
    const oldest = TextPrompt.inst!.m_Float[0];
    prompt({ des: 'eighth', functionID: 3 });
    expect([TextPrompt.inst!.m_Float.length, TextPrompt.inst!.m_Float.at(-1)]).toEqual([7, oldest]);
    // `functionID` is the tag and is stored in `data` of the item. The second prompt with tag 3
    // replaces the first one instead of standing beside it.
    prompt({ des: 'again', functionID: 3 });
    expect(lines()).toEqual([['again', 0]]);
    expect(TextPrompt.inst!.m_Float.filter((item) => item.data === 3).length).toBe(1);
    world.advance(3000);
    expect(TextPrompt.inst!.m_Float.length).toBe(0);
  });

  it('do not cover each other, and repeated ones are shown once', () => {
    // The first prompt has two lines and is therefore higher, so a fixed distance between prompts
    // would not be enough. The second "locked" must not add an item.
    for (const des of ['two\nlines', 'locked', 'locked']) prompt({ des });
    const [first, last] = TextPrompt.inst!.m_Float;
    expect(TextPrompt.inst!.m_Float.length).toBe(2);
    // Half of both heights, scaled, is the distance between the middles of two items that just
    // touch.
    expect(last.y - first.y).toBeGreaterThanOrEqual(((first.height + last.height) / 2) * last.scaleY);
  });

  it('refuse empty and recycled records, and those that return after a notice', () => {
    // A record can be used once. Showing it makes it invalid, so the second call with the same
    // object must be refused instead of showing an old or empty text.
    const record = Object.assign(TextPromptParam.create(), { des: 'once' });
    show(Idx.COMMON_PROMPT_TEXT, record);
    expect([show(Idx.COMMON_PROMPT_TEXT, record), prompt({}), prompt({ des: 'late', isPanelBack: true })]).toEqual([
      false,
      false,
      false,
    ]);
  });
});

describe('message boxes', () => {
  const events: string[] = [];
  // Shows a question whose three handlers write "name action" to `events`, followed by any
  // arguments they receive. The name tells boxes apart when several are open. The result is false
  // if no box was needed.
  const ask = (fields: Partial<MessageBoxData> = {}, name = 'box') => {
    const record = Object.assign(MessageBoxData.create(), fields);
    for (const action of ['ok', 'cancel', 'close'] as const)
      record[`${action}Handler`] = Callback.of(null, (...more: unknown[]) =>
        events.push([name, action, ...more].join(' ')),
      );
    return show(Idx.COMMON_MESSAGEBOX, record);
  };
  // Returns a new array in the order in which the boxes were added, which differs from the order
  // on the screen.
  const boxes = () => [...panels.getPanelById(Idx.COMMON_MESSAGEBOX)!.BoxShowMap.values()];
  // The default box is looked up at each call, so a second `press` reaches the box that is newest
  // at that time, not the one that was just closed.
  const press = (child: 'butn_ok_ltx' | 'butn_cancel_ltx', box = boxes().at(-1)!) =>
    box.com.getChild(child).fireClick();
  const tick = (box = boxes().at(-1)!) => (box.com.getChild('butn_check').selected = true);

  beforeEach(() => {
    events.length = 0;
    // Three days pass between tests, so a tick that is valid for the day cannot reach the next
    // test.
    player.time += 86_400 * 3;
  });

  it('are ordered by priority, run their own actions, and close the panel with the last one', () => {
    // The sticky box is asked first but must come last among the children, in front of the normal
    // one. `BoxShowMap` keeps the order of asking, so `press` still finds the normal box and
    // `boxes()[0]` the sticky one.
    ask({ priority: MessageBoxPriorityType.Sticky }, 'sticky');
    ask({}, 'normal');
    const panel = panels.getPanelById(Idx.COMMON_MESSAGEBOX)!;
    expect(panel.children.map((base) => boxes().find((box) => box.base === base)?.data.priority)).toEqual([
      MessageBoxPriorityType.Normal,
      MessageBoxPriorityType.Sticky,
    ]);
    // One box is left, so the panel has to stay. It closes with the second box below.
    press('butn_cancel_ltx');
    expect([events, panels.IsPanelShow(Idx.COMMON_MESSAGEBOX)]).toEqual([['normal cancel'], true]);
    boxes()[0].com.getChild('com_window').getChild('btn_close').fireClick();
    expect([events[1], panels.IsPanelShow(Idx.COMMON_MESSAGEBOX)]).toEqual(['sticky close', false]);
  });

  // State 0 remembers a tick until the data are cleared, state 3 until the day is over. Both show
  // the checkbox, with different texts.
  it.each([
    ['for the connection', 0, 'Do not remind me again'],
    ['for the day', 3, 'Do not remind me again today'],
  ])('remember the checkbox %s, by the exact id', (_name, state, said) => {
    ask({ state, popupID: 10070 });
    expect(boxes()[0].com.getChild('butn_check').title).toBe(said);
    tick();
    // The box is ticked but cancelled. A refusal must not be remembered, so the same question has
    // to appear again.
    press('butn_cancel_ltx');
    ask({ state, popupID: 10070 });
    expect(boxes().length).toBe(1);
    tick();
    press('butn_ok_ltx');
    events.length = 0;
    // After a ticked yes no box opens, but the ok handler still runs at once. Without that the
    // action of the caller would silently not happen.
    expect([ask({ state, popupID: 10070 }), events]).toEqual([false, ['box ok']]);
    // 1007 is the beginning of 10070. A search for the id within a text of stored ids would
    // wrongly find it.
    expect([MessageBox.IsPopupHide(10070), MessageBox.IsPopupHide(1007)]).toEqual([true, false]);
    // Each kind of memory ends in its own way: state 3 by the date, state 0 by clearing the data.
    if (state) player.time += 86_400;
    else MessageBox.clearData();
    expect(ask({ state, popupID: 10070 })).toBe(true);
  });

  it.each([0, 3])('ask again if the price is higher than the confirmed one (state %i)', (state) => {
    const isAsked = (price: number) => ask({ state, popupID: 10083, price });
    // The box for 10 is not answered. The tick that follows therefore confirms 100, the price in
    // the box at that moment.
    isAsked(10);
    // A newer question with the same id replaces the content of the box.
    isAsked(100);
    tick();
    press('butn_ok_ltx');
    // Prices up to the confirmed 100 pass without a question: 100 and 50 do, 101 does not. The box
    // for 101 stays open and is answered by the next line.
    expect([100, 50, 101].map(isAsked)).toEqual([false, false, true]);
    press('butn_ok_ltx');
    // The yes to 101 had no tick, so it covers that one purchase and not later ones. After the
    // ticked yes to 1900, the same price passes.
    expect(isAsked(1900), 'a yes without a tick').toBe(true);
    tick();
    press('butn_ok_ltx');
    expect(isAsked(1900)).toBe(false);
  });

  it('update the open box when the same question is asked again', () => {
    ask({ popupID: 10005, content: 'old' }, 'old');
    ask({ popupID: 10005, content: 'new' }, 'new');
    expect([boxes().length, boxes()[0].com.getChild('content').text]).toEqual([1, 'new']);
    // The handlers have to be replaced together with the text. If the old ones stayed, the player
    // would read one question and confirm another.
    press('butn_ok_ltx');
    expect(events).toEqual(['new ok']);
  });

  it('show the time of the latest notice, in a box that fits the text', () => {
    // Here `remaining` is a number of seconds: 300 is shown as 05:00 and 200 as 03:20. The popup
    // id is the same in each call, so one box is redrawn.
    const showNotice = (remaining: number, content: string) =>
      ask({ popupID: MessageBoxID.ANTI_TIPS, state: 2, cantClose: true, reason: 1, remaining, content });
    const shown = () => {
      const [{ com }] = boxes();
      const { text, visible } = com.getChild('leftTime');
      const content = com.getChild('content');
      // Being higher is not enough. The text itself has to fit into its field, which the second,
      // longer text checks again on a box that has already grown.
      if (content.visible) expect(content.textHeight).toBeLessThanOrEqual(content.height);
      return [visible && text, com.height > com.initHeight];
    };
    showNotice(300, 'You have played for long. '.repeat(40));
    expect(shown()).toEqual(['05:00', true]);
    showNotice(300, 'You have played for long. '.repeat(100));
    expect(shown()).toEqual(['05:00', true]);
    // After the long texts the box has to shrink back to its first height, for an empty text as
    // well as for a short one.
    for (const words of ['', 'Have a rest.']) {
      showNotice(200, words);
      expect(shown()).toEqual(['03:20', false]);
    }
  });

  it('cannot be closed without an answer if `cantClose` is set', () => {
    ask({ cantClose: true, IsParameters: true, state: 0 });
    const [box] = boxes();
    // Two ways around the buttons are tried, a tap beside the box and hiding the panel from code.
    // Neither may close it, because then no handler would ever run.
    box.mask.dispatch('click');
    panels.hidePanel(Idx.COMMON_MESSAGEBOX);
    expect([
      box.com.getChild('com_window').getChild('btn_close').visible,
      panels.IsPanelShow(Idx.COMMON_MESSAGEBOX),
    ]).toEqual([false, true]);
    press('butn_ok_ltx');
    // `IsParameters` passes the state of the checkbox to the handler. It was not ticked, hence
    // "false" after the action.
    expect([events, panels.IsPanelShow(Idx.COMMON_MESSAGEBOX)]).toEqual([['box ok false'], false]);
  });

  it('close with their panel, and confirm themselves at the end of a countdown', () => {
    show(Idx.COMMON_PROP_PREVIEW, { aryProp: [], isBack: () => false });
    ask({ PanelId: Idx.COMMON_PROP_PREVIEW }, 'bound');
    // For this reason `remaining` is a moment in server time, not a duration as in the notice
    // above. Two seconds ahead is shown as 00:00:02.
    ask({ reason: MessageBoxID.WMAP_CITYITEM_TIME, remaining: player.time + 2, content: 'Go on?' }, 'timed');
    panels.hidePanel(Idx.COMMON_PROP_PREVIEW);
    expect([boxes().length, boxes()[0].com.getChild('content').text]).toEqual([
      1,
      expect.stringMatching(/00:00:02.*Go on\?/),
    ]);
    // The end of the countdown is found by comparing with the server time, so that has to move
    // too. `world.advance` gives the box the chance to look. The bound box is missing from
    // `events`: it closed with its panel without running a handler.
    player.time += 3;
    world.advance(500);
    expect([events, boxes().length]).toEqual([['timed ok'], 0]);
  });

  it('close with the window from which they were asked; notices stay', () => {
    show(Idx.COMMON_PROP_PREVIEW, { aryProp: [], isBack: () => false });
    ask({}, 'question');
    ask({ state: 2, content: 'It is over.' });
    // Closes the window together with the question asked while it was open, although that question
    // names no `PanelId`. The notice with state 2 stays, since the player has not read it yet.
    panels.getPanelById(Idx.COMMON_PROP_PREVIEW)!.closeWithPopups();
    expect(boxes().map(({ data }) => data.content)).toEqual(['It is over.']);
    press('butn_ok_ltx');
    show(Idx.COMMON_PROP_PREVIEW, { aryProp: [], isBack: () => false });
    ask();
    // `hidePanel` closes just the window. The question stays unless it is bound by `PanelId`.
    panels.hidePanel(Idx.COMMON_PROP_PREVIEW);
    expect(boxes().length, 'the player has closed the window himself').toBe(1);
    press('butn_ok_ltx');
  });

  it('close without an action when the value in question has changed', () => {
    let level = 7;
    // The box calls this function when it is asked and again later, and compares the results.
    const about = () => level;
    ask({ about });
    world.advance(100);
    expect(boxes().length).toBe(1);
    level++;
    // No time passes between the change and the press, so the comparison must also happen at the
    // press. Otherwise the yes would apply to level 7 while the level is already 8.
    press('butn_ok_ltx');
    expect([events, boxes().length]).toEqual([[], 0]);
    // The first question has nothing to watch. The second replaces it in the same box and must
    // bring its own function along, or the change of `level` would go unnoticed.
    ask({ popupID: 10005, about: null });
    ask({ popupID: 10005, about });
    level++;
    world.advance(100);
    expect(boxes().length).toBe(0);
  });

  it('do not return after all windows were closed', () => {
    ask({ content: 'first' });
    // Closing all windows has to discard the box, not just hide it. If "first" stayed in the list,
    // it would come back with the next question.
    panels.hideAllNoMainUI();
    ask({ content: 'second' });
    expect(boxes().map(({ data }) => data.content)).toEqual(['second']);
  });

  it('that were held back by a notice appear after it', () => {
    // Gives the notice an entry in the map with the data of a simple existing panel, so that it
    // can really be opened here.
    panels.PanelMap.set(Idx.FUNCTION_OPEN, {
      ...panels.getPanelData(Idx.COMMON_PROP_PREVIEW)!,
      name: Idx.FUNCTION_OPEN,
    });
    show(Idx.FUNCTION_OPEN, { aryProp: [], isBack: () => false });
    ask({}, 'waiting');
    // The question is kept while the notice is open. It has to appear by itself when the notice is
    // hidden, without a second call.
    expect(panels.IsPanelShow(Idx.COMMON_MESSAGEBOX)).toBe(false);
    panels.hidePanel(Idx.FUNCTION_OPEN);
    expect([panels.IsPanelShow(Idx.COMMON_MESSAGEBOX), boxes().length]).toEqual([true, 1]);
  });
});

it('blocks input until all replies have arrived, but not for ever', () => {
  const waiting = () => panels.IsPanelShow(Idx.COMMON_WAIT);
  // Waits are counted per type. "a" is started twice and stopped once, so one reply is still
  // missing after the loop.
  CommonWait.starWait('a');
  CommonWait.starWait('a');
  CommonWait.starWait('b');
  for (const type of ['a', 'b']) CommonWait.stopWait(type);
  expect(waiting()).toBe(true);
  const sign = panels.getPanelById(Idx.COMMON_WAIT)!.m_comBase.getChild('com_loading');
  // Input is blocked at once, but the loading sign follows between 700 and 900 ms, so that quick
  // replies cause no flicker.
  world.advance(700);
  expect(sign.visible).toBe(false);
  world.advance(200);
  expect(sign.visible).toBe(true);
  CommonWait.stopWait('a');
  expect(waiting()).toBe(false);
  // No reply comes for "c". Within 2100 ms the wait gives up on its own, both on the screen and in
  // `isWait`, so a lost reply cannot lock the player out.
  CommonWait.starWait('c');
  world.advance(2100);
  expect([waiting(), CommonWait.isWait()]).toEqual([false, false]);
});

describe('the reward window', () => {
  const events: string[] = [];
  const record = (fields: Partial<ObtainItemDialogData>) => Object.assign(new ObtainItemDialogData(), fields);
  const view = () => panels.getPanelById(Idx.COMMON_OBTAIN_DIALOG)!.m_comBase;
  const count = () => view().getChild('lst_item').numItems;

  beforeAll(() => {
    // Registered once for the whole group. The listener writes to the same array each time, so the
    // array is emptied in place before a test and not replaced.
    GameEventManager.on(GameEventType.PUB_SHOW_ANI_END, events, () => events.push('end'));
  });

  beforeEach(() => void (events.length = 0));

  it('shows the entries one after another, or all after a tap', () => {
    show(Idx.COMMON_OBTAIN_DIALOG, record({ item: ['3:7:1', `3:${ItemId.SILVER}:5`, '3:14:1', '3:12:1'] }));
    // The first entry is there immediately, the next ones follow after at most 430 ms each. The
    // end is reported with the last entry, not when the window closes.
    expect(count()).toBe(1);
    world.advance(430);
    expect([count(), events]).toEqual([2, []]);
    world.advance(430);
    // The player has no legion, so the legion item is left out.
    expect([count(), events]).toEqual([3, ['end']]);
    panels.hidePanel(Idx.COMMON_OBTAIN_DIALOG);
    show(Idx.COMMON_OBTAIN_DIALOG, record({ item: ['3:7:1', `3:${ItemId.SILVER}:5`] }));
    // The tap goes to the topmost child of the panel. It adds the missing entry and reports the
    // end, which gives the second "end" after the one of the first window.
    (panels.getPanelById(Idx.COMMON_OBTAIN_DIALOG)!.children.at(-1) as UiComponent).dispatch('click');
    expect([count(), events]).toEqual([2, ['end', 'end']]);
  });

  it('ignores fast taps until the player could see it', () => {
    panels.hidePanel(Idx.COMMON_OBTAIN_DIALOG);
    show(Idx.COMMON_OBTAIN_DIALOG, record({ item: ['3:7:1', `3:${ItemId.SILVER}:5`, '3:12:1'] }));
    // The taps come 200, 400, 600 and 900 ms after opening. The first shows all three entries, the
    // next two are ignored, and the last closes the window. Without the pause a fast second tap
    // would close the rewards unseen.
    const seen = [200, 200, 200, 300].map((ms) => {
      world.advance(ms);
      world.click(667, 700);
      return panels.IsPanelShow(Idx.COMMON_OBTAIN_DIALOG) && count();
    });
    expect(seen).toEqual([3, 3, 3, false]);
  });

  it('has room for ten entries, even if the previous list was shorter', () => {
    // Two entries first, then ten in the same window: the list must take a new size and not keep
    // the one for two.
    for (const count of [2, 10]) {
      show(Idx.COMMON_OBTAIN_DIALOG, record({ cState: 3, item: Array<string>(count).fill('3:7:1') }));
      const list = view().getChild('lst_item');
      // Right and lower edge of each cell. The largest ones equal the size of the list, so no cell
      // is cut off and no empty space is left.
      const cells = list.children.map(({ x, y, width, height }) => [x + width, y + height]);
      expect([Math.max(...cells.map(([x]) => x)), Math.max(...cells.map(([, y]) => y))]).toEqual([
        list.width,
        list.height,
      ]);
      panels.hidePanel(Idx.COMMON_OBTAIN_DIALOG);
    }
  });

  it('shows a hero whom the player already has as souls, and does not open without rewards', () => {
    // The fourth field of the first entry says that the player already has the hero, so the cell
    // shows the soul item with its own number and hides `ani_side`. The other two stay heroes.
    show(Idx.COMMON_OBTAIN_DIALOG, record({ cState: 3, item: ['4:1001:1:1', '4:1001:1', '4:1001:2'] }));
    const names = view()
      .getChild('lst_item')
      .children.map((cell) => cell as UiComponent)
      .map((cell) => [
        cell.getChild('text_name').text,
        cell.getChild('text_num').text,
        cell.getChild('ani_side').visible,
      ]);
    expect(names).toEqual([
      ['Soul of L', '15', false],
      ['Leandros', expect.anything(), true],
      ['Leandros', '2', true],
    ]);
    panels.hidePanel(Idx.COMMON_OBTAIN_DIALOG);
    // An empty entry and an item that needs a legion both leave an empty list. The window then
    // refuses to open instead of showing nothing.
    expect([
      show(Idx.COMMON_OBTAIN_DIALOG, record({ item: [''] })),
      show(Idx.COMMON_OBTAIN_DIALOG, record({ item: ['3:14:1'] })),
    ]).toEqual([false, false]);
  });

  it('opens after the chest, which waits for the end of a scene change', () => {
    const box = { item: '3:7:1', num: 3, style: 0, handler: null, isSJump: false, isBack: () => false };
    const { SceneManage } = ManageBasis;
    // During a scene change `showPanel` answers false, but the chest is remembered and opens with
    // the event below.
    ManageBasis.SceneManage = partOf({ CurrSceneID: 5 });
    expect(show(Idx.COMMON_BOXANIMATION, box)).toBe(false);
    ManageBasis.SceneManage = SceneManage;
    GameEventManager.event(GameEventType.SCENE_JUMP_ANIMATION_HIDE);
    expect(panels.IsPanelShow(Idx.COMMON_BOXANIMATION)).toBe(true);
    world.advance(2500);
    expect([panels.IsPanelShow(Idx.COMMON_BOXANIMATION), panels.IsPanelShow(Idx.COMMON_OBTAIN_DIALOG)]).toEqual([
      false,
      true,
    ]);
  });

  it('opens only once if a notice holds the chest back', () => {
    panels.PanelMap.set(Idx.FUNCTION_OPEN, {
      ...panels.getPanelData(Idx.COMMON_PROP_PREVIEW)!,
      name: Idx.FUNCTION_OPEN,
    });
    show(Idx.FUNCTION_OPEN, { aryProp: [], isBack: () => false });
    show(Idx.COMMON_BOXANIMATION, { item: '3:7:1', num: 3, style: 0, handler: null, isBack: () => false });
    // 2500 ms are enough for the whole chest animation, as the test above shows. The chest must
    // not use them up while the notice holds it back, or the rewards would already be open or open
    // twice.
    world.advance(2500);
    panels.hidePanel(Idx.FUNCTION_OPEN);
    const shown = () => [Idx.COMMON_BOXANIMATION, Idx.COMMON_OBTAIN_DIALOG].map((id) => panels.IsPanelShow(id));
    expect(shown()).toEqual([true, false]);
    world.advance(2500);
    expect(shown()).toEqual([false, true]);
  });
});

// Two passes and the summary make three rows. The first is there after 720 ms, all three after
// 1520 ms, and the end is reported later, by 1920 ms.
it('lists the passes of a sweep one by one with a summary; the first attempt to close shows all of them', () => {
  let done = 0;
  GameEventManager.on(GameEventType.OBTAINITEMSWAP_COMPELETED, player, () => done++);
  const rows = () => panels.getPanelById(Idx.COMMON_OBTAIN_SWAP)!.m_comBase.getChild('List').numItems;
  const sweep = () =>
    show(Idx.COMMON_OBTAIN_SWAP, Object.assign(new ObtainItemSwapData1(), { data: ['3:7:1', '3:10002:5'], type: 1 }));
  sweep();
  world.advance(720);
  expect(rows()).toBe(1);
  world.advance(800);
  expect([rows(), done]).toEqual([3, 0]);
  world.advance(400);
  expect(done).toBe(1);
  panels.hidePanel(Idx.COMMON_OBTAIN_SWAP);
  sweep();
  const panel = panels.getPanelById(Idx.COMMON_OBTAIN_SWAP)!;
  // The rows are still appearing, so this call only completes the list. The second call finds it
  // complete and closes the panel.
  panel.closeInterface();
  expect([rows(), panels.IsPanelShow(Idx.COMMON_OBTAIN_SWAP)]).toEqual([3, true]);
  panel.closeInterface();
  expect(panels.IsPanelShow(Idx.COMMON_OBTAIN_SWAP)).toBe(false);
});

it('lets the player choose one reward from each box', () => {
  const place = UiPackage.createComponent('Common/choose_item')!;
  root.addChild(place);
  const chooser = new ComChooseItem(place);
  // Before "|" stand the fixed rewards, after it the ids of rows in `ChooseBox`. The list shows
  // the boxes first, so rows 0 and 1 are the boxes and rows 2 and 3 the fixed rewards.
  chooser.UpData(`3:${ItemId.SILVER}:5,3:7:1|1,2`);
  const items = () => chooser.m_CurrItemList!;
  expect([items().numItems, items().name, chooser.m_CurrChooseList!.numItems, chooser.getRewardsInfo()]).toEqual([
    4,
    'lst_item1',
    2,
    null,
  ]);
  const tap = (list: UiList, index: number) => opened(() => list.rowAt(index)!.dispatch('click'));
  // Chooses "3:12:2", the second content of box 1. `getRewardsInfo` stays null until both boxes
  // have a choice.
  tap(chooser.m_CurrChooseList!, 1);
  // A fixed reward opens its details and leaves the selected box as it is. A box without a choice
  // is selected instead, and opens nothing.
  expect([tap(items(), 2).length, chooser.SelectBoxIdx]).toEqual([1, 0]);
  expect([tap(items(), 1).length, chooser.SelectBoxIdx]).toEqual([0, 1]);
  tap(chooser.m_CurrChooseList!, 0);
  // Box 1 already has a choice, so the tap opens the details of that choice. It also selects the
  // box again, and the list below marks the earlier choice at index 1.
  expect([tap(items(), 0).length, chooser.SelectBoxIdx, chooser.m_CurrChooseList!.selectedIndex]).toEqual([1, 0, 1]);
  expect(chooser.getRewardsInfo()).toEqual(['3:12:2', '3:13:1']);
  place.dispose();
});

it('keeps the choice of a pack when the pack moves to another row', () => {
  const [first, second] = [1, 2].map(() => root.addChild(UiPackage.createComponent('Common/choose_item')!));
  const choices = new PackChoices();
  const draw = (...packs: number[]) =>
    packs.forEach((pack, at) => choices.showForSale([first, second][at], pack, `3:${ItemId.SILVER}:5|1,2`));
  // Taps a box in the first place and then one of its contents, as the player would do.
  const choose = (box: number, choice: number) => {
    first.getChild('lst_item1').rowAt(box)!.dispatch('click');
    first.getChild('lst_choose1').rowAt(choice)!.dispatch('click');
  };
  draw(8, 9);
  choose(0, 1);
  choose(1, 0);
  // Drawing the packs in swapped places restores the choices by code. That must not count as a tap
  // on a chosen entry, which would open its details.
  expect(opened(() => draw(9, 8))).toEqual([]);
  // The choice belongs to the pack, not to the place: pack 8 has taken it along to the second
  // place, and pack 9 has none. The text is the pack id, "_" and the chosen entries.
  expect([choices.paymentText(first, '9'), choices.paymentText(second, '8')]).toEqual([null, '8_3:12:2,3:13:1']);
  // The choices belong to one player. After a change of account the same pack on the same place
  // must begin without a choice.
  Object.assign(ManageBasis.CharData, { playerUid: 2 });
  draw(8);
  expect(choices.paymentText(first, '8'), 'for another player on the same page').toBe(null);
  for (const place of [first, second]) place.dispose();
});

it('calculates the price of purchases and limits their number', () => {
  const view = () => panels.getPanelById(Idx.COMMON_BUY_COUNT)!.m_comBase;
  const press = (name: string) => (view().findChild(name) as UiButton).fireClick();
  bought[901] = 1;
  // With one purchase made, the next one costs 20 and the following ones 50, since the last price
  // repeats. Four of them cost 20 + 50 + 50 + 50 = 170. An id without a row in the table costs 0.
  expect([1, 2, 4].map((n) => CommonBuyCount.getBuyCost(901, n))).toEqual([20, 70, 170]);
  expect(CommonBuyCount.getBuyCost(1, 3)).toBe(0);
  bought[901] = 2;
  // The `Vip` row allows 5 purchases and 2 are made, so 3 is the highest number. Ten more stop at
  // 3, ten fewer at 1, and neither shows a message.
  show(Idx.COMMON_BUY_COUNT, { nPurchaseID: 901, isBack: () => false });
  const shown: string[] = [];
  for (const name of ['btn_add_ten', 'btn_reduce_ten', 'btn_add']) {
    press(name);
    shown.push(view().getChild('btn_input').title);
  }
  expect([shown, panels.IsPanelShow(Idx.COMMON_MESSAGEBOX)]).toEqual([['3', '1', '2'], false]);
  press('btn_add');
  // The number is already 3, so this press cannot add anything. It shows a message box instead.
  press('btn_add');
  expect([view().getChild('btn_input').title, panels.IsPanelShow(Idx.COMMON_MESSAGEBOX)]).toEqual(['3', true]);
  const price = () => view().getChild('com_cost').getChild('text_times').text;
  const before = price();
  // The number of purchases changes while the window is open. Three purchases cost 150 after two
  // earlier ones but 80 after none, so the event has to bring a new price.
  bought[901] = 0;
  GameEventManager.event(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE);
  expect(price()).not.toBe(before);
  // All 5 purchases are used up, so no valid number is left to choose and the window refuses to
  // open.
  bought[901] = 5;
  expect(show(Idx.COMMON_BUY_COUNT, { nPurchaseID: 901, isBack: () => false })).toBe(false);
});

it('shows medals, numbers and the rank of the player', () => {
  // The first field of an entry is the name and the flag of the legion, separated by a comma.
  const ranking = Object.assign(new CommonRankingParam(), {
    nType: 1,
    nOwnRank: 25,
    pOwnItem: { aryParam: ['Me,AB', '12', ''] },
    aryItem: [{ aryParam: ['One,CD', '90', '3:7:1'] }, { aryParam: ['', '', ''] }],
  });
  show(Idx.COMMON_RANKING, ranking);
  const view = panels.getPanelById(Idx.COMMON_RANKING)!.m_comBase;
  const texts = (row: UiComponent) =>
    ['text_rank', 'text_name', 'text_score']
      .map((name) => row.getChild(name).text)
      .concat(String(row.findController('rank')!.selectedIndex));
  // The pages 0 and 1 belong to the medals of the first two ranks, page 3 shows the rank as a
  // number. A row without a name keeps its rank but has "--" in the other fields.
  expect(
    [...view.getChild('lst_content').children, view.findChild('com_own')].map((row) => texts(row as UiComponent)),
  ).toEqual([
    ['1', '[CD]One', '90', '0'],
    ['2', '--', '--', '1'],
    ['25', '[AB]Me', '12', '3'],
  ]);
  const row = (playerUid: bigint, damage: bigint, battleTime: bigint) =>
    new ComRanking1Data().setRankingInfo({
      playerUid,
      damage,
      battleTime,
      icon: '',
      factionUid: 0n,
      name: '',
      headFrame: '',
      battleHero: '1001,1002,',
      rank: 0,
    });
  // The higher damage comes first, so 1 is last. 2 and 3 are equal at 7, and the shorter battle
  // time, 4 against 9, puts 3 ahead. The bigint ids have become plain numbers, and the comma at
  // the end of `battleHero` is gone.
  const sorted = sortByDamage([row(1n, 5n, 9n), row(2n, 7n, 9n), row(3n, 7n, 4n)]);
  expect([sorted.map(({ playerUid }) => playerUid), sorted[0].battleHero]).toEqual([[3, 2, 1], '1001,1002']);
});

it('a new ranking shows nothing of the previous one', () => {
  const ranking = (nType: number, name: string, more: object) =>
    show(
      Idx.COMMON_RANKING,
      Object.assign(new CommonRankingParam(), {
        nType,
        aryItem: Array.from({ length: 50 }, () => ({ aryParam: [name, '', ''] })),
        ...more,
      }),
    );
  ranking(6, 'One,CD', {});
  const view = panels.getPanelById(Idx.COMMON_RANKING)!.m_comBase;
  const list = view.getChild('lst_content') as UiList;
  const first = () => {
    const row = list.children[0] as UiComponent;
    return [row.getChild('text_rank').text, row.getChild('com_player').effectivelyVisible];
  };
  // Moves the list away from its start, so that the next ranking would begin in the middle if the
  // position were kept.
  list.scrollToView(40);
  expect(first()).not.toEqual(['1', true]);
  panels.hidePanel(Idx.COMMON_RANKING);
  ranking(6, '', {});
  // The list is back at rank 1, and the player part of the reused row is hidden because the new
  // entry has no name.
  expect(first()).toEqual(['1', false]);
  panels.hidePanel(Idx.COMMON_RANKING);
  ranking(1, 'One,CD', { nOwnRank: 1 });
  panels.hidePanel(Idx.COMMON_RANKING);
  // The previous ranking of the same type had a rank for the player. This one has no entry of his
  // own, so both the rank and the name must be cleared and the note shown.
  ranking(1, 'One,CD', { pOwnItem: null });
  const own = view.getChild('com_own') as UiComponent;
  expect(['text_rank', 'text_name'].map((name) => own.getChild(name).text)).toEqual(['--', '--']);
  const note = own.getChild('com_place').getChild('text_note');
  expect([note.text, note.effectivelyVisible]).toEqual(['Not ranked yet', true]);
});

it('a panel updates only a ranking that it has opened', () => {
  const ranking = (PanelId: number, name: string) => ({ PanelId, nType: 6, aryItem: [{ aryParam: [name, '', ''] }] });
  show(Idx.COMMON_RANKING, Object.assign(new CommonRankingParam(), ranking(Idx.INSTANCE_WJSL, 'One,CD')));
  const list = panels.getPanelById(Idx.COMMON_RANKING)!.m_comBase.getChild('lst_content') as UiList;
  const nameAfter = (PanelId: number, name: string) => {
    // An update is accepted if its `PanelId` is the one with which the ranking was opened.
    // Otherwise a late reply for one panel would overwrite the ranking of another.
    CommonRanking.updateOpenRanking(ranking(PanelId, name));
    return (list.children[0] as UiComponent).getChild('text_name').text;
  };
  expect([nameAfter(Idx.TOWER_MAIN, 'Two,CD'), nameAfter(Idx.INSTANCE_WJSL, 'Two,CD')]).toEqual([
    expect.stringContaining('One'),
    expect.stringContaining('Two'),
  ]);
});

describe('a resource bar', () => {
  it('shows the amount and whether the store is full, and explains stamina after a tap', () => {
    player.stock = { 10002: 500, 10011: 40 };
    const silver = new ResShow(10002);
    silver.onDisplay();
    expect([
      silver.m_comBase.getChild('text_value').text,
      silver.m_comBase.findController('c_colour')!.selectedIndex,
    ]).toEqual(['500', 1]);
    // Two changes within one frame. The bar has to end with the second amount, 20, which it reads
    // from the stock: the `value` of the event is 1 in both cases.
    for (const amount of [300, 20]) {
      player.stock[10002] = amount;
      GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, { resID: 10002, lastValue: 0, value: 1 });
    }
    world.frame();
    expect([
      silver.m_comBase.getChild('text_value').text,
      silver.m_comBase.findController('c_colour')!.selectedIndex,
    ]).toEqual(['20', 0]);
    silver.onHide();
    const stamina = new ResShow(10011);
    stamina.onDisplay();
    // The tap opens the explanation, page 1 of `c_des`. It closes by itself within 3100 ms.
    stamina.m_comBase.dispatch('click');
    expect([
      stamina.m_comBase.getChild('text_value').text,
      stamina.m_comBase.findController('c_des')!.selectedIndex,
    ]).toEqual(['40/100', 1]);
    world.advance(3100);
    expect(stamina.m_comBase.findController('c_des')!.selectedIndex).toBe(0);
    stamina.onHide();
  });
});

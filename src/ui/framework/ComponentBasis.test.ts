/*
 * Opens three small panels through the real `PanelManage` and checks when a panel hears of events,
 * where its list stands after reopening, and which taps close it. Events go through
 * `GameEventManager`, and `world.frame()` lets the postponed `belongingsChanged` run. The panels
 * are registered once, and the counters carry over between tests, so the order of the tests
 * matters.
 */
import { beforeAll, expect, it } from 'vitest';
import { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import type { World } from '../../engine/testing/headless';
import { PanelManage } from './PanelManage';
import { QF_Window } from './QF_Window';
import { startPanels } from './testing/panels';

const ROWS = 100;
/**
 * `Nobody` inherits the methods that count, so a listener left behind by a refused opening would
 * show up in the same numbers.
 */
let drawn = 0;
let newDays = 0;

class Heroes extends QF_Window<'Common/Recommend'> {
  constructor() {
    super('Common/Recommend');
    this.list.setVirtual();
  }

  get list() {
    return this.view.getChild('lst_hero');
  }

  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    this.list.numItems = ROWS;
    return true;
  }

  protected override belongingsChanged(): void {
    drawn++;
  }

  protected override onNewDay(): void {
    newDays++;
  }
}

/** A panel that refuses to open: `onDisplay` returns false, but only after the base class has added its listeners. */
class Nobody extends Heroes {
  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    return false;
  }
}

/** A window whose content is as large as the stage, with an empty corner. */
class News extends QF_Window<'FunctionOpen/FunctionOpen_new'> {
  constructor() {
    super('FunctionOpen/FunctionOpen_new', { mode: 'full' });
  }
}

let world: World;
const { inst: panels } = PanelManage;
/**
 * A function, because the panel is looked up without being created and may not exist before its
 * first `showPanel`.
 */
const heroes = () => panels.getPanelById(Idx.RECOMMEND_WND, false) as unknown as Heroes;

beforeAll(() => {
  const rest = { resName: [], parentID: PanelManageLayer.PANELLAYER };
  PanelManage.addRows([
    { name: Idx.RECOMMEND_WND, className: 'Heroes', _class: Heroes, ...rest },
    { name: Idx.FUNCTION_OPEN, className: 'News', _class: News, ...rest },
    { name: Idx.HERO_LINK, className: 'Nobody', _class: Nobody, ...rest },
  ]);
  world = startPanels();
});

it('calls `onNewDay` once for each new day, and only while the panel is open', () => {
  const turn = () => GameEventManager.event(GameEventType.EVERY_DAY_RESET);
  panels.showPanel(Idx.RECOMMEND_WND);
  // A second opening without a close in between must not add a second listener, or one new day
  // would count twice.
  panels.showPanel(Idx.RECOMMEND_WND);
  turn();
  expect(newDays).toBe(1);
  panels.hidePanel(Idx.RECOMMEND_WND);
  // This panel refuses after its listeners were added, so the count stays at 1 only if the refusal
  // removes them again.
  panels.showPanel(Idx.HERO_LINK);
  turn();
  expect(newDays).toBe(1);
});

it('calls `belongingsChanged` at most once a frame, and only while the panel is open', () => {
  panels.showPanel(Idx.RECOMMEND_WND);
  const change = () => {
    // 150 events of three types arrive before the frame and must end in a single call.
    for (let i = 0; i < 50; i++)
      for (const type of [GameEventType.BAG_UPDATE, GameEventType.PLAYER_ATTR_UPDATE, GameEventType.HERO_UPDATA])
        GameEventManager.event(type);
    world.frame();
    return drawn;
  };
  expect([change(), change()]).toEqual([1, 2]);
  GameEventManager.event(GameEventType.PLAYER_QHTL_UPDATE);
  world.frame();
  expect(drawn, 'after a change of stamina').toBe(3);
  panels.hidePanel(Idx.RECOMMEND_WND);
  expect(change()).toBe(3);
});

it('does not call `belongingsChanged` for a panel that refused to open', () => {
  expect(panels.showPanel(Idx.HERO_LINK)).toBe(false);
  // Earlier tests have left the counter above zero.
  drawn = 0;
  GameEventManager.event(GameEventType.BAG_UPDATE);
  world.frame();
  expect(drawn).toBe(0);
});

it('scrolls lists to the beginning, except when the player returns to the panel', () => {
  // Expects the panel to be open already and leaves it open, so the two calls below can follow
  // each other.
  const openedAfterScrolling = (isPanelBack: boolean) => {
    heroes().list.scrollToView(ROWS - 1);
    panels.hidePanel(Idx.RECOMMEND_WND);
    panels.showPanel(Idx.RECOMMEND_WND, Object.assign(new ComPublicData(), { isPanelBack }));
    world.frame();
    return heroes().list.getFirstChildInView();
  };
  panels.showPanel(Idx.RECOMMEND_WND);
  // The last row is scrolled into view, but the first visible one depends on how many rows fit,
  // hence only a lower bound of 50.
  expect(openedAfterScrolling(true)).toBeGreaterThan(ROWS / 2);
  expect([openedAfterScrolling(false), heroes().list.rowAt(0)?.visible]).toEqual([0, true]);
  panels.hidePanel(Idx.RECOMMEND_WND);
});

it('a tap beside a window closes it, even if its content is as large as the stage', () => {
  const closesOnPress = () => {
    panels.showPanel(Idx.FUNCTION_OPEN);
    // This point lies within the bounds of the content but in its empty corner, so a test of the
    // bounds alone would not close the window.
    world.click(5, 5);
    return !panels.IsPanelShow(Idx.FUNCTION_OPEN);
  };
  expect(closesOnPress()).toBe(true);
  // The same tap must now leave the window open, which shows that the mask did the closing before.
  (panels.getPanelById(Idx.FUNCTION_OPEN) as News).setMaskClick(false);
  expect(closesOnPress()).toBe(false);
});

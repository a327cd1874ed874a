/*
 * Tests how the panel manager opens, queues, covers, restores and closes panels, with small test
 * panels instead of real windows. The panels write their displays and closings to `log`, and the
 * tests compare this log and the list of shown panels with the expected order. Package loads are
 * replaced by entries in `loads`, which end when a test calls `finish`, so a test decides which
 * load ends first. The manager and the scene data are shared by the tests, so `beforeEach` must
 * close the panels and empty the records before the next test starts.
 */
import { beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import '../../engine/ui/elements';
import { Callback } from '../../engine/Callback';
import { setReporter } from '../../engine/report';
import { stage } from '../../engine/Stage';
import { startHeadless, type World } from '../../engine/testing/headless';
import { timer } from '../../engine/Timers';
import { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { PanelManageLayer as Layer } from '../../core/PanelManageLayer';
import { SceneType } from '../../core/SceneType';
import { SuccessivelyShowPanelType } from '../../core/SuccessivelyShowPanelType';
import { TemplateReader } from '../../core/TemplateReader';
import { ComponentBasis } from './ComponentBasis';
import { PanelManage } from './PanelManage';
import { PopPanelLogic, PopUpState } from './PopPanelLogic';
import { ResourcesManager } from './ResourcesManager';
import { partOf } from '../../core/testing/partOf';

/** Displays (`NAME`), returns (`NAME back`) and closings (`-NAME`) of the panels, in order. */
let log: string[] = [];
/**
 * Panels whose `onDisplay` returns false. They leave no line in the log for the refused display.
 */
let refusing = new Set<number>();
/** Panels that close themselves during `onDisplay`, after they have added listeners. */
let closing = new Set<number>();
/**
 * The answer of the replaced `isHaveLegion`. Tests change it to let the player join or leave a
 * legion.
 */
let legion = false;

class TestPanel extends ComponentBasis {
  override onDisplay(record: ComPublicData | null): boolean {
    if (refusing.has(this.panelID)) return false;
    log.push(`${Idx[this.panelID]}${record?.isPanelBack ? ' back' : ''}`);
    const accepts = super.onDisplay(record);
    if (closing.has(this.panelID)) this.closeInterface();
    return accepts;
  }

  override onHide(): void {
    super.onHide();
    log.push(`-${Idx[this.panelID]}`);
  }
}

class FullPanel extends TestPanel {
  override readonly isFullScreen = true;
}

const {
  SHOP_DLG: A,
  BAG_DLG: B,
  MAIL_WND: C,
  TASK_DLG: FULL,
  PLAYER_UPLEVEL: LEVEL,
  FUNCTION_OPEN: OPENED,
  MAP_PEOPLERTRIBUTE: TRIBUTE,
  COMMON_OBTAIN_DIALOG: PRIZE,
  ACTIVITY_ARROW: FULL_2,
  HERO_SHARE: POPUP,
  HERO_LINK: POPUP_2,
} = Idx;
/**
 * `more` is spread last, so that it can replace the defaults, such as the class or the layer.
 * Panels without package names need no load entry in these tests, while A, B and C wait for
 * `finish` unless their package is marked as loaded.
 */
const row = (name: Idx, resName: string[] = [], more = {}) =>
  PanelManage.initPanelObject.push({
    name,
    className: 'TestPanel',
    _class: TestPanel,
    resName,
    parentID: Layer.PANELLAYER,
    ...more,
  });
row(A, ['Shop']);
row(B, ['Bag']);
row(C, ['Mail']);
row(FULL, [], { _class: FullPanel });
row(FULL_2, [], { _class: FullPanel, parentID: Layer.POPUPLAYER });
row(POPUP, [], { parentID: Layer.POPUPLAYER });
row(POPUP_2, [], { parentID: Layer.POPUPLAYER });
row(LEVEL, [], { parentID: Layer.POPUPLAYER });
row(OPENED, [], { parentID: Layer.POPUPLAYER });
row(TRIBUTE);
row(PRIZE, [], { parentID: Layer.POPUPLAYER, showsPrizes: 'inTurn' });
row(Idx.CHAT_WND, [], { isForWriting: true });
row(Idx.COMMON_ONLOADING, [], { parentID: Layer.TOPLAYER });
row(Idx.COMMON_MESSAGEBOX, [], { parentID: Layer.MSAGBOXLAYER });
row(Idx.GUIDE_DIALOG_TALK, [], { parentID: Layer.GUIDELAYER });
row(Idx.LEGION_JOIN);
// Its code cannot be loaded. `PanelLoader` reports the error and still calls `done`, but `_class`
// remains undefined, so the panel does not count as loaded even when its package is there.
row(Idx.PALACE_MAIN, ['Palace'], { _class: undefined, load: () => Promise.reject(new Error('offline')) });
row(Idx.LEGION_MISSION, ['Legion'], { isLegion: true });

/**
 * Leaves the old scene as the game would: the panels close first, then the scene changes, and a
 * second passes for delayed work.
 */
const goTo = (scene: SceneType) => {
  panels.hideAll();
  ManageBasis.SceneManage = partOf({ CurrSceneID: scene, visible: true });
  world.advance(1000);
};

let world: World;
let panels: PanelManage;
/** Unfinished loads, with the names of their UI packages. */
let loads: { names: string; end(success: boolean): void }[];
/**
 * Ends the first open load with these package names, which must exist. A failed load also runs its
 * callback but marks no package as loaded. If the manager then tries again, a new entry with the
 * same names appears, and a second call ends that one.
 */
const finish = (name: string, success = true) => {
  const load = loads.find((one) => one.names === name)!;
  loads.splice(loads.indexOf(load), 1);
  load.end(success);
};
/**
 * Logs the second argument of the show callback as `NAME=true` or `NAME=false`. The `=` lets a
 * test tell these lines from displays and closings.
 */
const handler = (id: Idx) => Callback.of(null, (_panel: unknown, shown: boolean) => log.push(`${Idx[id]}=${shown}`));
const shown = () => panels.getShowPanelArr().map((panel) => Idx[panel.panelID]);

beforeAll(() => {
  world = startHeadless();
  setReporter(() => {});
  TemplateReader.useTables({});
  ManageBasis.CharData = partOf({ lv: 50, time: 1, isSmallGame: () => false });
  ManageBasis.SceneManage = partOf({ CurrSceneID: SceneType.HOME, visible: true });
  ManageBasis.classes.LegionData = partOf({ isHaveLegion: () => legion });
  panels = ManageBasis.PanelManage = PanelManage.inst;
  // Records the request and returns without loading, so that a panel stays in the loading state
  // for as long as a test needs.
  ResourcesManager.inst.AddPackage = (names, complete) => {
    loads.push({
      names: names.join(),
      end: (success) => {
        if (success) for (const name of names) ResourcesManager.AlreadyLoadedUI.set(name, true);
        complete?.run();
      },
    });
  };
});

beforeEach(() => {
  panels.hideAll();
  panels.PanelConflictsArr.clear();
  ResourcesManager.AlreadyLoadedUI.clear();
  // Comes last because `hideAll` above makes open panels write their closings to the log. The next
  // test must not find these lines.
  [log, loads, refusing, closing, legion] = [[], [], new Set(), new Set(), false];
});

describe('panels that are still loading', () => {
  it('open in the order of the requests', () => {
    expect([panels.showPanel(A, null, handler(A)), panels.showPanel(B, null, handler(B))]).toEqual([true, true]);
    expect(shown()).toEqual(['COMMON_ONLOADING']);
    // The package of the second panel arrives first. The panel must still wait, since opening it
    // now would put it behind the panel that was requested earlier.
    finish('Bag');
    expect(shown()).toEqual(['COMMON_ONLOADING']);
    finish('Shop');
    expect([shown(), log.filter((line) => line.includes('='))]).toEqual([
      ['SHOP_DLG', 'BAG_DLG'],
      ['SHOP_DLG=true', 'BAG_DLG=true'],
    ]);
  });

  it('open only once if their packages were loaded by another request', () => {
    panels.showPanel(A);
    // Marks the package as loaded before the panel's own request has reported back. Whether the
    // next `showPanel` or the late `finish` opens the panel, the other one must not open it again.
    ResourcesManager.AlreadyLoadedUI.set('Shop', true);
    panels.showPanel(Idx.GUIDE_DIALOG_TALK);
    finish('Shop');
    expect(log.filter((line) => line === 'SHOP_DLG')).toHaveLength(1);
  });

  it.each<[string, () => void]>([
    [
      'one refuses to show',
      () => {
        refusing.add(A);
        finish('Shop');
      },
    ],
    [
      'one closes itself while it opens',
      () => {
        closing.add(A);
        finish('Shop');
      },
    ],
    [
      'loading fails twice',
      () => {
        // The second call finds an entry only if the manager has requested the package again after
        // the first failure. After the second failure, the manager must give up, or the queue
        // would stay blocked.
        finish('Shop', false);
        finish('Shop', false);
      },
    ],
    [
      'all panels are hidden meanwhile',
      () => {
        panels.hideAll();
        finish('Shop');
      },
    ],
  ])('do not block the others when %s', (_case, happen) => {
    panels.showPanel(A, null, handler(A));
    happen();
    panels.showPanel(B);
    finish('Bag');
    // Besides the visible result, no request and no waiting id may be left over, since either
    // could hold up later panels.
    expect([shown(), loads.length, panels.AddPackagePid.size]).toEqual([['BAG_DLG'], 0, 0]);
  });

  it('show an error message if their code cannot be loaded', async () => {
    ResourcesManager.AlreadyLoadedUI.set('Common', true);
    panels.showPanel(Idx.PALACE_MAIN);
    for (let attempt = 0; attempt < 2; attempt++) {
      finish('Palace');
      // Waits for one of two outcomes. After the first attempt, a new load exists while the panel
      // still waits: 1 + 0. After the second, there is no load and nobody waits: 0 + 1. Until the
      // rejected promise has been handled, the sum is 0.
      await expect.poll(() => loads.length + Number(!panels.AddPackagePid.size)).toBe(1);
    }
    expect(shown()).toEqual(['COMMON_MESSAGEBOX']);
  });

  it('do not open if the player leaves the legion meanwhile', () => {
    legion = true;
    panels.showPanel(Idx.LEGION_MISSION, null, handler(Idx.LEGION_MISSION));
    panels.showPanel(B);
    // The membership ends between the request and the end of the load, so it has to be checked
    // again when the panel is about to open. The callback then gets false, and the window for
    // joining a legion appears instead.
    legion = false;
    finish('Bag');
    finish('Legion');
    expect([shown().sort(), log.includes('LEGION_MISSION=false')]).toEqual([['BAG_DLG', 'LEGION_JOIN'], true]);
  });
});

describe('notices', () => {
  beforeEach(() => {
    // This hook runs after the outer one, which has emptied the list of loaded packages. The
    // panels in this group therefore open without a load unless a test removes a package again.
    for (const name of ['Shop', 'Bag', 'Mail']) ResourcesManager.AlreadyLoadedUI.set(name, true);
  });

  it('hold other panels back, and restore them in order after the last notice', () => {
    panels.showPanel(A);
    panels.showPanel(LEVEL);
    panels.showPanel(TRIBUTE);
    // The result is true although the notices hold the panel back: the request is accepted, and
    // the panel appears later.
    expect(panels.showPanel(B, null, handler(B))).toBe(true);
    panels.showPanel(Idx.COMMON_MESSAGEBOX);
    expect([panels.IsPanelShow(A), panels.IsPanelShow(B)]).toEqual([false, false]);
    panels.hidePanel(LEVEL);
    expect(shown()).toEqual(['MAP_PEOPLERTRIBUTE']);
    log = [];
    panels.hidePanel(TRIBUTE);
    // The first line, left out here, is the closing of the notice itself. The panels return in the
    // order in which they were requested, including the two that were requested while a notice was
    // open.
    expect([log.slice(1), shown()]).toEqual([
      ['SHOP_DLG back', 'BAG_DLG back', 'COMMON_MESSAGEBOX back'],
      ['SHOP_DLG', 'BAG_DLG', 'COMMON_MESSAGEBOX'],
    ]);
  });

  it('close together with the panels that they held back', () => {
    panels.showPanel(A);
    panels.showPanel(LEVEL);
    panels.showPanel(OPENED);
    panels.showPanel(B);
    // Empties the log so that it holds just the closings caused by the next call. `SHOP_DLG`,
    // which was put aside when the first notice opened, must not be closed again.
    log = [];
    panels.hideAllNoMainUI();
    // Each panel that had been displayed gets `onHide`, which removes its listeners.
    expect([log, shown(), panels.PanelConflictsArr.size]).toEqual([
      ['-PLAYER_UPLEVEL', '-FUNCTION_OPEN', '-BAG_DLG'],
      [],
      0,
    ]);
  });

  it.each<[string, () => void, string[]]>([
    ['closed', () => panels.hidePanel(PRIZE), [Idx[OPENED]]],
    ['closed by a fight', () => goTo(SceneType.BATTLE), [Idx[OPENED]]],
    ['closed with the account', () => goTo(SceneType.LOGIN), []],
  ])('that close all other panels wait until the reward window is %s', (_case, end, expected) => {
    panels.showPanel(PRIZE);
    panels.showPanel(OPENED);
    // Gives the waiting panel a second in which it could wrongly open over the rewards.
    world.advance(1000);
    expect(shown()).toEqual([Idx[PRIZE]]);
    end();
    // Back to the home scene, where a panel that still waits may open. After a fight it must do
    // so, but after a return to the login nothing of the old account may appear.
    ManageBasis.SceneManage = partOf({ CurrSceneID: SceneType.HOME, visible: true });
    world.advance(1000);
    expect(shown()).toEqual(expected);
  });

  it('and open reward windows do not lose further rewards', () => {
    const win = (tab: number) => panels.showPanel(PRIZE, Object.assign(new ComPublicData(), { tab }));
    const close = (id: Idx) => {
      panels.hidePanel(id);
      world.advance(1000);
      return [...shown(), panels.getPanelById(PRIZE)!.panelData?.tab];
    };
    // `tab` serves as the number of the reward. The first is on show, the second waits, and the
    // third arrives while a notice covers everything. Closing the notice brings back 1, and
    // closing the reward windows then gives 2 and 3.
    win(1);
    win(2);
    panels.showPanel(LEVEL);
    win(3);
    expect(close(LEVEL)).toEqual([Idx[PRIZE], 1]);
    expect([close(PRIZE), close(PRIZE)]).toEqual([
      [Idx[PRIZE], 2],
      [Idx[PRIZE], 3],
    ]);
    close(PRIZE);
    expect([shown(), panels.isShowingPrizes]).toEqual([[], false]);
  });

  it.each([
    ['a pop-up', POPUP],
    ['a covering panel', FULL],
  ])('reward windows covered by %s come to the front when another reward arrives', (_case, cover) => {
    const win = (tab: number) => panels.showPanel(PRIZE, Object.assign(new ComPublicData(), { tab }));
    const front = () => [
      shown().at(-1),
      panels.getPanelById(PRIZE)!.visible,
      panels.getPanelById(PRIZE)!.panelData.tab,
    ];
    win(1);
    panels.showPanel(cover);
    expect(shown()).toEqual([Idx[PRIZE], Idx[cover]]);
    // The covered window comes to the front but still shows reward 1. Reward 2 must not replace
    // it, and follows when the window is closed.
    win(2);
    expect(front()).toEqual([Idx[PRIZE], true, 1]);
    panels.hidePanel(PRIZE);
    world.advance(100);
    expect(front()).toEqual([Idx[PRIZE], true, 2]);
  });

  it.each([
    ['other loading windows', []],
    ['the loading of the reward window', ['Shop']],
  ])('no reward is lost or shown twice because of %s', (_case, resName) => {
    ResourcesManager.AlreadyLoadedUI.delete('Shop');
    const row = panels.getPanelData(PRIZE)!;
    // The row belongs to the manager and is shared with the other tests, so its package list is
    // restored even if this test fails.
    onTestFinished(() => void (row.resName = []));
    row.resName = resName;
    const seen: number[] = [];
    panels.showPanel(A);
    for (const tab of [1, 2, 3]) panels.showPanel(PRIZE, Object.assign(new ComPublicData(), { tab }));
    // Ending one load may start another with the same name, so this repeats until no request is
    // left.
    while (loads.length) finish('Shop');
    // One round more than there are rewards: a reward shown twice would add a fourth entry to
    // `seen`.
    for (let i = 0; i < 4; i++) {
      if (panels.IsPanelShow(PRIZE)) seen.push(panels.getPanelById(PRIZE)!.panelData.tab);
      panels.hidePanel(PRIZE);
      world.advance(100);
    }
    expect([seen, panels.isShowingPrizes]).toEqual([[1, 2, 3], false]);
  });

  it('full-screen panels hide the panels below and show them again', () => {
    const visible = () =>
      panels
        .getShowPanelArr()
        .filter((panel) => panel.visible)
        .map((panel) => Idx[panel.panelID]);
    panels.showPanel(A);
    // This panel has hidden itself and must stay invisible.
    panels.showPanel(C);
    panels.getPanelById(C)!.visible = false;
    const above = ['COMMON_MESSAGEBOX', 'GUIDE_DIALOG_TALK'];
    panels.showPanel(Idx.COMMON_MESSAGEBOX);
    panels.showPanel(Idx.GUIDE_DIALOG_TALK);
    panels.showPanel(FULL);
    panels.showPanel(B);
    // The panels of the higher layers stay visible above the full-screen panel, as does the one
    // opened after it. The scene is switched off too, as it cannot be seen.
    expect([visible(), ManageBasis.SceneManage.visible]).toEqual([[...above, 'TASK_DLG', 'BAG_DLG'], false]);
    panels.hidePanel(FULL);
    // `MAIL_WND` is missing on purpose: it was invisible before it was covered, and uncovering
    // must restore that state instead of showing everything.
    expect([visible(), ManageBasis.SceneManage.visible]).toEqual([['SHOP_DLG', ...above, 'BAG_DLG'], true]);
  });

  it('restore the drawing order: each window lies in front of those opened before it', () => {
    // Ids of the visible panels from back to front. The panel layer comes first because it lies
    // behind the pop-up layer.
    const inSight = () => {
      const panelsIn = (layer: Layer) =>
        panels.getParent(layer)!.children.filter((one) => one instanceof ComponentBasis);
      const drawn = [Layer.PANELLAYER, Layer.POPUPLAYER].flatMap(panelsIn).filter(({ visible }) => visible);
      return drawn.map(({ panelID }) => panelID);
    };
    const windows = [A, B, FULL, FULL_2, POPUP, POPUP_2];
    const rest = (...taken: Idx[]) => windows.filter((id) => !taken.includes(id));
    // All ordered choices of three out of six windows: 6 × 5 × 4 = 120. With two kinds of notice,
    // this makes 240 runs.
    const threes = windows.flatMap((one) =>
      rest(one).flatMap((two) => rest(one, two).map((three) => [one, two, three])),
    );
    const misplaced = threes.filter((opened) =>
      [LEVEL, TRIBUTE].some((notice) => {
        panels.hideAll();
        for (const id of opened.slice(0, 2)) panels.showPanel(id);
        const before = inSight();
        panels.showPanel(notice);
        panels.showPanel(opened[2]);
        panels.hidePanel(notice);
        const after = inSight();
        panels.hidePanel(opened[2]);
        // The last full-screen window hides what was opened before it. For A, FULL, B the index is
        // 1, so FULL and B are expected. Without such a window the index is -1, which `Math.max`
        // turns into 0, and all three are expected.
        const covering = opened.findLastIndex((id) => id === FULL || id === FULL_2);
        return String(after) !== String(opened.slice(Math.max(covering, 0))) || String(inSight()) !== String(before);
      }),
    );
    expect(misplaced.map((opened) => opened.map((id) => Idx[id]).join())).toEqual([]);
  });

  it('open one after another in a chain, which ends once', () => {
    let ended = 0;
    ManageBasis.PopPanelLogic = partOf({ stopPopPanel: () => ended++, closedWithAll: () => {} });
    // The chain keeps this very array, so the ids pushed below after each call still count as
    // triggers. A copy would be missing the later ones.
    const triggers: number[] = [];
    for (const id of [A, B, C]) {
      if (!triggers.length) panels.showPanel(id);
      panels.successivelyShowPanel(SuccessivelyShowPanelType.LOGIN_ACTIVITY, id, null, null, triggers);
      triggers.push(id);
    }
    // When A closes, the chain skips A, which is still first in its list, and opens B. When B
    // closes, C is the last one: the chain is deleted at once, but its end is announced only after
    // C has closed.
    for (const id of [A, B, C]) {
      expect([shown(), ended]).toEqual([[Idx[id]], 0]);
      panels.getPanelById(id)!.closeInterface();
    }
    expect([shown(), ended, panels.SuccessivelyInfoMap.size]).toEqual([[], 1, 0]);
  });

  it.each([[A], [B], [C], [A, B]])('continue a chain when a panel refuses to open (%#)', (...refusing) => {
    const popUps = (ManageBasis.PopPanelLogic = new PopPanelLogic());
    const stop = vi.spyOn(popUps, 'stopPopPanel').mockReturnValue();
    // Refuses one display and then behaves normally, so later tests can open the same panel again.
    for (const id of refusing) vi.spyOn(panels.getPanelById(id)!, 'onDisplay').mockReturnValueOnce(false);
    for (const id of [A, B, C]) popUps.pop(true, id);
    for (const id of [A, B, C].filter((one) => !refusing.includes(one))) {
      world.frame(100);
      // While a panel of the chain is on show, the chain must not have ended. After the loop it
      // must have ended exactly once, even if the last panel was the one that refused.
      expect([shown(), stop.mock.calls.length]).toEqual([[Idx[id]], 0]);
      panels.getPanelById(id)!.closeInterface();
    }
    world.frame(100);
    expect([shown(), stop.mock.calls.length]).toEqual([[], 1]);
  });

  it('after a login are cancelled when all windows are closed', () => {
    const popUps = (ManageBasis.PopPanelLogic = new PopPanelLogic());
    const stop = vi.spyOn(popUps, 'stopPopPanel').mockReturnValue();
    popUps.m_nState = PopUpState.SHOWING;
    for (const id of [A, B]) popUps.pop(true, id);
    panels.getPanelById(A)!.closeInterface();
    expect([shown(), stop.mock.calls.length]).toEqual([['BAG_DLG'], 0]);
    // The second panel is the last of its chain. Closing it together with everything else must
    // also end the sequence, and not twice.
    panels.hideAllNoMainUI();
    expect(stop).toHaveBeenCalledOnce();
  });

  it('that the player did not ask for wait until the player is free, if they must load first', () => {
    for (const name of ['Mail', 'Shop']) ResourcesManager.AlreadyLoadedUI.delete(name);
    panels.showUnasked(C);
    panels.showPanel(A);
    panels.hidePanel(Idx.COMMON_ONLOADING);
    finish('Mail');
    // The mail window is ready first, but the player has asked for the shop, which is still
    // loading. The unasked window must let it go first and then wait until it is closed.
    world.frame(5000);
    finish('Shop');
    world.frame(5000);
    expect(shown()).toEqual(['SHOP_DLG']);
    panels.hidePanel(A);
    world.frame(5000);
    expect(shown()).toEqual(['MAIL_WND']);
  });

  it('that the player did not ask for do not open on the field map', () => {
    const { SceneManage } = ManageBasis;
    // A changed copy, so that the original scene object can be put back below with its old scene
    // id.
    ManageBasis.SceneManage = { ...SceneManage, CurrSceneID: SceneType.RMAP } as never;
    panels.showUnasked(A);
    world.frame(5000);
    expect(shown()).toEqual([]);
    ManageBasis.SceneManage = SceneManage;
    world.frame(5000);
    expect(shown()).toEqual(['SHOP_DLG']);
  });

  it('toggle, refresh without closing, and reopen the previous panel', () => {
    panels.showPanel(A);
    // The fourth argument makes the call a switch: the open panel closes and the result is false,
    // then the same call opens it again.
    expect([
      panels.showPanel(A, null, null, true),
      panels.IsPanelShow(A),
      panels.showPanel(A, null, null, true),
    ]).toEqual([false, false, true]);
    log = [];
    // With false as the fifth argument, the open panel is displayed anew without a closing in
    // between, so the log has no `-SHOP_DLG`.
    panels.showPanel(A, null, null, false, false);
    expect(log).toEqual(['SHOP_DLG']);
    panels.showPanel(B);
    panels.getPanelById(B)!.hideHandlerId = A;
    const record = Object.assign(new ComPublicData(), { cHandler: Callback.of(null, () => log.push('closed')) });
    panels.showPanel(B, record, null, false, false);
    log = [];
    panels.getPanelById(B)!.closeInterfaceAndRestore();
    // The earlier panel is reopened before the current one closes, and the record's own callback
    // runs last.
    expect([log, shown()]).toEqual([['-SHOP_DLG', 'SHOP_DLG back', '-BAG_DLG', 'closed'], ['SHOP_DLG']]);
  });
});

it.each([
  ['for the first time', [FULL]],
  ['again in its place', [FULL, FULL_2]],
])(
  'a panel that closes itself while it opens %s stays closed, and the panel below is visible again',
  (_case, opened) => {
    for (const id of opened) panels.showPanel(id);
    const record = Object.assign(new ComPublicData(), { cHandler: Callback.of(null, () => log.push('closed')) });
    closing.add(FULL_2);
    // The panel has closed by the time `showPanel` returns, so both the result and the callback
    // say false. The callback of the record comes before the closing. Only the last three log
    // lines count, because the second case also logs an earlier opening.
    expect(panels.showPanel(FULL_2, record, handler(FULL_2), false, false)).toBe(false);
    expect([log.slice(-3), shown(), panels.getPanelById(FULL)!.visible]).toEqual([
      ['closed', '-ACTIVITY_ARROW', 'ACTIVITY_ARROW=false'],
      ['TASK_DLG'],
      true,
    ]);
    closing.clear();
    expect([panels.showPanel(FULL_2), shown()]).toEqual([true, ['TASK_DLG', 'ACTIVITY_ARROW']]);
  },
);

it('continues after errors in panels or listeners, and refuses unknown panel ids', () => {
  const broken = () => {
    throw new Error('listener');
  };
  GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, null, broken);
  // The failing listener must not turn the successful display into a failure. An unknown id gives
  // false, while a known id is also accepted as a string.
  expect([panels.showPanel(FULL), panels.showPanel(999999), panels.showPanel(String(LEVEL))]).toEqual([
    true,
    false,
    true,
  ]);
  // Must pass the same function as `on`, or the failing listener would disturb the following
  // tests.
  GameEventManager.off(GameEventType.PANEL_SHOW_SUCCESS, null, broken);
  world.frame();
});

it('links can set data fields of the record, but no internal ones', () => {
  ResourcesManager.AlreadyLoadedUI.set('Bag', true);
  // The link is a list of `key:value` pairs. Since `:` separates key and value, `^` stands for it
  // inside a value: `a^b` arrives as `a:b`. The text `3` becomes a number. The fields that steer
  // the manager must keep their defaults.
  panels.Jump(`-1:${B}`, 'tab:3,isPanelBack:1,cHandler:x,reset:1,__proto__:1,focusUid:a^b');
  const record = panels.getPanelById(B)!.panelData;
  expect([record.tab, record.focusUid, record.isPanelBack, record.cHandler, typeof record.reset]).toEqual([
    3,
    'a:b',
    false,
    null,
    'function',
  ]);
});

it('a link with `close` on a page closes the panel around the page', () => {
  panels.showPanel(FULL);
  const page = panels.getPanelById(FULL)!.addChild(new ComponentBasis());
  panels.Jump(`-1:${LEVEL}`, 'close:1', page);
  expect([panels.IsPanelShow(FULL), panels.IsPanelShow(LEVEL)]).toEqual([false, true]);
});

// Each row names the windows to open in order, the step back, and the windows that must remain.
// The step gets the window opened last, as if the player had clicked a link in it.
it.each<[string, Idx[], (from: ComponentBasis) => void, Idx[]]>([
  ['its pop-ups', [FULL, POPUP], () => panels.showPanel(FULL), [FULL]],
  [
    'the window with the link, and the windows before it',
    [FULL, POPUP, FULL_2],
    (from) => panels.Jump(`-1:${FULL}`, '', from),
    [FULL],
  ],
  [
    'no independent window, and no rewards',
    [FULL, PRIZE, FULL_2, POPUP],
    () => panels.showPanel(FULL),
    [PRIZE, FULL_2, POPUP, FULL],
  ],
  [
    'all windows, when the link leads to the map',
    [FULL, FULL_2],
    (from) => {
      ManageBasis.SceneManage.getCurrSceneInst = () => null;
      panels.Jump(`${SceneType.HOME}:0`, 'close:1', from);
    },
    [],
  ],
  [
    'all windows, when the link searches on the map',
    [FULL, FULL_2],
    (from) => panels.Jump(`${SceneType.HOME}:${Idx.RMAP_SHOW_EXPLORE}`, 'monsterLvS:5', from),
    [],
  ],
  [
    'nothing, when the other scene cannot be entered',
    [FULL, FULL_2],
    (from) => {
      // The scene change is refused, so the player stays where he is and must not lose his
      // windows.
      ManageBasis.SceneManage.changeScene = () => false;
      panels.Jump(`${SceneType.RMAP}:0`, '', from);
    },
    [FULL, FULL_2],
  ],
])('returning to an earlier window or the map closes %s', (_case, opened, goBack, expected) => {
  for (const id of opened) panels.showPanel(id);
  goBack(panels.getPanelById(opened.at(-1)!)!);
  expect(shown()).toEqual(expected.map((id) => Idx[id]));
});

it('`closeWithPopups` closes the panel and its pop-ups, and nothing else', () => {
  const { CHAT_WND } = Idx;
  for (const id of [FULL_2, FULL, POPUP, PRIZE, CHAT_WND, POPUP_2]) panels.showPanel(id);
  panels.getPanelById(FULL)!.closeWithPopups();
  // Two pop-ups were opened after the closed panel. The one opened directly after it goes too,
  // while the one opened after the rewards and the chat stays.
  expect(shown()).toEqual([FULL_2, PRIZE, CHAT_WND, POPUP_2].map((id) => Idx[id]));
});

it('a hidden panel has no listeners and timers; those of its class continue', () => {
  const events: string[] = [];
  class Listener extends TestPanel {
    override onDisplay(record: ComPublicData | null): boolean {
      // Registers the same three things under two owners, the panel and its class. Removal goes by
      // owner, so hiding the panel must not touch what belongs to the class.
      for (const owner of [this, Listener]) {
        const who = owner === this ? 'panel' : 'class';
        GameEventManager.on(GameEventType.BAG_UPDATE, owner, () => events.push(who));
        stage.on('resize', owner, () => events.push(`${who} resized`));
        timer.once(50, owner, () => events.push(`${who} waited`));
      }
      return super.onDisplay(record);
    }
  }
  const everything = () => {
    // Empties the array in place, because the listeners hold on to this same array. The 100
    // milliseconds below are enough for the timers of 50 to run out.
    events.length = 0;
    GameEventManager.event(GameEventType.BAG_UPDATE);
    stage.event('resize');
    world.advance(100);
    return events;
  };
  const panel = new Listener();
  panel.onDisplay(null);
  panel.onHide();
  expect(everything()).toEqual(['class', 'class resized', 'class waited']);
  panel.onDisplay(null);
  expect(everything()).toContain('panel waited');
  // Disposes of the panel while it is still displayed, without a call of `onHide` by the test. Its
  // listeners must go all the same.
  panel.dispose();
  expect(everything()).toEqual(expect.not.arrayContaining(['panel']));
  // The listeners of the class outlive the panel, so the test has to remove them itself.
  GameEventManager.offAllCaller(Listener);
  stage.offAllCaller(Listener);
});

/*
 * Checks which chapter is current, which tabs the mission window offers, which page it opens on,
 * and when a chapter or a war for the throne opens a window by itself. The logic singletons are
 * fed through their fields, while the clock, the running activities, the storage and the panel
 * manager are replaced. The setup before each test puts the clock at 2500 and starts three
 * chapters at 1000, 2000 and 3000, so chapter 2 is current. Tests then move `now`, add activities
 * or call the helpers, and ask the logic again.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityDefineType as D } from '../../core/ActivityDefineType';
import { FunctionManage } from '../../core/FunctionManage';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import { DynastyLogic } from '../../court/DynastyLogic';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { TaskLogic } from '../../tasks/TaskLogic';
import { TaskType } from '../../tasks/TaskType';
import { GodHeroLogic } from '../GodHeroLogic';
import { NpcCounterattackLogic } from '../NpcCounterattackLogic';
import { ServerMissionLogic } from '../ServerMissionLogic';
import { currentMode, firstPage, pageIn, Tab, tabCount, tabState } from './missionTabs';
import { partOf } from '../../core/testing/partOf';

const { inst } = ServerMissionLogic;
/**
 * The mocked `CharData.time` reads this variable at each call, so assigning it moves the clock at
 * once.
 */
let now: number;
let activities: D[];
const show = vi.fn();

/** Sets when the chapters begin, in seconds. Further chapters have no known time. */
function chapters(...starts: number[]): void {
  // Keys follow the `type` column of the chapter table: the first start goes to 101, the second to
  // 102. A chapter without an entry has no known start.
  inst.m_mapChapterTime = new Map(starts.map((start, i) => [101 + i, { start, end: start + 1000 }]));
}

/**
 * Replaces the whole info object, so a field that is left out falls back to false or 0 instead of
 * keeping its earlier value.
 */
const attack = (info: { isStart?: boolean; isEnd?: boolean; resetTimes?: number }) =>
  Object.assign(NpcCounterattackLogic.inst, { m_sInfo: { isStart: false, isEnd: false, resetTimes: 0, ...info } });

/** Sets the status of the first mission of each chapter. */
function missions(states: Record<number, number>): void {
  // Chapter 2 gets mission 201, which matches the `chapterreward` that the setup gives that
  // chapter.
  TaskLogic.m_mapTask[TaskType.ServerMission] = Object.entries(states).map(([chapter, nStatus]) => ({
    nID: 100 * Number(chapter) + 1,
    nStatus,
  })) as never;
}

beforeEach(() => {
  vi.restoreAllMocks();
  show.mockReset();
  now = 2500;
  activities = [D.SERVER_MISSION];
  TemplateReader.useTables({
    ServerChapter: {
      key: ['id', 'type', 'name', 'chapterreward'],
      data: [1, 2, 3, 4, 5].map((id) => [id, 100 + id, `Chapter ${id}`, `${id}01`]),
    },
  });
  vi.spyOn(CharData, 'time', 'get').mockImplementation(() => now);
  vi.spyOn(ActivityLogic.inst, 'getDataByDefineType').mockImplementation((type: number) =>
    activities.includes(type) ? partOf({ getTemplateName: () => 'ServerChapter', endTime: 9000 }) : null,
  );
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(CrossServerLogic.inst, 'isCrossService').mockReturnValue(false);
  vi.spyOn(GodHeroLogic, 'getSeverMissionRedPoint').mockReturnValue(false);
  // A new map for each test, so a chapter or war remembered in one test does not silence the next.
  // Values become strings, as in the browser's storage.
  const stored = new Map<string, string>();
  vi.spyOn(GameLocalStorage, 'getItem').mockImplementation((key) => stored.get(key) ?? null);
  vi.spyOn(GameLocalStorage, 'setItem').mockImplementation((key, value) => void stored.set(key, String(value)));
  Object.assign(ManageBasis, {
    PanelManage: {
      IsPanelShow: () => false,
      IsNoMainUIShow: () => false,
      AddPackageShowOrder: {},
      getPanelById: () => null,
      showPanel: show,
    },
    SceneManage: { CurrSceneID: SceneType.WMAP, IsChangeScene: false },
    PopPanelLogic: { m_isPreviewPanel: false },
  });
  // Restoring mocks does not undo plain assignments to the singletons, so their fields are set
  // back here.
  attack({});
  missions({});
  TaskLogic.m_mapTask[TaskType.City] = [];
  TaskLogic.m_mapChapterReward = {};
  chapters(1000, 2000, 3000);
});

// The clock stands at 2500. In the third row chapter 3 began at 2000, but chapter 2 starts only at
// 3000, so the search stops there and chapter 1 stays current.
it.each([
  ['the last one that has begun', [1000, 2000, 3000], 2],
  ['the first one before any has begun', [4000], 1],
  ['the one before the first that has not begun', [1000, 3000, 2000], 1],
  ['the one before the first with an unknown time', [1000, 2000], 2],
  ['the first one while all times are unknown', [], 1],
])('the current chapter is %s', (_name, starts, chapter) => {
  chapters(...starts);
  expect(inst.getChapterID()).toBe(chapter);
});

it('the tabs depend on whether the server is in its chapters, after a reset, or before a season', () => {
  const tabStates = () =>
    Array.from({ length: tabCount(currentMode()) }, (_, i) => tabState(currentMode(), i + 1).state);
  // At 2500 chapters 1 and 2 have begun, chapter 3 is due at 3000, and chapters 4 and 5 have no
  // known start.
  expect(tabStates()).toEqual([Tab.OPEN, Tab.OPEN, Tab.OPENS_SOON, Tab.LOCKED, Tab.LOCKED]);
  expect(tabState(currentMode(), 3).opensAt).toBe(3000);
  attack({ isEnd: true, resetTimes: 1 });
  DynastyLogic.inst.m_data.nNextStarTime = 9000;
  expect(tabStates()).toEqual([Tab.OPEN, Tab.OPENS_SOON]);
  activities.push(D.DYNASTY);
  expect(tabStates()).toEqual([Tab.OPEN, Tab.OPEN]);
  // This phase has only two tabs, so a page number from the five chapters has to be mapped to one
  // that exists.
  expect(pageIn(currentMode(), 5)).toBe(1);
  activities.push(D.CROSSSERVICE_PREHEAT);
  // The approaching season wins over the earlier state: the reset and the running dynasty activity
  // are still set, yet one tab remains.
  expect(tabStates()).toEqual([Tab.OPEN]);
});

it('the window opens the first chapter with something to claim, otherwise the current one', () => {
  // All three starts have passed, so chapter 3 is the current one that `firstPage` falls back to.
  chapters(0, 0, 0);
  missions({ 2: 1, 3: 1 });
  expect(firstPage(currentMode())).toBe(2);
  // Chapter 5 has no known start, so its claimable mission does not draw the window to it.
  missions({ 5: 1 });
  expect(firstPage(currentMode())).toBe(3);
  TaskLogic.m_mapChapterReward = { 1: 2, 2: 0 };
  missions({ 2: 0 });
  expect(firstPage(currentMode()), 'a mission is left to do').toBe(3);
  // The only listed mission of chapter 2 moves from status 0 to 2, which leaves the reward for the
  // whole chapter to claim.
  missions({ 2: 2 });
  expect(firstPage(currentMode())).toBe(2);
});

it('announces each chapter once, and only before the first reset of the world', () => {
  const announce = () => inst.popPanelPrelude(true, true);
  expect(announce()).toBe(true);
  expect(show).toHaveBeenCalledWith(PanelManageIdx.SERVER_MISSION_POP);
  // `show` is a mock, so the announcement never runs its own code that stores the chapter; the
  // test stores it instead.
  GameLocalStorage.setItem('SERVER_MISSION', 2);
  expect(announce()).toBe(false);
  // A chapter counts as begun in the very second of its start, so chapter 3 is current now.
  now = 3000;
  expect(announce()).toBe(true);
  // The stored chapter is still 2 while chapter 3 is current, so only the reset can explain the
  // refusal.
  attack({ resetTimes: 1 });
  expect(announce()).toBe(false);
});

it('the window opens once for each war for the throne', () => {
  activities.push(D.DYNASTY);
  const start = vi.spyOn(DynastyLogic.inst, 'getStarTime').mockReturnValue(2400);
  vi.spyOn(DynastyLogic.inst, 'getEndTime').mockReturnValue(9000);
  // The war runs from 2400 to 9000. The first call opens the window and remembers this war, so the
  // second call does nothing.
  expect([inst.popPanelActive(), inst.popPanelActive()]).toEqual([true, false]);
  expect(show.mock.calls).toEqual([[PanelManageIdx.SERVER_MISSION, expect.objectContaining({ tab: 4 })]]);
  // A different start time counts as a new war, which is why each later step changes it.
  start.mockReturnValue(2450);
  expect(inst.popPanelActive()).toBe(true);
  // Before a season (contest of four servers), the window of the server missions shows only the season.
  activities.push(D.CROSSSERVICE_PREHEAT);
  start.mockReturnValue(2455);
  expect(inst.popPanelActive()).toBe(true);
  expect(show.mock.lastCall).toEqual([PanelManageIdx.AC_EVENT, expect.objectContaining({ tab: 3 })]);
  // The window does not open for a player who is already in the war when it begins, not even after he leaves.
  start.mockReturnValue(2460);
  // The order matters: the call in the war scene comes first, and the one from home then shows
  // that the same war stays silent.
  for (const CurrSceneID of [SceneType.HEGEMONY, SceneType.HOME]) {
    Object.assign(ManageBasis.SceneManage, { CurrSceneID });
    expect(inst.popPanelActive()).toBe(false);
  }
});

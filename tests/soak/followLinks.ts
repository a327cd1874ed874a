import '../../src/engine/testing/node';
import { openStages } from '../../server/campaign/campaign';
import { changePlayer } from '../../server/core/reach';
import { row, table } from '../../server/core/tables';
import { tutorialOf } from '../../server/player/tutorial';
import { missionProgressOf } from '../../server/tasks/guideMissions';
import { ActivityLogic } from '../../src/activity/ActivityLogic';
import { ActivityShowType } from '../../src/activity/ActivityShowType';
import { BattleType } from '../../src/core/BattleType';
import { isOpen } from '../../src/core/FunctionManage';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameEventManager } from '../../src/core/GameEventManager';
import { GameEventType } from '../../src/core/GameEventType';
import { ManageBasis } from '../../src/core/ManageBasis';
import { openPanel } from '../../src/core/openPanel';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { seeded } from '../../src/core/seeded';
import { UiList } from '../../src/engine/ui/UiList';
import type { UiObject } from '../../src/engine/ui/UiObject';
import { root } from '../../src/engine/ui/UiRoot';
import { TimeAxisLogic } from '../../src/events/TimeAxisLogic';
import { FunctionMissionData } from '../../src/tasks/FunctionMissionData';
import { GuideMissionLogic } from '../../src/tasks/GuideMissionLogic';
import { MissionState } from '../../src/tasks/missionRows';
import { Bot, USUAL } from '../../tools/pace/Bot';
import { openWorld } from '../../tools/pace/world';
import { startClient } from './client';
import { settle } from './openWindows';
import {
  describeScreen,
  linkFaults,
  resetOutcome,
  homeMap,
  highlightedButton,
  sceneNow,
  TABS,
  textsIn,
  topWindow,
} from './outcome';
import { type Target, targetsIn } from './targetsIn';
import { sourcesOf } from '../../src/ui/widgets/sourceOrder';
import { logInAs } from '../../server/testing/logInAs';

// Simulates the player of one level for links.ts. The process is a separate one, so that the client has not loaded
// anything yet.
const level = Number(process.argv[2]);

/** A link (a button that leads to another window) that was followed, where it leads, and what is wrong with it. */
export interface Followed {
  scene: string;
  window: string;
  words: string;
  leadsTo: string;
  faults: string[];
}

const ACCOUNT = 'traveller';
const FINAL = 999;
/** Players who have won all stages of the first city have this level. */
const LEVEL_AFTER_FIRST_CITY = 6;
const UNBEATABLE_POWER = 1e9;
const MOST_ROWS = 60;
const SCROLL_MS = 66;
/** Milliseconds until the notice of a newly opened game feature has moved to its place. */
const NOTICE_MS = 4000;
const MS_BETWEEN_CHECKS = 5000;
/** Milliseconds after the login in which windows open by themselves. */
const LOGIN_WINDOWS_MS = 8000;
const MOST_CHECKS = 100;
/** Buttons that are links, by their text or their name. */
const LINK_TEXT = /^(Go|Go there|Improve)$/;
const LINK_NAME = /^(btn_go|btn_jump|btn_mission|next_btn)$/;
const OTHER_BUTTON = /^(Claim|Buy|Taken|\?)/;

const report = (followed: Followed) => void process.send!(followed);
Object.assign(console, { log() {}, info() {}, debug() {}, warn() {}, error() {} });
process.on('unhandledRejection', () => {});
const random = seeded(1);

// Preparing the player

const { server, goTo } = await openWorld(1);
const player = logInAs(server, ACCOUNT);

/**
 * Plays until the bot has just reached the level, so that it has not used the game features that open at this level.
 */
function playToLevel(): void {
  const bot = new Bot(server, player, USUAL);
  const levelReached = new Error('there');
  bot.send = (name, request) => {
    const reply = Bot.prototype.send.call(bot, name, request);
    if (bot.level >= level) throw levelReached;
    return reply as never;
  };
  try {
    for (let day = 0; ; day++)
      for (const hour of bot.habits.hours) {
        goTo(day, hour);
        bot.play(hour === bot.habits.hours[0]);
      }
  } catch (error) {
    if (error !== levelReached) throw error;
  }
  // At some levels the player has won every city that his level allows. Links may then lead to a city that is still
  // closed.
  const closedCity = [...table('CITY').values()].find(({ openlv }) => openlv > level)!.id;
  openStages(player, level > LEVEL_AFTER_FIRST_CITY && level % 3 === 2 ? closedCity : bot.city, 0);
  const done = [...table('GUIDE').values()].map(({ step }) => step);
  Object.assign(tutorialOf(player, server), { step: -1, done, named: true });
}

playToLevel();
// Every second player logs in again some days later, when other activities run.
if (level % 2) goTo(3 * level, 12);
const client = await startClient(server, ACCOUNT);

// Changing the scene and following one link

async function goToScene(scene: SceneType): Promise<void> {
  ManageBasis.PanelManage.hideAllNoMainUI();
  homeMap()?.getBuildFunWindow()?.onHide();
  if (sceneNow() !== scene) {
    ManageBasis.SceneManage.changeScene(scene);
    await settle(client.wait);
    ManageBasis.PanelManage.hideAllNoMainUI();
  }
  homeMap()?.setMapPos({ x: 0, y: 0, time: 0 });
  // Unfolds the list of builders, as the end of a lesson does.
  GameEventManager.event(GameEventType.GUIDE_OVER);
  await settle(client.wait);
}

/** Closes notices of newly opened game features. They would cover the window that the link has opened. */
async function closeNotices(): Promise<void> {
  for (let notice = topWindow(); notice?.panelID === P.FUNCTION_OPEN; notice = topWindow()) {
    const [button] = notice.touchable ? targetsIn(notice) : [];
    if (button) await client.tap(button, random);
    await client.wait(NOTICE_MS);
  }
}

async function tap(target: Target): Promise<void> {
  await client.tap(target, random);
  await settle(client.wait);
  await closeNotices();
}

async function followLink(target: Target, window: string, words: string): Promise<void> {
  resetOutcome();
  const scene = SceneType[sceneNow()];
  const before = describeScreen();
  const surroundingTexts = [...textsIn(topWindow() ?? target.object), words].join();
  await tap(target);
  const leadsTo = describeScreen();
  report({ scene, window, words, leadsTo, faults: linkFaults(words, before, surroundingTexts) });
  const highlighted = highlightedButton();
  const button = highlighted && targetsIn(highlighted)[0];
  if (!button) return;
  resetOutcome();
  await tap(button);
  report({
    scene,
    window,
    words: `${words} > ${textsIn(highlighted).join(' ')}`,
    leadsTo: describeScreen(),
    faults: linkFaults(words, leadsTo, surroundingTexts),
  });
}

// Finding and following all links of a window

interface Link {
  /** Path of the list that contains the link. Empty if the link is in no list. */
  list: string;
  index: number;
  path: string;
  words: string;
}

interface Source {
  window: string;
  open(): unknown;
  /** Whether a tap on a list row itself follows a link, without a button in the row. */
  hasPlainRows?: boolean;
}

/** The row, if it is a link itself, or the link inside it. */
function linkInRow(item: UiObject, hasPlainRows: boolean): Target | undefined {
  const isPlain = hasPlainRows && !textsIn(item).some((text) => OTHER_BUTTON.test(text));
  return targetsIn(item).find((one) => (isPlain ? one.object === item : isLink(one)));
}

function isLink({ object }: Target): boolean {
  const text = textsIn(object).join(' ').trim();
  return LINK_TEXT.test(text) || (LINK_NAME.test(object.name) && !OTHER_BUTTON.test(text));
}

/** All lists of the topmost window, by path. */
function currentLists(): Map<string, UiList> {
  const lists = new Map<string, UiList>();
  const window = topWindow();
  if (window)
    targetsIn(window, '', (object, path) => {
      if (object instanceof UiList) lists.set(path, object);
    });
  return lists;
}

async function rowAt(path: string, index: number): Promise<UiObject | null> {
  const list = currentLists().get(path);
  if (!list || index >= list.numItems) return null;
  list.scrollToView(index);
  await client.wait(SCROLL_MS);
  return list.rowAt(index);
}

async function currentLinks(hasPlainRows = false): Promise<Link[]> {
  const links: Link[] = [];
  const lists = [...currentLists()];
  for (const [list, { name, numItems }] of lists)
    for (let index = 0; index < Math.min(numItems, MOST_ROWS) && !TABS.test(name); index++) {
      const item = await rowAt(list, index);
      const link = item && linkInRow(item, hasPlainRows);
      if (link) links.push({ list, index, path: link.path, words: wordsOf(item) });
    }
  const window = topWindow();
  for (const target of window ? targetsIn(window).filter(isLink) : [])
    if (!lists.some(([list]) => target.path.startsWith(`${list}/`)))
      links.push({ list: '', index: 0, path: target.path, words: textsIn(target.object).join(' ') });
  return links;
}

const wordsOf = (object: UiObject) =>
  [...new Set(textsIn(object))].filter((text) => text && !LINK_TEXT.test(text)).join(', ');

const followed = new Set<string>();

async function openSource(scene: SceneType, { open }: Source, tab?: readonly [string, number]): Promise<void> {
  await goToScene(scene);
  await open();
  await settle(client.wait);
  const button = tab && (await rowAt(...tab));
  if (button) await tap(targetsIn(button)[0]);
}

/** Follows all links of a window and of its tabs, or only those whose text matches `wanted`. */
async function followAll(scene: SceneType, source: Source, wanted = /./): Promise<void> {
  const { window, hasPlainRows } = source;
  await openSource(scene, source);
  const tabs = [...currentLists()].flatMap(([path, { name, numItems }]) =>
    TABS.test(name) ? Array.from({ length: numItems }, (_, i) => [path, i] as const) : [],
  );
  for (const tab of tabs.length ? tabs : [undefined]) {
    if (tab) await openSource(scene, source, tab);
    for (const { list, index, path, words } of await currentLinks(hasPlainRows)) {
      const kind = `${SceneType[scene]} ${window} ${words}`.replace(/\d+/g, '#');
      if (followed.has(kind) || !wanted.test(words)) continue;
      followed.add(kind);
      await openSource(scene, source, tab);
      const part = list ? await rowAt(list, index) : topWindow();
      const link = part && targetsIn(part).find((one) => one.path === path);
      if (link) await followLink(link, window, words);
    }
  }
}

// Following the missions of the chapters

const missionsWith = (wanted: MissionState) =>
  GuideMissionLogic.getMissionArrInfo().flatMap(({ defId, state }) =>
    state === wanted && defId % 1000 && defId % 1000 !== FINAL ? defId : [],
  );

async function setMissions(chapter: number, claimed: number[]): Promise<void> {
  changePlayer(server, player, () => Object.assign(missionProgressOf(player), { chapter, claimed }));
  await settle(client.wait);
}

/** Taps the card in the main interface that shows the current mission, once for each mission of the chapter. */
async function followMissionCard(scene: SceneType, chapter: number): Promise<void> {
  await setMissions(chapter, []);
  const done = missionsWith(MissionState.CLAIMABLE);
  const open = missionsWith(MissionState.OPEN);
  for (const i of open.keys()) {
    await setMissions(chapter, [...done, ...open.slice(0, i)]);
    await goToScene(scene);
    const card = targetsIn(root).find(({ path }) => path.endsWith('com_mission/img_bg'));
    if (card) await followLink(card, 'card of missions', wordsOf(card.object.parent!));
  }
  await setMissions(chapter, []);
}

/** Starts the next battle of the campaign and loses it. */
async function loseBattle(): Promise<void> {
  const { WorldMapData, CampaginLogic } = ManageBasis.classes;
  const stage = WorldMapData.getFbId();
  row('FBCITY', stage)!.power_show = UNBEATABLE_POWER;
  CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_ZX, stage);
  for (let looks = 0; looks < MOST_CHECKS && topWindow()?.panelID !== P.BATTLE_LOSE; looks++)
    await client.wait(MS_BETWEEN_CHECKS);
}

// Windows whose links are followed

const tasks: Source = { window: 'tasks', open: () => openPanel(P.TASK_DLG, { tab: 1 }) };
const prosperity: Source = { window: 'prosperity', open: () => openPanel(P.HOME_BOOM) };

function activities(): Source[] {
  const types = Object.values(ActivityShowType).filter((type) => typeof type === 'number');
  const ids = new Set(types.flatMap((type) => ActivityLogic.inst.getActionList(type)));
  return [...ids].map((id) => {
    const { name, single, panelid } = ActivityLogic.inst.getData(id)!.temActivityDefine;
    const isAlone = [ActivityShowType.HOME, ActivityShowType.OTHER].includes(single);
    const panel = isAlone ? panelid : ActivityLogic.inst.getPanelIDByActID(id);
    return {
      window: name,
      open: () => openPanel(panel, isAlone ? { tab: id } : { defaultActID: id }),
      hasPlainRows: panel === P.ACTIVITY_CITY_GLORY,
    };
  });
}

function calendar(): Source[] {
  TimeAxisLogic.updateData();
  return [...TimeAxisLogic.m_mapMap.values()].map((data) => ({
    window: `calendar, ${data.strName}`,
    open() {
      openPanel(P.TIME_AXIS);
      openPanel(P.TIME_AXIS_INFO, { data, index: 0 });
    },
  }));
}

/**
 * Notices of the game features that open at this level. Features with a lesson are left out, since their notice leads
 * only to the lesson.
 */
const newFunctions = () =>
  [...table('FUNCTION_LV').values()]
    .filter(({ lv, window, guideid }) => lv === level && window === 1 && !guideid)
    .map(({ id, name }) => ({
      window: `new: ${name}`,
      async open() {
        openPanel(P.FUNCTION_OPEN, { lastPlayerLv: level - 1 });
        await settle(client.wait);
        const notice = ManageBasis.PanelManage.getPanelById(P.FUNCTION_OPEN, false)!;
        notice.m_aryFunction = notice.m_aryFunction.filter((one) => one.id === id);
        // The notice leaves out game features that are announced only at a later time. Close it if nothing is left in
        // it.
        if (!notice.m_aryFunction.length) ManageBasis.PanelManage.hidePanel(P.FUNCTION_OPEN);
      },
    }));

const functionMissions = () =>
  FunctionMissionData.inst.aryFunId.map((funId) => ({
    window: `missions of ${row('FUNCTION_LV', funId)!.name}`,
    open: () => openPanel(P.FUNCTION_MISSION_DETAIL, { funId }),
  }));

/** Windows that show where to get an item: one item for each kind of source. */
function items(): Source[] {
  const knownKinds = new Set<string>();
  return [...table('ITEM').keys()].map(Number).flatMap((itemID) => {
    const kinds = sourcesOf(itemID).map(
      ({ name, pl_id, pl_param }) => `${name} ${pl_id} ${pl_param.replace(/\d+/g, '')}`,
    );
    if (kinds.every((kind) => knownKinds.has(kind))) return [];
    for (const kind of kinds) knownKinds.add(kind);
    const open = () => openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID });
    return { window: 'where to get it', open, hasPlainRows: true };
  });
}

await client.enter();
ManageBasis.CharData.ShowEasyModel = true;
await client.wait(LOGIN_WINDOWS_MS);
// The links of the tasks must also work before the player has opened the scene of his city.
if (level % 2) await followAll(SceneType.WMAP, { ...tasks, window: 'tasks, right after the login' }, /Gather/);
else await followAll(SceneType.WMAP, { ...prosperity, window: 'prosperity, right after the login' });

const scenes = [SceneType.WMAP, SceneType.HOME];
const scenesWithLand = isOpen(FunctionManageIdx.RMAP) ? [...scenes, SceneType.RMAP] : scenes;
const lastCity = ManageBasis.classes.WorldMapData.getMaxCityId();
for (let { chapter } = missionProgressOf(player); chapter <= lastCity; chapter++)
  for (const scene of scenesWithLand) {
    await followMissionCard(scene, chapter);
    await followAll(scene, { window: 'chapter', open: () => openPanel(P.GUIDE_MISSION_DETAIL) });
  }
const sources = [tasks, prosperity, ...functionMissions(), ...activities(), ...calendar(), ...newFunctions()];
for (const scene of scenes) for (const source of sources) await followAll(scene, source);
for (const item of items()) await followAll(SceneType.HOME, item);
await followAll(SceneType.WMAP, { window: 'after a defeat', open: loseBattle });
process.once('disconnect', () => process.exit());
process.disconnect();

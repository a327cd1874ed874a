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
import { GuideMissionLogic, MissionState } from '../../src/tasks/GuideMissionLogic';
import { sourcesOf } from '../../src/ui/widgets/itemSources';
import { Bot, USUAL } from '../../tools/pace/Bot';
import { openWorld } from '../../tools/pace/world';
import { startClient } from './client';
import { settle } from './openWindows';
import { describe, faultsOf, forget, homeMap, markedButton, sceneNow, TABS, textsIn, topWindow } from './outcome';
import { type Target, targetsIn } from './targetsIn';

// One lord of links.ts, in a process of his own: nothing has been loaded when he comes.
const level = Number(process.argv[2]);

/** A link that he has followed. */
export interface Followed {
  scene: string;
  window: string;
  words: string;
  leadsTo: string;
  faults: string[];
}

const ACCOUNT = 'traveller';
const FINAL = 999;
/** Whoever has cleared the first city has this level. */
const FIRST_CITY_WON = 6;
const HOPELESS = 1e9;
const MOST_ROWS = 60;
const A_MOMENT = 66;
/** What has just opened flies to its place. */
const FLIGHT = 4000;
const FIGHT = 5000;
/** Some windows open by themselves after the login. */
const INVITATIONS = 8000;
const MOST_LOOKS = 100;
/** Buttons of links, by their text or name. */
const GO = /^(Go|Go there|Improve)$/;
const LEADS = /^(btn_go|btn_jump|btn_mission|next_btn)$/;
const CLAIM = /^(Claim|Buy|Taken|\?)/;

const tell = (followed: Followed) => void process.send!(followed);
Object.assign(console, { log() {}, info() {}, debug() {}, warn() {}, error() {} });
process.on('unhandledRejection', () => {});
const random = seeded(1);

// The lord

const { server, goTo } = await openWorld(1);
const player = server.login({ address: '' } as never, { passport: ACCOUNT, password: 'secret' } as never);

/** He plays until he has just reached the level: what it brought lies unused. */
function grow(): void {
  const lord = new Bot(server, player, USUAL);
  const there = new Error('there');
  lord.send = (name, request) => {
    const reply = Bot.prototype.send.call(lord, name, request as never);
    if (lord.level >= level) throw there;
    return reply as never;
  };
  try {
    for (let day = 0; ; day++)
      for (const hour of lord.habits.hours) {
        goTo(day, hour);
        lord.play(hour === lord.habits.hours[0]);
      }
  } catch (error) {
    if (error !== there) throw error;
  }
  // A city lies before him, and he knows all lessons. Some have won all that their level admits.
  const closed = [...table('CITY').values()].find(({ openlv }) => openlv > level)!.id;
  openStages(player, level > FIRST_CITY_WON && level % 3 === 2 ? closed : lord.city, 0);
  const done = [...table('GUIDE').values()].map(({ step }) => step);
  Object.assign(tutorialOf(player, server), { step: -1, done, named: true });
}

grow();
// Some come back only days later, when other activities run.
if (level % 2) goTo(3 * level, 12);
const client = await startClient(server, ACCOUNT);

// Presses

async function goToScene(scene: SceneType): Promise<void> {
  ManageBasis.PanelManage.hideAllNoMainUI();
  homeMap()?.getBuildFunWindow()?.onHide();
  if (sceneNow() !== scene) {
    ManageBasis.SceneManage.changeScene(scene);
    await settle(client.wait);
    ManageBasis.PanelManage.hideAllNoMainUI();
  }
  homeMap()?.setMapPos({ x: 0, y: 0, time: 0 });
  // As after each lesson, the list of builders is unfolded.
  GameEventManager.event(GameEventType.GUIDE_OVER);
  await settle(client.wait);
}

/** A notice of something new lies over what has opened. */
async function readNotice(): Promise<void> {
  for (let notice = topWindow(); notice?.panelID === P.FUNCTION_OPEN; notice = topWindow()) {
    const [button] = notice.touchable ? targetsIn(notice) : [];
    if (button) await client.tap(button, random);
    await client.wait(FLIGHT);
  }
}

async function tap(target: Target): Promise<void> {
  await client.tap(target, random);
  await settle(client.wait);
  await readNotice();
}

async function press(target: Target, window: string, words: string): Promise<void> {
  forget();
  const scene = SceneType[sceneNow()];
  const before = describe();
  const around = [...textsIn(topWindow() ?? target.object), words].join();
  await tap(target);
  const leadsTo = describe();
  tell({ scene, window, words, leadsTo, faults: faultsOf(words, before, around) });
  const marked = markedButton();
  const button = marked && targetsIn(marked)[0];
  if (!button) return;
  forget();
  await tap(button);
  tell({
    scene,
    window,
    words: `${words} > ${textsIn(marked).join(' ')}`,
    leadsTo: describe(),
    faults: faultsOf(words, leadsTo, around),
  });
}

// Links of a window

interface Link {
  /** Nothing when it stands in no row. */
  list: string;
  index: number;
  path: string;
  words: string;
}

interface Source {
  window: string;
  open(): unknown;
  /** Its rows are links themselves. */
  hasPlainRows?: boolean;
}

/** A row that is a link, or the link in it. */
function linkIn(item: UiObject, hasPlainRows: boolean): Target | undefined {
  const isPlain = hasPlainRows && !textsIn(item).some((text) => CLAIM.test(text));
  return targetsIn(item).find((one) => (isPlain ? one.object === item : isLink(one)));
}

function isLink({ object }: Target): boolean {
  const text = textsIn(object).join(' ').trim();
  return GO.test(text) || (LEADS.test(object.name) && !CLAIM.test(text));
}

/** By their paths. */
function listsNow(): Map<string, UiList> {
  const lists = new Map<string, UiList>();
  const window = topWindow();
  if (window)
    targetsIn(window, '', (object, path) => {
      if (object instanceof UiList) lists.set(path, object);
    });
  return lists;
}

async function rowAt(path: string, index: number): Promise<UiObject | null> {
  const list = listsNow().get(path);
  if (!list || index >= list.numItems) return null;
  list.scrollToView(index);
  await client.wait(A_MOMENT);
  return list.rowAt(index);
}

async function linksNow(hasPlainRows = false): Promise<Link[]> {
  const links: Link[] = [];
  const lists = [...listsNow()];
  for (const [list, { name, numItems }] of lists)
    for (let index = 0; index < Math.min(numItems, MOST_ROWS) && !TABS.test(name); index++) {
      const item = await rowAt(list, index);
      const link = item && linkIn(item, hasPlainRows);
      if (link) links.push({ list, index, path: link.path, words: wordsOf(item) });
    }
  const window = topWindow();
  for (const target of window ? targetsIn(window).filter(isLink) : [])
    if (!lists.some(([list]) => target.path.startsWith(`${list}/`)))
      links.push({ list: '', index: 0, path: target.path, words: textsIn(target.object).join(' ') });
  return links;
}

const wordsOf = (object: UiObject) => [...new Set(textsIn(object))].filter((text) => text && !GO.test(text)).join(', ');

const told = new Set<string>();

async function openAt(scene: SceneType, { open }: Source, tab?: readonly [string, number]): Promise<void> {
  await goToScene(scene);
  await open();
  await settle(client.wait);
  const button = tab && (await rowAt(...tab));
  if (button) await tap(targetsIn(button)[0]);
}

/** Follows all links of a window and of its tabs, or only those with such words. */
async function follow(scene: SceneType, source: Source, wanted = /./): Promise<void> {
  const { window, hasPlainRows } = source;
  await openAt(scene, source);
  const tabs = [...listsNow()].flatMap(([path, { name, numItems }]) =>
    TABS.test(name) ? Array.from({ length: numItems }, (_, i) => [path, i] as const) : [],
  );
  for (const tab of tabs.length ? tabs : [undefined]) {
    if (tab) await openAt(scene, source, tab);
    for (const { list, index, path, words } of await linksNow(hasPlainRows)) {
      const kind = `${SceneType[scene]} ${window} ${words}`.replace(/\d+/g, '#');
      if (told.has(kind) || !wanted.test(words)) continue;
      told.add(kind);
      await openAt(scene, source, tab);
      const part = list ? await rowAt(list, index) : topWindow();
      const link = part && targetsIn(part).find((one) => one.path === path);
      if (link) await press(link, window, words);
    }
  }
}

// Missions of the chapters

const missionsWith = (wanted: MissionState) =>
  GuideMissionLogic.getMissionArrInfo().flatMap(({ defId, state }) =>
    state === wanted && defId % 1000 && defId % 1000 !== FINAL ? defId : [],
  );

async function setMissions(chapter: number, claimed: number[]): Promise<void> {
  changePlayer(server, player, () => Object.assign(missionProgressOf(player), { chapter, claimed }));
  await settle(client.wait);
}

/** The card of the main interface, with each mission of the chapter in turn. */
async function followCard(scene: SceneType, chapter: number): Promise<void> {
  await setMissions(chapter, []);
  const done = missionsWith(MissionState.CLAIMABLE);
  const open = missionsWith(MissionState.OPEN);
  for (const i of open.keys()) {
    await setMissions(chapter, [...done, ...open.slice(0, i)]);
    await goToScene(scene);
    const card = targetsIn(root).find(({ path }) => path.endsWith('com_mission/img_bg'));
    if (card) await press(card, 'card of missions', wordsOf(card.object.parent!));
  }
  await setMissions(chapter, []);
}

/** The next battle of the campaign, which he loses. */
async function lose(): Promise<void> {
  const { WorldMapData, CampaginLogic } = ManageBasis.classes;
  const stage = WorldMapData.getFbId();
  row('FBCITY', stage)!.power_show = HOPELESS;
  CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_ZX, stage);
  for (let looks = 0; looks < MOST_LOOKS && topWindow()?.panelID !== P.BATTLE_LOSE; looks++) await client.wait(FIGHT);
}

// Where links stand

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
      open: () => openPanel(panel, (isAlone ? { tab: id } : { defaultActID: id }) as never),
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

/** Those that begin with a lesson lead nowhere else. */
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
        // Some are told of later.
        if (!notice.m_aryFunction.length) ManageBasis.PanelManage.hidePanel(P.FUNCTION_OPEN);
      },
    }));

const functionMissions = () =>
  FunctionMissionData.inst.aryFunId.map((funId) => ({
    window: `missions of ${row('FUNCTION_LV', funId)!.name}`,
    open: () => openPanel(P.FUNCTION_MISSION_DETAIL, { funId }),
  }));

/** One item for each kind of source. */
function items(): Source[] {
  const known = new Set<string>();
  return [...table('ITEM').keys()].map(Number).flatMap((itemID) => {
    const kinds = sourcesOf(itemID).map(
      ({ name, pl_id, pl_param }) => `${name} ${pl_id} ${pl_param.replace(/\d+/g, '')}`,
    );
    if (kinds.every((kind) => known.has(kind))) return [];
    for (const kind of kinds) known.add(kind);
    const open = () => openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID });
    return { window: 'where to get it', open, hasPlainRows: true };
  });
}

await client.enter();
ManageBasis.CharData.ShowEasyModel = true;
await client.wait(INVITATIONS);
// The city has not been seen yet.
if (level % 2) await follow(SceneType.WMAP, { ...tasks, window: 'tasks, right after the login' }, /Gather/);
else await follow(SceneType.WMAP, { ...prosperity, window: 'prosperity, right after the login' });

const scenes = [SceneType.WMAP, SceneType.HOME];
const scenesWithLand = isOpen(FunctionManageIdx.RMAP) ? [...scenes, SceneType.RMAP] : scenes;
const last = ManageBasis.classes.WorldMapData.getMaxCityId();
for (let { chapter } = missionProgressOf(player); chapter <= last; chapter++)
  for (const scene of scenesWithLand) {
    await followCard(scene, chapter);
    await follow(scene, { window: 'chapter', open: () => openPanel(P.GUIDE_MISSION_DETAIL) });
  }
const sources = [tasks, prosperity, ...functionMissions(), ...activities(), ...calendar(), ...newFunctions()];
for (const scene of scenes) for (const source of sources) await follow(scene, source);
for (const item of items()) await follow(SceneType.HOME, item);
await follow(SceneType.WMAP, { window: 'after a defeat', open: lose });
process.once('disconnect', () => process.exit());
process.disconnect();

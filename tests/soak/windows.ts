import '../../src/engine/testing/node';
import type { PointData } from 'pixi.js';
import { changePlayer } from '../../server/core/reach';
import { passSecond } from '../../server/core/seconds';
import { startServer } from '../../server/main';
import { attributesOf, changeAttributes, LEVEL } from '../../server/player/attributes';
import { GameEventManager } from '../../src/core/GameEventManager';
import { GameEventType } from '../../src/core/GameEventType';
import { ManageBasis } from '../../src/core/ManageBasis';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { PanelManageLayer } from '../../src/core/PanelManageLayer';
import { SceneType } from '../../src/core/SceneType';
import { seeded } from '../../src/core/seeded';
import { stage } from '../../src/engine/Stage';
import type { ComponentBasis } from '../../src/ui/framework/ComponentBasis';
import { startClient } from './client';
import { Explorer, placeNow } from './Explorer';
import { TEMPORARY_WINDOWS, settle, topmost, windows } from './openWindows';
import { richPlayer } from './richPlayer';

// Opens windows from the main interface and the maps, taps everything in them once and closes them:
// npx tsx tests/soak/windows.ts [minutes] [level] [seed] [screen, as 844x390 or 1024x768]
// Prints windows that are hidden by others, close by themselves, do not close, or stay open after their opener. Needs the content: npm run content
const [minutes = 5, level = 60, seed = 1] = process.argv.slice(2, 5).map(Number);
const screen = process.argv[5];

/** Windows that open without a tap. */
const NOTICE_WINDOWS = new Set([P.PLAYER_UPLEVEL, P.FUNCTION_OPEN, P.MAP_PEOPLERTRIBUTE, P.REPUTATION_UNLOCK]);

const LOGIN_MS = 15_000;
const LONG_WAIT_MS = 3000;
const MOST_LEVELS = 3;

const random = seeded(seed);
const { log } = console;
log(`Opening windows and pressing everything in them for ${minutes} min. Faults are printed when they happen.`);
Object.assign(console, { log() {}, info() {}, debug() {}, warn() {}, error() {} });
process.on('unhandledRejection', () => {});

const server = await startServer({ lords: 40 });
server.world.isGuarded = true;
const player = richPlayer(server, 'opener', level);
const client = await startClient(server, 'opener', screen);

// Recording the open windows and their openers

const layerOf = ({ panelID }: ComponentBasis) => ManageBasis.PanelManage.getPanelData(panelID)?.parentID ?? 0;
const showsPrizes = ({ panelID }: ComponentBasis) => !!ManageBasis.PanelManage.getPanelData(panelID)?.showsPrizes;
/** Whether the window is not shown yet, because it waits until a notice closes or other windows have loaded. */
const isHeldBack = ({ panelID }: ComponentBasis) => {
  const { PanelConflictsArr, AddPackageShowOrder } = ManageBasis.PanelManage;
  return PanelConflictsArr.has(panelID) || AddPackageShowOrder.ids.includes(panelID);
};
const isOpen = (one: ComponentBasis) => windows().includes(one) || isHeldBack(one);
/** Whether nothing below this window takes taps. */
const coversScreen = (one: ComponentBasis) =>
  one.isFullScreen || one.children.some(({ width, height }) => width >= stage.width && height >= stage.height);

/**
 * Open windows in the order of opening, each with the window whose tap has opened it. Windows that were held back keep
 * their place.
 */
const openerOf = new Map<ComponentBasis, ComponentBasis | undefined>();
const heldBack = new Set<ComponentBasis>();
/** Rewards that the player has not seen yet. */
const unseenRewards = new Map<object, string>();
/** The window of the current tap, and the windows that the tap has opened. */
let pressedWindow: ComponentBasis | undefined;
const newWindows = new Set<ComponentBasis>();

GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, null, (panel) => {
  const { panelID, panelData, name } = panel;
  if (layerOf(panel) === PanelManageLayer.MAINUI || TEMPORARY_WINDOWS.has(panelID)) return;
  if (showsPrizes(panel) && panelData) unseenRewards.set(panelData, `${name} since ${taps.at(-1)}`);
  if (heldBack.has(panel) || (openerOf.has(panel) && panelData?.isPanelBack)) return;
  newWindows.add(panel);
  openerOf.delete(panel);
  openerOf.set(panel, NOTICE_WINDOWS.has(panelID) ? undefined : pressedWindow);
});

function moveToEnd<K, V>(map: Map<K, V>, key: K): void {
  const value = map.get(key)!;
  map.delete(key);
  map.set(key, value);
}

// Checking the windows after a tap

const taps: string[] = [];
const reported = new Set<string>();
function report(fault: string): void {
  if (!reported.has(fault)) log(`\n${fault}\n  after ${taps.slice(-8).join('\n        ')}`);
  reported.add(fault);
  // Closes everything, so that one fault does not cause others.
  ManageBasis.PanelManage.hideAllNoMainUI();
  openerOf.clear();
  unseenRewards.clear();
}

function markSeen(): void {
  for (const one of windows()) if (one.effectivelyVisible) unseenRewards.delete(one.panelData);
}

async function settleWindows(): Promise<void> {
  const seen = new Set<ComponentBasis>();
  await settle(client.wait, () => {
    for (const one of openerOf.keys()) if (isHeldBack(one)) heldBack.add(one);
    for (const one of windows()) seen.add(one);
    markSeen();
  });
  for (const one of seen) if (newWindows.has(one) && !isOpen(one)) report(`${one.name} closes by itself`);
}

function checkWindows(): void {
  const now = windows();
  const top = topmost();
  for (const [one, opener] of openerOf) {
    if (!isOpen(one)) openerOf.delete(one);
    else if (opener && !isOpen(opener)) {
      openerOf.set(one, undefined);
      const isAlone = opener === pressedWindow && opener.isFullScreen && !one.isFullScreen && now.length === 1;
      if ((isAlone || !coversScreen(one)) && !newWindows.has(one))
        report(`${one.name} stays behind when ${opener.name} has closed`);
    }
  }
  heldBack.clear();
  for (const one of openerOf.keys()) if (isHeldBack(one)) heldBack.add(one);
  if (!now.length) for (const prizes of unseenRewards.values()) report(`nobody has seen ${prizes}`);
  if (!top || NOTICE_WINDOWS.has(top.panelID) || layerOf(top) > PanelManageLayer.NOTICELAYER) return;
  // A window may open another one above itself before it appears.
  if (newWindows.has(top)) moveToEnd(openerOf, top);
  const newest = [...openerOf.keys()].findLast((one) => now.includes(one));
  if (newest && newest !== top)
    report(`${newest.name} ${newWindows.has(newest) ? 'opens' : 'lies hidden'} behind ${top.name}`);
  // COMMON_ITEM_ACCESSPOPUP shows what is missing for the tapped action. So the action must not open another window
  // too.
  const refusal = now.find(({ panelID }) => panelID === P.COMMON_ITEM_ACCESSPOPUP);
  if (refusal && refusal !== top && newWindows.has(refusal) && newWindows.has(top))
    report(`${top.name} opens though it is refused`);
}

// Tapping objects

async function press(point: PointData, name: string): Promise<void> {
  taps.push(`${placeNow()}: ${name.replace(/.*Layer\/\w+\//, '')}`);
  pressedWindow = topmost();
  newWindows.clear();
  markSeen();
  await client.tap(point, random);
  await settleWindows();
  if (random() < 0.1) {
    const open = windows().filter((one) => one !== pressedWindow);
    await client.wait(LONG_WAIT_MS);
    for (const one of open) if (!isOpen(one)) report(`${one.name} closes by itself after a while`);
  }
  stage.keyboardFocus?.blur();
  checkWindows();
  pressedWindow = undefined;
}

const explorer = new Explorer(random, press, ({ name }) => report(`nothing closes ${name}`));

async function enter(): Promise<void> {
  await client.enter();
  await client.wait(LOGIN_MS);
}

await enter();
for (const end = Date.now() + minutes * 60_000; Date.now() < end;) {
  passSecond(server);
  const top = topmost();
  if (random() < 0.02 && !(top && NOTICE_WINDOWS.has(top.panelID))) {
    taps.push('a new level');
    changePlayer(server, player, (context) => changeAttributes(context, { [LEVEL]: 1 }));
  }
  await explorer.pressNext();
  if (attributesOf(player)[LEVEL] > level + MOST_LEVELS && !topmost()) {
    taps.push('logs in anew');
    attributesOf(player)[LEVEL] = level;
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  }
  if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) await enter();
}
log(`\n${taps.length} presses in ${explorer.knownTargets.size} windows and scenes, ${reported.size} faults`);
process.exit(reported.size ? 1 : 0);

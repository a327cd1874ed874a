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
import { PASSING, settle, topmost, windows } from './openWindows';
import { richPlayer } from './richPlayer';

// Opens windows from the main interface and the maps inwards, presses each thing in them once and closes them again:
// npx tsx tests/soak/windows.ts [minutes] [level] [seed] [screen, as 844x390 or 1024x768]
// Tells what stays behind, lies hidden, opens behind others, closes by itself or not at all. Needs the content: npm run content
const [minutes = 5, level = 60, seed = 1] = process.argv.slice(2, 5).map(Number);
const screen = process.argv[5];

/** They come unasked. */
const NOTICES = new Set([P.PLAYER_UPLEVEL, P.FUNCTION_OPEN, P.MAP_PEOPLERTRIBUTE, P.REPUTATION_UNLOCK]);

const LOGIN_TAKES = 15_000;
const A_WHILE = 3000;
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

// What is open

const layerOf = ({ panelID }: ComponentBasis) => ManageBasis.PanelManage.getPanelData(panelID)?.parentID ?? 0;
const showsPrizes = ({ panelID }: ComponentBasis) => !!ManageBasis.PanelManage.getPanelData(panelID)?.showsPrizes;
/** By a notice, or by others that still have to load. */
const isHeldBack = ({ panelID }: ComponentBasis) => {
  const { PanelConflictsArr, AddPackageShowOrder } = ManageBasis.PanelManage;
  return PanelConflictsArr.has(panelID) || AddPackageShowOrder.ids.includes(panelID);
};
const isOpen = (one: ComponentBasis) => windows().includes(one) || isHeldBack(one);
/** Nothing below it takes taps. */
const covers = (one: ComponentBasis) =>
  one.isFullScreen || one.children.some(({ width, height }) => width >= stage.width && height >= stage.height);

/** In the order of opening, each with the window that was pressed for it. What is held back keeps its place. */
const opened = new Map<ComponentBasis, ComponentBasis | undefined>();
const heldBack = new Set<ComponentBasis>();
/** Prizes that nobody has seen yet. */
const unseen = new Map<object, string>();
/** The press that is under way is in this window, and has opened these. */
let pressed: ComponentBasis | undefined;
const fresh = new Set<ComponentBasis>();

GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, null, (panel) => {
  const { panelID, panelData, name } = panel;
  if (layerOf(panel) === PanelManageLayer.MAINUI || PASSING.has(panelID)) return;
  if (showsPrizes(panel) && panelData) unseen.set(panelData, `${name} since ${taps.at(-1)}`);
  if (heldBack.has(panel) || (opened.has(panel) && panelData?.isPanelBack)) return;
  fresh.add(panel);
  opened.delete(panel);
  opened.set(panel, NOTICES.has(panelID) ? undefined : pressed);
});

function moveToEnd<K, V>(map: Map<K, V>, key: K): void {
  const value = map.get(key)!;
  map.delete(key);
  map.set(key, value);
}

// What is wrong

const taps: string[] = [];
const told = new Set<string>();
function tell(fault: string): void {
  if (!told.has(fault)) log(`\n${fault}\n  after ${taps.slice(-8).join('\n        ')}`);
  told.add(fault);
  // One fault must not bring others.
  ManageBasis.PanelManage.hideAllNoMainUI();
  opened.clear();
  unseen.clear();
}

function look(): void {
  for (const one of windows()) if (one.effectivelyVisible) unseen.delete(one.panelData);
}

async function settleDown(): Promise<void> {
  const seen = new Set<ComponentBasis>();
  await settle(client.wait, () => {
    for (const one of opened.keys()) if (isHeldBack(one)) heldBack.add(one);
    for (const one of windows()) seen.add(one);
    look();
  });
  for (const one of seen) if (fresh.has(one) && !isOpen(one)) tell(`${one.name} closes by itself`);
}

function judge(): void {
  const now = windows();
  const top = topmost();
  for (const [one, opener] of opened) {
    if (!isOpen(one)) opened.delete(one);
    else if (opener && !isOpen(opener)) {
      opened.set(one, undefined);
      const isAlone = opener === pressed && opener.isFullScreen && !one.isFullScreen && now.length === 1;
      if ((isAlone || !covers(one)) && !fresh.has(one)) tell(`${one.name} stays behind when ${opener.name} has closed`);
    }
  }
  heldBack.clear();
  for (const one of opened.keys()) if (isHeldBack(one)) heldBack.add(one);
  if (!now.length) for (const prizes of unseen.values()) tell(`nobody has seen ${prizes}`);
  if (!top || NOTICES.has(top.panelID) || layerOf(top) > PanelManageLayer.NOTICELAYER) return;
  // A window may open another one over itself before it is there.
  if (fresh.has(top)) moveToEnd(opened, top);
  const newest = [...opened.keys()].findLast((one) => now.includes(one));
  if (newest && newest !== top)
    tell(`${newest.name} ${fresh.has(newest) ? 'opens' : 'lies hidden'} behind ${top.name}`);
  // It says what is still missing for what was pressed.
  const refusal = now.find(({ panelID }) => panelID === P.COMMON_ITEM_ACCESSPOPUP);
  if (refusal && refusal !== top && fresh.has(refusal) && fresh.has(top))
    tell(`${top.name} opens though it is refused`);
}

// What he does

async function press(point: PointData, name: string): Promise<void> {
  taps.push(`${placeNow()}: ${name.replace(/.*Layer\/\w+\//, '')}`);
  pressed = topmost();
  fresh.clear();
  look();
  await client.tap(point, random);
  await settleDown();
  if (random() < 0.1) {
    const open = windows().filter((one) => one !== pressed);
    await client.wait(A_WHILE);
    for (const one of open) if (!isOpen(one)) tell(`${one.name} closes by itself after a while`);
  }
  stage.keyboardFocus?.blur();
  judge();
  pressed = undefined;
}

const explorer = new Explorer(random, press, ({ name }) => tell(`nothing closes ${name}`));

async function enter(): Promise<void> {
  await client.enter();
  await client.wait(LOGIN_TAKES);
}

await enter();
for (const end = Date.now() + minutes * 60_000; Date.now() < end;) {
  passSecond(server);
  const top = topmost();
  if (random() < 0.02 && !(top && NOTICES.has(top.panelID))) {
    taps.push('a new level');
    changePlayer(server, player, (context) => changeAttributes(context, { [LEVEL]: 1 }));
  }
  await explorer.goOn();
  if (attributesOf(player)[LEVEL] > level + MOST_LEVELS && !topmost()) {
    taps.push('logs in anew');
    attributesOf(player)[LEVEL] = level;
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  }
  if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) await enter();
}
log(`\n${taps.length} presses in ${explorer.known.size} windows and scenes, ${told.size} faults`);
process.exit(told.size ? 1 : 0);

import '../../src/engine/testing/node';
import { CharData } from '../../src/player/CharData';
import { GameEventManager } from '../../src/core/GameEventManager';
import { GameEventType } from '../../src/core/GameEventType';
import { ManageBasis } from '../../src/core/ManageBasis';
import { openPanel } from '../../src/core/openPanel';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { seeded } from '../../src/core/seeded';
import { platform } from '../../src/engine/Platform';
import { stage } from '../../src/engine/Stage';
import { UiInput } from '../../src/engine/ui/UiInput';
import { UiList } from '../../src/engine/ui/UiList';
import type { UiObject } from '../../src/engine/ui/UiObject';
import { root } from '../../src/engine/ui/UiRoot';
import { WindowReopener, UPDATE_MS, type Step, words } from './WindowReopener';
import { startClient } from './client';
import { CLOSE_BUTTONS, placeNow } from './Explorer';
import { settle, topmost, windows } from './openWindows';
import { type Target, targetsIn } from './targetsIn';
import { changes, NOTHING, type Words, wordsIn } from './wordsIn';

// Runs the page of one player in a separate process. severalPlayers.ts sends commands that say what the player does.
const [account, ...numbers] = process.argv.slice(2);
const [port, start, realStart, speed, seed] = numbers.map(Number);
let gameStart = start;
const LOGIN_MS = 15_000;
/** Longest time between reading and tapping. */
const LONGEST_THOUGHT_MS = 1500;
const LONGEST_BATTLE_MS = 120_000;
const LONGEST_RECONNECT_MS = 60_000;
/** The red dots and the word "New" on new items, which disappear when the player has seen the items. */
const NEW_MARKS = /!dot|"New"/;
/**
 * If a change matches this pattern, the window has opened at another page, without the text that the player had typed,
 * or without data from its opener. Then its changes are not reported.
 */
const OTHER_PAGE =
  /[/](gold|well|row|tab_on)there|row_on|focus|btn_(more|view)|"Of |"Chosen|COMMON_(TEAM_VIEW|PLAYER_INF)|LEGION_JO(B_CH|IN_T)/;
/** Parts of windows that other players change every few seconds, and lists that only load when their window opens. */
const CHANGES_BY_ITSELF =
  /Auctionmain|CHAT_WND|list_chat|PALACE_VISIT|JOURNAL|CANONIZATION|INTERIOR_FLAG|text_time|text_(power|contribute)|_rank|LEGION_LIST_WND/;
/** Windows in which players do not affect each other. The players of this test avoid them. */
const PRIVATE_WINDOWS =
  /VIEWINFO|TIPS$|BOXREVIEW|_S_INFO$|DESCRIPTION|^(HERO_(?!TEAM_WND)|WAREHOUSE|PLAYER_|WELFARE|RECOMMEND|SMITHY|BAG|PUB_|BUILD|HOME_|RECHARGE|COMMON_ONLOADING)/;

const asText = (parts: unknown[]) => parts.map((one) => (one instanceof Error ? one.stack : one)).join(' ');
const sendMessage = (...parts: unknown[]) => void (process.connected && process.send!({ heard: asText(parts) }));
Object.assign(console, { log() {}, info() {}, debug() {}, warn: sendMessage, error: sendMessage });
process.on('unhandledRejection', (error) => sendMessage(error));
process.on('disconnect', () => process.exit());
// If the parent process ended before the listener was added, there is no `disconnect` event.
if (!process.connected) process.exit();

/** Game time in milliseconds. All players and the server have the same. */
const gameTime = () => gameStart * 1000 + (Date.now() - realStart) * speed;
async function frameEnds(): Promise<void> {
  do await new Promise((resolve) => setTimeout(resolve, Math.max(0, (platform.now() - gameTime()) / speed)));
  while (platform.now() > gameTime());
}

const random = seeded(seed);
const client = await startClient({ port, now: gameTime() / 1000, clockOffset: 0 }, account, undefined, frameEnds);
const closeAll = () => ManageBasis.PanelManage.hideAllNoMainUI();

async function enter(): Promise<void> {
  await client.enter();
  await client.wait(LOGIN_MS);
  closeAll();
  await settle(client.wait);
}

await enter();
const reopener = new WindowReopener(client, random);

/** Windows and messages that have appeared since the last tap. */
let appeared: string[] = [];
GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, null, ({ panelData, name }) => {
  const { des, content } = (panelData ?? {}) as { des?: string; content?: string };
  appeared.push((des ?? content) ? `"${des ?? content}"` : name);
});

const textsOf = (object: UiObject) => [...wordsIn(object).values()].filter((text) => text.startsWith('"'));

/**
 * The text that the player sees under his finger: of the whole list row, of the whole message box, or of the tapped
 * object alone.
 */
function textAt({ at }: Step): string {
  const hit = stage.input.hitPath(at.x, at.y);
  const under = targetsIn(root).findLast(({ object }) => hit.includes(object.node))?.object ?? root;
  if (topmost()?.panelID === P.COMMON_MESSAGEBOX) return textsOf(topmost()!).join(' ');
  let row: UiObject | null = under;
  while (row && !(row.parent instanceof UiList)) row = row.parent;
  return textsOf(row ?? under).join(' ');
}

export interface Press {
  /** Path of the tapped object, and its window. */
  name: string;
  place: string;
  /** Texts that the player has read a moment before the tap. */
  read: string[];
  /** The text under the finger when the player read it, and when he tapped. */
  under: [string, string];
  came: string[];
}
const isMessage = (what: string) => what.startsWith('"');
let lastPress: Press;
let rememberStep = () => {};

async function press(at: Step['at'], name: string): Promise<void> {
  const step = { at, name };
  const top = topmost();
  const place = placeNow();
  const read = textsOf(topmost() ?? root);
  const before = textAt(step);
  await client.wait(LONGEST_THOUGHT_MS * random());
  // The text counts as changed only if the same window is still open, since the player notices a new window. The
  // results of a battle appear one by one, so changes during a battle do not count.
  const under: Press['under'] = [before, top === topmost() && !place.startsWith('BATTLE') ? textAt(step) : before];
  appeared = [];
  await client.tap(at, random);
  await settle(client.wait);
  const { keyboardFocus } = stage;
  if (keyboardFocus instanceof UiInput && !keyboardFocus.text) keyboardFocus.write(`Of ${account}`);
  keyboardFocus?.blur();
  if (PRIVATE_WINDOWS.test(placeNow())) privatePaths.add(name);
  lastPress = { name, place, read, under, came: appeared };
  reopener.forgetClosed();
  rememberStep = () =>
    void (top && top === topmost() && appeared.every(isMessage) && 'path' in at && reopener.addStep(top, step));
  if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) await enter();
}

const kindOf = (path: string) => path.replace(/\d+/g, '#');

/** Paths of buttons that lead to `PRIVATE_WINDOWS`. The player does not tap them again. */
const privatePaths = new Set<string>();
/** Number of taps by path since the player opened the current window or scene. */
let tapCounts = new Map<string, number>();

/**
 * Weight of a target in the player's random choice. Targets that have led to a change before weigh most, then buttons.
 * Each tap on a target lowers its weight.
 */
function weightOf({ path }: Target, useful: readonly string[]): number {
  if (privatePaths.has(path)) return 0;
  const base = useful.some((name) => path.endsWith(name)) ? 6 : /\/butt?n_\w+$|\/btn_\w+$/.test(path) ? 2 : 1;
  return (CLOSE_BUTTONS.test(path) ? 0.2 : base) / (1 + (tapCounts.get(path) ?? 0)) ** 2;
}

function chooseTarget(useful: readonly string[]): Target | undefined {
  const top = topmost();
  const targets = targetsIn(root).filter(({ path }) => !top || path.includes(`/${top.name}`));
  // All rows of a list together count as one button, since a list may have many rows.
  const alike = (path: string) => targets.filter((one) => kindOf(one.path) === kindOf(path)).length;
  const weights = targets.map((target) => weightOf(target, useful) / alike(target.path));
  let rest = random() * weights.reduce((sum, one) => sum + one, 0);
  return targets.find((_target, i) => (rest -= weights[i]) < 0);
}

let openPlace = () => Promise.resolve();

/** Waits until the battle is over. */
async function watchBattle(): Promise<void> {
  const isOn = () => ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE && !topmost();
  for (let waited = 0; isOn() && waited < LONGEST_BATTLE_MS; waited += 1000) await client.wait(1000);
}

const isDisconnected = () =>
  !ManageBasis.GameSocket.isAlive() || ManageBasis.PanelManage.IsPanelShow(P.COMMON_SOCKET_RECONNECT);

/** Waits until the client has reconnected. */
async function waitForReconnect(): Promise<void> {
  for (let waited = 0; isDisconnected() && waited < LONGEST_RECONNECT_MS; waited += 1000) await client.wait(1000);
}

/** The name of a window, and the texts in it that have changed, by path. */
type Shown = [window: string, changes: [path: string, change: string][]];

function importantChanges(all: Map<string, string>): Shown[1] {
  const changed = [...all].filter(
    ([path, change]) => !CHANGES_BY_ITSELF.test(path) && !(NEW_MARKS.test(path + change) && change.endsWith(NOTHING)),
  );
  return changed.some(([path, change]) => OTHER_PAGE.test(path + change)) ? [] : changed;
}

export type Place = [scene: SceneType, panel?: P, fields?: object];

const actions = {
  async open(...[scene, panel, fields]: Place): Promise<void> {
    tapCounts = new Map();
    openPlace = async () => {
      await waitForReconnect();
      closeAll();
      if (ManageBasis.SceneManage.CurrSceneID !== scene) ManageBasis.SceneManage.changeScene(scene);
      await settle(client.wait);
      if (panel) openPanel(panel, fields);
      await settle(client.wait);
    };
    await openPlace();
  },
  async press(useful: string[]): Promise<Press> {
    await watchBattle();
    if (!topmost() || PRIVATE_WINDOWS.test(placeNow())) await openPlace();
    const target = chooseTarget(useful);
    if (!target) await openPlace();
    const { path, ...at } = target ?? { path: 'the ground', x: random() * stage.width, y: random() * stage.height };
    tapCounts.set(path, (tapCounts.get(path) ?? 0) + 1);
    await press(target ?? at, path);
    return lastPress;
  },
  async jump(seconds: number): Promise<void> {
    gameStart += seconds;
    Object.assign(platform, { time: gameTime() });
    await client.wait(1000);
    await waitForReconnect();
  },
  /**
   * Remembers the last tap if it has only changed the contents of the window, such as a tap on a tab. `stale` repeats
   * it.
   */
  keep: () => rememberStep(),
  /** Opens the topmost window again, and returns the texts that have changed. */
  async stale(): Promise<Shown> {
    await client.wait(UPDATE_MS);
    const place = placeNow();
    // CITY_WAR_DLG needs data that its opener has requested. So it cannot be opened again for a comparison.
    return [place, place === 'CITY_WAR_DLG' ? [] : importantChanges(await reopener.staleWords())];
  },
  /** Returns the texts in the windows `places` that have changed after another login. */
  async outdated(places: Place[]): Promise<Shown[]> {
    const look = async (): Promise<Words[]> => {
      const all = [];
      for (const place of places) {
        await actions.open(...place);
        all.push(place[1] && topmost()?.panelID === place[1] ? words() : new Map());
      }
      return all;
    };
    const before = await look();
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
    await enter();
    const after = await look();
    const again = await look();
    return places.map(([, panel], i) => {
      if (![before, after, again].every((all) => all[i].size)) return [P[panel ?? 0], []];
      const restless = changes(after[i], again[i]);
      // Some red dots appear after every login, so they are not reported.
      const all = [...changes(before[i], after[i])].filter(([path]) => !restless.has(path) && !path.endsWith('!dot'));
      return [P[panel ?? 0], importantChanges(new Map(all))];
    });
  },
  /** Reports a request that still waits for its reply, and windows that are still locked. */
  standing(): string[] {
    if (isDisconnected()) return ['away'];
    const locked = windows().filter(({ touchable }) => !touchable);
    return [
      ...locked.map(({ name }) => `${name} is locked`),
      ...(ManageBasis.PanelManage.IsPanelShow(P.COMMON_WAIT) ? ['a wait'] : []),
    ];
  },
  owns: (ids: string[]): number[] => ids.map((id) => CharData.getResValue(id)),
};
export type Actions = typeof actions;

type Order = [act: keyof Actions, ...args: never[]];
const orders: Order[] = [];
process.on('message', (order: Order) => void orders.push(order));
process.send!({ done: null });
for (;;) {
  const order = orders.shift();
  if (order)
    process.send!({ done: await (actions[order[0]] as (...args: never[]) => unknown)(...(order.slice(1) as never[])) });
  else await client.wait(100);
}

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
import { Anew, QUIET, type Step, words } from './Anew';
import { startClient } from './client';
import { CLOSES, placeNow } from './Explorer';
import { settle, topmost, windows } from './openWindows';
import { type Target, targetsIn } from './targetsIn';
import { changes, NOTHING, type Words, wordsIn } from './wordsIn';

// The page of one of several lords, in a process of its own: severalLords.ts says what he does.
const [account, ...numbers] = process.argv.slice(2);
const [port, start, began, pace, seed] = numbers.map(Number);
let begin = start;
const LOGIN_TAKES = 15_000;
/** Between reading and pressing. */
const THOUGHT = 1500;
const LONGEST_BATTLE = 120_000;
const LONGEST_RETURN = 60_000;
/** These go when they have been seen. */
const SEEN = /!dot|"New"/;
/** Then a window opens at another page, without what was only begun, or without what its opener adds. */
const OTHERWISE =
  /[/](gold|well|row|tab_on)there|row_on|focus|btn_(more|view)|"Of |"Chosen|COMMON_(TEAM_VIEW|PLAYER_INF)|LEGION_JO(B_CH|IN_T)/;
/** Others bid, talk and grow every few seconds; rankings, logs and the list of legions stay as they were opened. */
const RESTLESS =
  /Auctionmain|CHAT_WND|list_chat|PALACE_VISIT|JOURNAL|CANONIZATION|INTERIOR_FLAG|text_time|text_(power|contribute)|_rank|LEGION_LIST_WND/;
/** Windows that concern nobody else. */
const ALONE =
  /VIEWINFO|TIPS$|BOXREVIEW|_S_INFO$|DESCRIPTION|^(HERO_(?!TEAM_WND)|WAREHOUSE|PLAYER_|WELFARE|RECOMMEND|SMITHY|BAG|PUB_|BUILD|HOME_|RECHARGE|COMMON_ONLOADING)/;

const inWords = (parts: unknown[]) => parts.map((one) => (one instanceof Error ? one.stack : one)).join(' ');
const hear = (...parts: unknown[]) => void (process.connected && process.send!({ heard: inWords(parts) }));
Object.assign(console, { log() {}, info() {}, debug() {}, warn: hear, error: hear });
process.on('unhandledRejection', (error) => hear(error));
process.on('disconnect', () => process.exit());
// Gone before anybody could listen.
if (!process.connected) process.exit();

/** Time passes for all lords and their server alike. */
const timeOfAll = () => begin * 1000 + (Date.now() - began) * pace;
async function frameEnds(): Promise<void> {
  do await new Promise((resolve) => setTimeout(resolve, Math.max(0, (platform.now() - timeOfAll()) / pace)));
  while (platform.now() > timeOfAll());
}

const random = seeded(seed);
const client = await startClient({ port, now: timeOfAll() / 1000, clockOffset: 0 }, account, undefined, frameEnds);
const closeAll = () => ManageBasis.PanelManage.hideAllNoMainUI();

async function enter(): Promise<void> {
  await client.enter();
  await client.wait(LOGIN_TAKES);
  closeAll();
  await settle(client.wait);
}

await enter();
const anew = new Anew(client, random);

/** Windows and words that have come since the last press. */
let came: string[] = [];
GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, null, ({ panelData, name }) => {
  const { des, content } = (panelData ?? {}) as { des?: string; content?: string };
  came.push((des ?? content) ? `"${des ?? content}"` : name);
});

const textsOf = (object: UiObject) => [...wordsIn(object).values()].filter((text) => text.startsWith('"'));

/** What is written where the finger is: on its row, in the question, or on the button alone. */
function readAt({ at }: Step): string {
  const hit = stage.input.hitPath(at.x, at.y);
  const under = targetsIn(root).findLast(({ object }) => hit.includes(object.node))?.object ?? root;
  if (topmost()?.panelID === P.COMMON_MESSAGEBOX) return textsOf(topmost()!).join(' ');
  let row: UiObject | null = under;
  while (row && !(row.parent instanceof UiList)) row = row.parent;
  return textsOf(row ?? under).join(' ');
}

export interface Press {
  /** What was pressed, and where. */
  name: string;
  place: string;
  /** What he had read, a moment before he pressed. */
  read: string[];
  /** What was written under his finger then, and as he pressed. */
  under: [string, string];
  came: string[];
}
const isSaid = (what: string) => what.startsWith('"');
let last: Press;
let keep = () => {};

async function press(at: Step['at'], name: string): Promise<void> {
  const step = { at, name };
  const top = topmost();
  const place = placeNow();
  const read = textsOf(topmost() ?? root);
  const before = readAt(step);
  await client.wait(THOUGHT * random());
  // Whatever opens meanwhile is seen; prizes come one by one.
  const under: Press['under'] = [before, top === topmost() && !place.startsWith('BATTLE') ? readAt(step) : before];
  came = [];
  await client.tap(at, random);
  await settle(client.wait);
  const { keyboardFocus } = stage;
  if (keyboardFocus instanceof UiInput && !keyboardFocus.text) keyboardFocus.write(`Of ${account}`);
  keyboardFocus?.blur();
  if (ALONE.test(placeNow())) dull.add(name);
  last = { name, place, read, under, came };
  anew.forgetClosed();
  keep = () => void (top && top === topmost() && came.every(isSaid) && 'path' in at && anew.chose(top, step));
  if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) await enter();
}

const kindOf = (path: string) => path.replace(/\d+/g, '#');

/** What leads there. */
const dull = new Set<string>();
/** How often he has pressed it since he came here. */
let times = new Map<string, number>();

/** Others have shown what is useful. The new comes before the old, and buttons before rows. */
function worth({ path }: Target, useful: readonly string[]): number {
  if (dull.has(path)) return 0;
  const kind = useful.some((name) => path.endsWith(name)) ? 6 : /\/butt?n_\w+$|\/btn_\w+$/.test(path) ? 2 : 1;
  return (CLOSES.test(path) ? 0.2 : kind) / (1 + (times.get(path) ?? 0)) ** 2;
}

function choose(useful: readonly string[]): Target | undefined {
  const top = topmost();
  const all = targetsIn(root).filter(({ path }) => !top || path.includes(`/${top.name}`));
  // Many rows are no more than one button.
  const alike = (path: string) => all.filter((one) => kindOf(one.path) === kindOf(path)).length;
  const worths = all.map((target) => worth(target, useful) / alike(target.path));
  let left = random() * worths.reduce((sum, one) => sum + one, 0);
  return all.find((_target, i) => (left -= worths[i]) < 0);
}

let goThere = () => Promise.resolve();

/** Until somebody has won. */
async function watchBattle(): Promise<void> {
  const isOn = () => ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE && !topmost();
  for (let waited = 0; isOn() && waited < LONGEST_BATTLE; waited += 1000) await client.wait(1000);
}

const isAway = () =>
  !ManageBasis.GameSocket.isAlive() || ManageBasis.PanelManage.IsPanelShow(P.COMMON_SOCKET_RECONNECT);

/** Nobody opens anything while his line is mended. */
async function comeBack(): Promise<void> {
  for (let waited = 0; isAway() && waited < LONGEST_RETURN; waited += 1000) await client.wait(1000);
}

/** What a window shows otherwise than it should, by where it stands. */
type Shown = [window: string, changes: [path: string, change: string][]];

function worthTelling(all: Map<string, string>): Shown[1] {
  const changed = [...all].filter(
    ([path, change]) => !RESTLESS.test(path) && !(SEEN.test(path + change) && change.endsWith(NOTHING)),
  );
  return changed.some(([path, change]) => OTHERWISE.test(path + change)) ? [] : changed;
}

export type Place = [scene: SceneType, panel?: P, fields?: object];

const acts = {
  async open(...[scene, panel, fields]: Place): Promise<void> {
    times = new Map();
    goThere = async () => {
      await comeBack();
      closeAll();
      if (ManageBasis.SceneManage.CurrSceneID !== scene) ManageBasis.SceneManage.changeScene(scene);
      await settle(client.wait);
      if (panel) openPanel(panel, fields);
      await settle(client.wait);
    };
    await goThere();
  },
  async press(useful: string[]): Promise<Press> {
    await watchBattle();
    if (!topmost() || ALONE.test(placeNow())) await goThere();
    const target = choose(useful);
    if (!target) await goThere();
    const { path, ...at } = target ?? { path: 'the land', x: random() * stage.width, y: random() * stage.height };
    times.set(path, (times.get(path) ?? 0) + 1);
    await press(target ?? at, path);
    return last;
  },
  async jump(seconds: number): Promise<void> {
    begin += seconds;
    Object.assign(platform, { time: timeOfAll() });
    await client.wait(1000);
    await comeBack();
  },
  /** The last press has changed nothing but what the window shows. */
  keep: () => keep(),
  /** Where the open window shows something otherwise than when it is opened anew. */
  async stale(): Promise<Shown> {
    await client.wait(QUIET);
    const place = placeNow();
    // It is opened with what has been asked before.
    return [place, place === 'CITY_WAR_DLG' ? [] : worthTelling(await anew.staleWords())];
  },
  /** Where windows show something otherwise than after another login. */
  async outdated(places: Place[]): Promise<Shown[]> {
    const look = async (): Promise<Words[]> => {
      const all = [];
      for (const place of places) {
        await acts.open(...place);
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
      // Some dots stand there after each login.
      const all = [...changes(before[i], after[i])].filter(([path]) => !restless.has(path) && !path.endsWith('!dot'));
      return [P[panel ?? 0], worthTelling(new Map(all))];
    });
  },
  /** Waits and locks. */
  standing(): string[] {
    if (isAway()) return ['away'];
    const locked = windows().filter(({ touchable }) => !touchable);
    return [
      ...locked.map(({ name }) => `${name} is locked`),
      ...(ManageBasis.PanelManage.IsPanelShow(P.COMMON_WAIT) ? ['a wait'] : []),
    ];
  },
  owns: (ids: string[]): number[] => ids.map((id) => CharData.getResValue(id)),
};
export type Acts = typeof acts;

type Order = [act: keyof Acts, ...args: never[]];
const orders: Order[] = [];
process.on('message', (order: Order) => void orders.push(order));
process.send!({ done: null });
for (;;) {
  const order = orders.shift();
  if (order)
    process.send!({ done: await (acts[order[0]] as (...args: never[]) => unknown)(...(order.slice(1) as never[])) });
  else await client.wait(100);
}

import '../../src/engine/testing/node';
import type { PointData } from 'pixi.js';
import { changePlayer } from '../../server/core/reach';
import { refuse } from '../../server/core/Refusal';
import { passSecond } from '../../server/core/seconds';
import { foundLegion } from '../../server/legion/legions';
import { startServer } from '../../server/main';
import { attributesOf, LEVEL, POWER } from '../../server/player/attributes';
import { bagOf } from '../../server/player/rewards';
import { GameEventManager } from '../../src/core/GameEventManager';
import { GameEventType } from '../../src/core/GameEventType';
import { ManageBasis } from '../../src/core/ManageBasis';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { seeded } from '../../src/core/seeded';
import { stage } from '../../src/engine/Stage';
import { UiInput } from '../../src/engine/ui/UiInput';
import type { RequestName } from '../../src/proto/Proto';
import type { ComponentBasis } from '../../src/ui/framework/ComponentBasis';
import { Anew, find, QUIET, words } from './Anew';
import { startClient } from './client';
import { Explorer, placeNow } from './Explorer';
import { loseLine, onChange } from './lines';
import { PASSING, settle, topmost, windows } from './openWindows';
import { richPlayer } from './richPlayer';
import type { Target } from './targetsIn';
import { changes, NOTHING, says, type Words } from './wordsIn';

// Presses each thing in each window: npx tsx tests/soak/lostAnswers.ts [minutes] [level] [seed]
// What would change something on the server is lost with the line before it arrives. The same press then loses the answer.
// When the client has come back by itself, it tells
//   stale     what the window shows otherwise than when it is opened anew
//   undone    what stands there otherwise than before, though the request never arrived
//   dead      what then does not ask again when it is pressed again
//   unsaid    what a second press has taken, though the window did not say so
//   otherwise which windows and words come that do not come when nothing is lost, or the other way round
//   stays     a wait or a lock that does not end
//   error     what client or server report
// With an even seed he is in no legion, else he leads one. Needs the content: npm run content
const [minutes = 2, level = 60, seed = 1] = process.argv.slice(2).map(Number);
const LOGIN_TAKES = 15_000;
const LONGEST_RETURN = 30_000;
const MOST_LEVELS = 3;
const LATEST = 6;
/** With more, a window has opened at another page. */
const FEW = 12;
/** Then a window has opened with another row or hero. */
const CHOSEN = /row_on$|focus$|com_heroname/;
const WRITTEN = 'Twelve';

const random = seeded(seed);
const { log } = console;
log(`Pressing things while the connection is lost for ${minutes} min. Faults are printed when they happen.`);
const taps: string[] = [];
const told = new Set<string>();
const kindOf = (text: string) => text.replace(/~?\d+/g, '#');
const short = (path: string) => path.replace(/.*Layer\/\w+\//, '');

function tell(sort: string, what: string, kind = what): void {
  if (told.has(sort + kindOf(kind))) return;
  told.add(sort + kindOf(kind));
  log(`${sort}: ${what}\n    after ${taps.slice(-LATEST).join(' > ')}`);
}

/** The line is meant to be cut, and many taps ask for what the server must refuse. */
const EXPECTED = /GameSocket\.|错误码/;
const inWords = (parts: unknown[]) => parts.map((one) => (one instanceof Error ? one.stack : one)).join(' ');
function hear(...parts: unknown[]): void {
  const words = inWords(parts);
  if (!EXPECTED.test(words)) tell('error', words, words.slice(0, 200));
}
Object.assign(console, { log() {}, info() {}, debug() {}, warn: hear, error: hear });
process.on('unhandledRejection', (error) => hear(error));

const server = await startServer({ lords: 40 });
server.world.isGuarded = true;
const player = richPlayer(server, 'loser', level);
if (seed % 2)
  changePlayer(server, player, () => foundLegion(server, player, { name: 'Wolves', tag: 'WLV', flag: '' } as never));
const client = await startClient(server, 'loser');

async function enter(): Promise<void> {
  await client.enter();
  await client.wait(LOGIN_TAKES);
}

await enter();
const anew = new Anew(client, random);

// What is lost

interface Press {
  at: PointData | Target;
  name: string;
  /** The window that was pressed, with what stood there. */
  top: ComponentBasis | undefined;
  place: string;
  /** The place where it has led. */
  led: string;
  before: Words;
  /** What the server has changed for it, and what it has taken. */
  done: Set<RequestName>;
  taken: Map<string, number>;
  lost: RequestName | null;
  /** Windows and words that came. */
  came: Set<string>;
}

interface Loss {
  way: 'request' | 'answer';
  /** Left out: whatever has not been lost yet. */
  of?: RequestName;
}

/** The press that is under way, and what gets lost in it. */
let now: Press | null = null;
let loss: Loss | null = null;
const known = new Set<string>();
const whereOf = ({ place, name }: Press, request: RequestName) => `${place} ${short(name)}, ${request}`;

onChange((asks, name) => {
  if (!now || asks !== player) return;
  const key = kindOf(whereOf(now, name));
  const isLost = loss && !now.lost && (loss.of ? loss.of === name : !known.has(key));
  known.add(key);
  if (isLost) {
    now.lost = name;
    loseLine(server, player, random);
    // Refused, it has changed nothing, as if it had never arrived.
    if (loss?.way === 'request') refuse();
  }
  now.done.add(name);
});

GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, null, ({ panelID, panelData, name }) => {
  const { des, content } = (panelData ?? {}) as { des?: string; content?: string };
  if (panelID === P.COMMON_PROMPT_TEXT || panelID === P.COMMON_MESSAGEBOX) now?.came.add(`"${des ?? content}"`);
  else if (!PASSING.has(panelID)) now?.came.add(name);
});

const owned = (): Record<string, number> => ({ ...attributesOf(player), ...bagOf(player), [POWER]: 0 });

const boxText = ({ top, before }: Press) =>
  top?.panelID === P.COMMON_MESSAGEBOX ? ` ${[...before.values()].sort((a, b) => b.length - a.length)[0]}` : '';

async function press(at: PointData | Target, name: string, lossy: Loss | null = null): Promise<Press> {
  const had = owned();
  const own: Press = {
    ...{ at, name, top: topmost(), place: placeNow(), led: '', before: words() },
    ...{ done: new Set(), taken: new Map(), lost: null, came: new Set() },
  };
  taps.push(`${own.place}${boxText(own)}: ${short(name)}`);
  now = own;
  loss = lossy;
  await client.tap(at, random);
  await settle(client.wait);
  loss = null;
  if (own.lost) {
    taps.push(own.done.has(own.lost) ? `(answer to ${own.lost} lost)` : `(${own.lost} lost)`);
    await comeBack();
  } else if (lossy?.way !== 'request') await client.wait(QUIET);
  const { keyboardFocus } = stage;
  if (keyboardFocus instanceof UiInput && !keyboardFocus.text) keyboardFocus.write(WRITTEN);
  keyboardFocus?.blur();
  const has = owned();
  for (const id of Object.keys(had)) if (had[id] > (has[id] ?? 0)) own.taken.set(id, had[id] - (has[id] ?? 0));
  own.led = placeNow();
  now = null;
  return own;
}

async function comeBack(): Promise<void> {
  const { GameSocket, PanelManage } = ManageBasis;
  const isAway = () => !GameSocket.isAlive() || PanelManage.IsPanelShow(P.COMMON_SOCKET_RECONNECT);
  for (let waited = 0; isAway() && waited < LONGEST_RETURN; waited += 100) {
    await client.wait(100);
    await new Promise((resolve) => setTimeout(resolve, 1));
  }
  if (isAway()) tell('stays', `away since ${taps.at(-1)}`);
  await settle(client.wait);
  await client.wait(QUIET);
}

// What is wrong

const rows = (all: Map<string, string>) =>
  [...all]
    .slice(0, 5)
    .map(([path, change]) => `\n    ${short(path)}: ${change}`)
    .join('') + (all.size > 5 ? `\n    and ${all.size - 5} more` : '');

function judgeStanding(request: RequestName): void {
  const { GameSocket, PanelManage } = ManageBasis;
  if (!GameSocket.isAlive()) return;
  if (PanelManage.IsPanelShow(P.COMMON_WAIT)) tell('stays', `a wait after ${request}`);
  for (const { name, touchable } of windows()) if (!touchable) tell('stays', `${name} is locked after ${request}`);
}

/** What he has pressed until now. */
const pressed: Press[] = [];

/**
 * The last press once more, by the way that led there when its window has closed, until that asks for the same. Null when it cannot be
 * pressed, nothing when the way is gone.
 */
async function pressAgain(request: RequestName, isLost = false): Promise<Press | null | undefined> {
  const last = pressed.at(-1)!;
  const loses: Loss | null = isLost ? { way: 'answer', of: request } : null;
  // It may have led on.
  if (last.top && windows().includes(last.top)) {
    const above = windows().slice(windows().indexOf(last.top) + 1);
    for (const { panelID } of above) ManageBasis.PanelManage.hidePanel(panelID);
    if (above.length) await settle(client.wait);
  }
  const opener = pressed.findLastIndex(({ place, led }) => place !== last.place && led === last.place);
  const inside = pressed.slice(opener + 1, -1).filter(({ place, led }) => place === last.place && led === place);
  if (placeNow() !== last.place) {
    const way = pressed[opener]?.place === placeNow() && find(pressed[opener]);
    if (!way) return undefined;
    const again = await press(way, pressed[opener].name, loses);
    // Whoever wants no more questions is not asked again.
    if (again.done.has(request)) return again;
  } else if (find(last)) inside.length = 0;
  for (const step of inside) {
    const target = find(step);
    if (target) await press(target, step.name);
    if (placeNow() !== last.place) return undefined;
  }
  const target = placeNow() === last.place && find(last);
  return target ? press(target, last.name, loses) : null;
}

const NAMES = /\d+|( ?[A-Z][a-z]+)+/g;
const kindsIn = ({ came }: Press) => new Map([...came].map((what) => [what.replace(NAMES, ''), what]));

function judgeCourse(lossy: Press, usual: readonly Press[], where: string): void {
  const own = kindsIn(lossy);
  const [one, other = one] = usual.map(kindsIn);
  const more = [...own].filter(([kind]) => !one.has(kind) && !other.has(kind)).map(([, what]) => what);
  const less = [...one].filter(([kind]) => other.has(kind) && !own.has(kind)).map(([, what]) => what);
  const course = [more.length && `also ${more.join(', ')}`, less.length && `not ${less.join(', ')}`].filter(Boolean);
  if (course.length) tell('otherwise', `${where}: ${course.join('; ')}`, where);
}

/** The answer has been lost. */
async function judgeWords(request: RequestName, where: string): Promise<void> {
  let stale = await anew.staleWords();
  if (!stale.size) return;
  const place = placeNow();
  // Now that the window is as it opens, only the press tells them apart. Some of it may be so whenever that is pressed.
  if ((await pressAgain(request, true))?.lost && placeNow() === place) {
    stale = await anew.staleWords();
    if (stale.size && (await pressAgain(request))?.done.has(request))
      for (const path of (await anew.staleWords()).keys()) stale.delete(path);
  } else if (stale.size > FEW) return;
  if ([...stale.keys()].some((path) => CHOSEN.test(path))) return;
  if (stale.size) tell('stale', `${where}: ${place} shows${rows(stale)}`, `${where} ${[...stale.keys()][0]}`);
}

const unsaid = ({ before, taken }: Press) => [...taken].filter(([, amount]) => !says(before.values(), amount));

async function judgeSecond(request: RequestName, where: string): Promise<void> {
  const lossy = await pressAgain(request, true);
  const second = lossy?.lost ? await pressAgain(request) : null;
  if (!lossy || !second?.done.has(request)) return;
  // Some things turn over with each press, others always take what there is.
  const third = await pressAgain(request);
  const usual = third?.done.has(request) ? [second, third] : [second];
  judgeCourse(lossy, usual, where);
  if ([lossy, ...usual.slice(1)].some((one) => unsaid(one).length)) return;
  for (const [id, amount] of unsaid(second)) tell('unsaid', `${where}: takes ${amount} of ${id}`);
}

/** Its request has been lost. */
async function judge(lossy: Press, request: RequestName): Promise<void> {
  const { top, before } = lossy;
  const where = whereOf(lossy, request);
  judgeStanding(request);
  // It was asked once more as soon as the line was back.
  if (lossy.done.has(request)) return;
  if (top && topmost() === top) {
    const isWrong = (change: string) => !change.endsWith(NOTHING) || change.includes(WRITTEN);
    // A small menu may have closed.
    const undone = new Map([...changes(before, words())].filter(([, change]) => isWrong(change)));
    if (undone.size) tell('undone', `${where}:${rows(undone)}`, `${where} ${[...undone.keys()][0]}`);
  } else if ([...before.values()].some((text) => text.startsWith(`"${WRITTEN}`)))
    tell('undone', `${where}: what was written is gone`);
  const again = await pressAgain(request, true);
  if (again === undefined || [lossy.place, placeNow()].includes(SceneType[SceneType.BATTLE])) return;
  if (!again) tell('dead', `${where}: cannot be pressed any more, ${placeNow()} is open`);
  else if (!again.lost) tell('dead', `${where}: does not ask again, but ${[...again.came].join(', ')}`);
  else {
    judgeStanding(request);
    await judgeWords(request, where);
    await judgeSecond(request, where);
  }
}

const explorer = new Explorer(
  random,
  async (at, name) => {
    const own = await press(at, name, { way: 'request' });
    const { top } = own;
    pressed.push(own);
    if (own.lost) await judge(own, own.lost);
    else if (top === topmost() && top && !own.done.size && !own.came.size && 'path' in at) anew.chose(top, own);
    anew.forgetClosed();
  },
  () => ManageBasis.PanelManage.hideAllNoMainUI(),
);

for (const end = Date.now() + minutes * 60_000; Date.now() < end;) {
  passSecond(server);
  await explorer.goOn();
  if (attributesOf(player)[LEVEL] > level + MOST_LEVELS && !topmost()) {
    attributesOf(player)[LEVEL] = level;
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  }
  if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) await enter();
}
log(
  `\n${taps.length} presses in ${explorer.known.size} windows and scenes, ${known.size} kinds of requests lost, ${told.size} findings`,
);
process.exit(told.size ? 1 : 0);

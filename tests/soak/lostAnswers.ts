import '../../src/engine/testing/node';
import type { PointData } from 'pixi.js';
import { changePlayer } from '../../server/core/reach';
import { refuse } from '../../server/core/Refusal';
import { passSecond } from '../../server/core/seconds';
import { foundLegion } from '../../server/legion/membership';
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
import { WindowReopener, find, UPDATE_MS, words } from './WindowReopener';
import { startClient } from './client';
import { Explorer, placeNow } from './Explorer';
import { loseConnection, onChange } from './lostConnections';
import { TEMPORARY_WINDOWS, settle, topmost, windows } from './openWindows';
import { richPlayer } from './richPlayer';
import type { Target } from './targetsIn';
import { changes, NOTHING, namesAmount, type Words } from './wordsIn';

// Taps everything in every window while the connection fails: npx tsx tests/soak/lostAnswers.ts [minutes] [level] [seed]
// A request that would change something is lost before it arrives. Then the same tap is repeated, and its reply is lost.
// After the client has reconnected by itself, the script reports:
//   stale     texts that change when the window is opened again
//   undone    texts that have changed although the request never arrived
//   dead      targets that do not send the request again when they are tapped again
//   unsaid    costs of the second tap that the window did not show
//   otherwise windows and messages that appear only with a loss, or only without one
//   stays     waiting requests and locked windows that never end
//   error     errors in the console of client or server
// With an odd seed the player leads a legion. Needs the content: npm run content
const [minutes = 2, level = 60, seed = 1] = process.argv.slice(2).map(Number);
const LOGIN_MS = 15_000;
const LONGEST_RECONNECT_MS = 30_000;
const MOST_LEVELS = 3;
const TAPS_IN_REPORT = 6;
/** Most changed texts that are reported. With more changes the window has opened at another page, which is no fault. */
const FEW_DIFFERENCES = 12;
/** If one of these objects has changed, the window shows another row or hero. Then its changes are not reported. */
const OTHER_SELECTION = /row_on$|focus$|com_heroname/;
const TYPED_TEXT = 'Twelve';

const random = seeded(seed);
const { log } = console;
log(`Pressing things while the connection is lost for ${minutes} min. Faults are printed when they happen.`);
const taps: string[] = [];
const reported = new Set<string>();
const kindOf = (text: string) => text.replace(/~?\d+/g, '#');
const short = (path: string) => path.replace(/.*Layer\/\w+\//, '');

function report(sort: string, what: string, kind = what): void {
  if (reported.has(sort + kindOf(kind))) return;
  reported.add(sort + kindOf(kind));
  log(`${sort}: ${what}\n    after ${taps.slice(-TAPS_IN_REPORT).join(' > ')}`);
}

/**
 * Messages that are no faults: the lost connection, and refusals, since many taps request what the server must refuse.
 */
const EXPECTED = /GameSocket\.|错误码/;
const asText = (parts: unknown[]) => parts.map((one) => (one instanceof Error ? one.stack : one)).join(' ');
function reportError(...parts: unknown[]): void {
  const words = asText(parts);
  if (!EXPECTED.test(words)) report('error', words, words.slice(0, 200));
}
Object.assign(console, { log() {}, info() {}, debug() {}, warn: reportError, error: reportError });
process.on('unhandledRejection', (error) => reportError(error));

const server = await startServer({ lords: 40 });
server.world.isGuarded = true;
const player = richPlayer(server, 'loser', level);
if (seed % 2) changePlayer(server, player, () => foundLegion(server, player, { name: 'Wolves', tag: 'WLV', flag: '' }));
const client = await startClient(server, 'loser');

async function enter(): Promise<void> {
  await client.enter();
  await client.wait(LOGIN_MS);
}

await enter();
const reopener = new WindowReopener(client, random);

// Recording taps, and losing requests and answers

interface Press {
  at: PointData | Target;
  name: string;
  /** The topmost window before the tap. */
  top: ComponentBasis | undefined;
  place: string;
  /** The window or scene after the tap. */
  ledTo: string;
  before: Words;
  /** Requests that have changed something on the server, and the amounts that they have cost. */
  changedBy: Set<RequestName>;
  taken: Map<string, number>;
  lost: RequestName | null;
  /** Windows and messages that have appeared after the tap. */
  came: Set<string>;
}

interface Loss {
  way: 'request' | 'answer';
  /** The request to lose. Default: the first one that was not lost before. */
  of?: RequestName;
}

/** The current tap, and the request or answer that gets lost during it. */
let currentPress: Press | null = null;
let loss: Loss | null = null;
const lostBefore = new Set<string>();
const describePlace = ({ place, name }: Press, request: RequestName) => `${place} ${short(name)}, ${request}`;

onChange((asks, name) => {
  if (!currentPress || asks !== player) return;
  const key = kindOf(describePlace(currentPress, name));
  const isLost = loss && !currentPress.lost && (loss.of ? loss.of === name : !lostBefore.has(key));
  lostBefore.add(key);
  if (isLost) {
    currentPress.lost = name;
    loseConnection(server, player, random);
    // Let the server refuse the request, so that it changes nothing, as if it had never arrived.
    if (loss?.way === 'request') refuse();
  }
  currentPress.changedBy.add(name);
});

GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, null, ({ panelID, panelData, name }) => {
  const { des, content } = (panelData ?? {}) as { des?: string; content?: string };
  if (panelID === P.COMMON_PROMPT_TEXT || panelID === P.COMMON_MESSAGEBOX)
    currentPress?.came.add(`"${des ?? content}"`);
  else if (!TEMPORARY_WINDOWS.has(panelID)) currentPress?.came.add(name);
});

const owned = (): Record<string, number> => ({ ...attributesOf(player), ...bagOf(player), [POWER]: 0 });

const questionText = ({ top, before }: Press) =>
  top?.panelID === P.COMMON_MESSAGEBOX ? ` ${[...before.values()].sort((a, b) => b.length - a.length)[0]}` : '';

async function press(at: PointData | Target, name: string, lossy: Loss | null = null): Promise<Press> {
  const before = owned();
  const tap: Press = {
    ...{ at, name, top: topmost(), place: placeNow(), ledTo: '', before: words() },
    ...{ changedBy: new Set(), taken: new Map(), lost: null, came: new Set() },
  };
  taps.push(`${tap.place}${questionText(tap)}: ${short(name)}`);
  currentPress = tap;
  loss = lossy;
  await client.tap(at, random);
  await settle(client.wait);
  loss = null;
  if (tap.lost) {
    taps.push(tap.changedBy.has(tap.lost) ? `(answer to ${tap.lost} lost)` : `(${tap.lost} lost)`);
    await waitForReconnect();
  } else if (lossy?.way !== 'request') await client.wait(UPDATE_MS);
  const { keyboardFocus } = stage;
  if (keyboardFocus instanceof UiInput && !keyboardFocus.text) keyboardFocus.write(TYPED_TEXT);
  keyboardFocus?.blur();
  const after = owned();
  for (const id of Object.keys(before))
    if (before[id] > (after[id] ?? 0)) tap.taken.set(id, before[id] - (after[id] ?? 0));
  tap.ledTo = placeNow();
  currentPress = null;
  return tap;
}

async function waitForReconnect(): Promise<void> {
  const { GameSocket, PanelManage } = ManageBasis;
  const isDisconnected = () => !GameSocket.isAlive() || PanelManage.IsPanelShow(P.COMMON_SOCKET_RECONNECT);
  for (let waited = 0; isDisconnected() && waited < LONGEST_RECONNECT_MS; waited += 100) {
    await client.wait(100);
    await new Promise((resolve) => setTimeout(resolve, 1));
  }
  if (isDisconnected()) report('stays', `away since ${taps.at(-1)}`);
  await settle(client.wait);
  await client.wait(UPDATE_MS);
}

// Checks after a lost request or answer

const listChanges = (all: Map<string, string>) =>
  [...all]
    .slice(0, 5)
    .map(([path, change]) => `\n    ${short(path)}: ${change}`)
    .join('') + (all.size > 5 ? `\n    and ${all.size - 5} more` : '');

function checkLocks(request: RequestName): void {
  const { GameSocket, PanelManage } = ManageBasis;
  if (!GameSocket.isAlive()) return;
  if (PanelManage.IsPanelShow(P.COMMON_WAIT)) report('stays', `a wait after ${request}`);
  for (const { name, touchable } of windows()) if (!touchable) report('stays', `${name} is locked after ${request}`);
}

const pastPresses: Press[] = [];

/**
 * Repeats the last tap until it sends `request` again. If its window has closed, the taps that led to the window are
 * repeated first. Returns null if the target cannot be tapped, and undefined if the window cannot be reached.
 */
async function pressAgain(request: RequestName, isLost = false): Promise<Press | null | undefined> {
  const lastPress = pastPresses.at(-1)!;
  const loses: Loss | null = isLost ? { way: 'answer', of: request } : null;
  // Closes windows that the tap has opened.
  if (lastPress.top && windows().includes(lastPress.top)) {
    const above = windows().slice(windows().indexOf(lastPress.top) + 1);
    for (const { panelID } of above) ManageBasis.PanelManage.hidePanel(panelID);
    if (above.length) await settle(client.wait);
  }
  const opener = pastPresses.findLastIndex(
    ({ place, ledTo: led }) => place !== lastPress.place && led === lastPress.place,
  );
  const inside = pastPresses
    .slice(opener + 1, -1)
    .filter(({ place, ledTo: led }) => place === lastPress.place && led === place);
  if (placeNow() !== lastPress.place) {
    const way = pastPresses[opener]?.place === placeNow() && find(pastPresses[opener]);
    if (!way) return undefined;
    const again = await press(way, pastPresses[opener].name, loses);
    // If the player has chosen "don't ask again", no question opens: this first tap already sends the request.
    if (again.changedBy.has(request)) return again;
  } else if (find(lastPress)) inside.length = 0;
  for (const step of inside) {
    const target = find(step);
    if (target) await press(target, step.name);
    if (placeNow() !== lastPress.place) return undefined;
  }
  const target = placeNow() === lastPress.place && find(lastPress);
  return target ? press(target, lastPress.name, loses) : null;
}

const NAMES = /\d+|( ?[A-Z][a-z]+)+/g;
const kindsOfAppeared = ({ came }: Press) => new Map([...came].map((what) => [what.replace(NAMES, ''), what]));

function checkCourse(lossy: Press, usual: readonly Press[], where: string): void {
  const lossyKinds = kindsOfAppeared(lossy);
  const [one, other = one] = usual.map(kindsOfAppeared);
  const more = [...lossyKinds].filter(([kind]) => !one.has(kind) && !other.has(kind)).map(([, what]) => what);
  const less = [...one].filter(([kind]) => other.has(kind) && !lossyKinds.has(kind)).map(([, what]) => what);
  const course = [more.length && `also ${more.join(', ')}`, less.length && `not ${less.join(', ')}`].filter(Boolean);
  if (course.length) report('otherwise', `${where}: ${course.join('; ')}`, where);
}

/** Reports wrong texts in a window after a reply was lost. */
async function checkTexts(request: RequestName, where: string): Promise<void> {
  let stale = await reopener.staleWords();
  if (!stale.size) return;
  const place = placeNow();
  // `staleWords` has opened the window again and so updated it. The tap is therefore repeated with another lost answer.
  // Differences that also appear without a loss are left out.
  if ((await pressAgain(request, true))?.lost && placeNow() === place) {
    stale = await reopener.staleWords();
    if (stale.size && (await pressAgain(request))?.changedBy.has(request))
      for (const path of (await reopener.staleWords()).keys()) stale.delete(path);
  } else if (stale.size > FEW_DIFFERENCES) return;
  if ([...stale.keys()].some((path) => OTHER_SELECTION.test(path))) return;
  if (stale.size) report('stale', `${where}: ${place} shows${listChanges(stale)}`, `${where} ${[...stale.keys()][0]}`);
}

const unannouncedCosts = ({ before, taken }: Press) =>
  [...taken].filter(([, amount]) => !namesAmount(before.values(), amount));

async function checkSecondPress(request: RequestName, where: string): Promise<void> {
  const lossy = await pressAgain(request, true);
  const second = lossy?.lost ? await pressAgain(request) : null;
  if (!lossy || !second?.changedBy.has(request)) return;
  // Some buttons switch something on and off in turn. So a third tap is needed to know what the button usually does.
  const third = await pressAgain(request);
  const usual = third?.changedBy.has(request) ? [second, third] : [second];
  checkCourse(lossy, usual, where);
  if ([lossy, ...usual.slice(1)].some((one) => unannouncedCosts(one).length)) return;
  for (const [id, amount] of unannouncedCosts(second)) report('unsaid', `${where}: takes ${amount} of ${id}`);
}

/** Checks the window after a request was lost, and repeats the tap. */
async function checkLostRequest(lossy: Press, request: RequestName): Promise<void> {
  const { top, before } = lossy;
  const where = describePlace(lossy, request);
  checkLocks(request);
  // The client has sent the request again after reconnecting, so nothing was lost.
  if (lossy.changedBy.has(request)) return;
  if (top && topmost() === top) {
    const isWrong = (change: string) => !change.endsWith(NOTHING) || change.includes(TYPED_TEXT);
    // A small menu may have closed, so texts that are only missing do not count.
    const undone = new Map([...changes(before, words())].filter(([, change]) => isWrong(change)));
    if (undone.size) report('undone', `${where}:${listChanges(undone)}`, `${where} ${[...undone.keys()][0]}`);
  } else if ([...before.values()].some((text) => text.startsWith(`"${TYPED_TEXT}`)))
    report('undone', `${where}: what was written is gone`);
  const again = await pressAgain(request, true);
  if (again === undefined || [lossy.place, placeNow()].includes(SceneType[SceneType.BATTLE])) return;
  if (!again) report('dead', `${where}: cannot be pressed any more, ${placeNow()} is open`);
  else if (!again.lost) report('dead', `${where}: does not ask again, but ${[...again.came].join(', ')}`);
  else {
    checkLocks(request);
    await checkTexts(request, where);
    await checkSecondPress(request, where);
  }
}

const explorer = new Explorer(
  random,
  async (at, name) => {
    const tap = await press(at, name, { way: 'request' });
    const { top } = tap;
    pastPresses.push(tap);
    if (tap.lost) await checkLostRequest(tap, tap.lost);
    else if (top === topmost() && top && !tap.changedBy.size && !tap.came.size && 'path' in at)
      reopener.addStep(top, tap);
    reopener.forgetClosed();
  },
  () => ManageBasis.PanelManage.hideAllNoMainUI(),
);

for (const end = Date.now() + minutes * 60_000; Date.now() < end;) {
  passSecond(server);
  await explorer.pressNext();
  if (attributesOf(player)[LEVEL] > level + MOST_LEVELS && !topmost()) {
    attributesOf(player)[LEVEL] = level;
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  }
  if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) await enter();
}
log(
  `\n${taps.length} presses in ${explorer.knownTargets.size} windows and scenes, ${lostBefore.size} kinds of requests lost, ${reported.size} findings`,
);
process.exit(reported.size ? 1 : 0);

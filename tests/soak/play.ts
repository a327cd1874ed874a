import '../../src/engine/testing/node';
import { createInterface } from 'node:readline';
import { createContext, runInContext } from 'node:vm';
import { changePlayer } from '../../server/core/reach';
import { passSecond } from '../../server/core/seconds';
import { startServer } from '../../server/main';
import { attributesOf, changeAttributes } from '../../server/player/attributes';
import { give } from '../../server/player/rewards';
import { ManageBasis } from '../../src/core/ManageBasis';
import { openPanel } from '../../src/core/openPanel';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { seeded } from '../../src/core/seeded';
import { stage } from '../../src/engine/Stage';
import { type Place, placeOf } from '../../src/engine/testing/placeOf';
import { UiComponent } from '../../src/engine/ui/UiComponent';
import { UiInput } from '../../src/engine/ui/UiInput';
import type { UiObject } from '../../src/engine/ui/UiObject';
import { root } from '../../src/engine/ui/UiRoot';
import { UiText } from '../../src/engine/ui/UiText';
import { startClient } from './client';
import { settle, topmost, windows } from './openWindows';
import { richPlayer } from './richPlayer';
import { partsOf, targetsIn } from './targetsIn';

// Plays the game by text commands, without a browser: npx tsx tests/soak/play.ts [level]
//   see()                     prints the texts of the topmost window; texts in [ ] can be tapped
//   await tap('Use')          taps a text, pattern or name that see() prints; tap('Use', 1) takes the second one
//   await tapAt(30, 20)       taps a point, for example beside a window
//   await type('Anna')        writes into the field that was tapped, or else into the first one
//   await open(P.BAG_DLG)     opens a window as a button does, with its parameters
//   give('3:10001:5')         gives the player rewards, as "kind:id:count,…"
//   await pass(60)            lets seconds pass
//   reach(server, player, (context) => changeAll(context, { 10003: 500 }))    changes something on the server
// Each line is one expression; they may also come from a file. Needs the content: npm run content
const [level = 60] = process.argv.slice(2).map(Number);
const LOGIN_MS = 15_000;
/** Texts with a smaller vertical distance are printed in one line. */
const LINE_HEIGHT = 9;

const { log } = console;
const printError = (...parts: unknown[]) => log('!', ...parts);
Object.assign(console, { log() {}, info() {}, debug() {}, warn: printError, error: printError });

const random = seeded(1);
const server = await startServer({ lords: 40 });
server.world.isGuarded = true;
const player = richPlayer(server, 'player', level);
const client = await startClient(server, 'player');
await client.enter();
await client.wait(LOGIN_MS);

/** The object and everything in it, without what is scrolled out of view. */
function objectsInView(
  object: UiObject,
  view: Omit<Place, 'middle'> = { left: 0, top: 0, right: stage.width, bottom: stage.height },
): UiObject[] {
  if (!object.effectivelyVisible) return [];
  const place = placeOf(object);
  const { x, y } = place.middle;
  const isIn = x >= view.left && x <= view.right && y >= view.top && y <= view.bottom;
  const inner = object instanceof UiComponent && object.clipped ? place : view;
  return [...(isIn ? [object] : []), ...partsOf(object).flatMap((part) => objectsInView(part, inner))];
}

const topWindow = (): UiObject => topmost() ?? root;
const textOf = (object: UiObject) =>
  object instanceof UiText ? object.text.replace(/\[[^\]]*\]|<[^>]+>|\s+/g, ' ').trim() : '';

function see(object = topWindow()): void {
  log(
    `\n== ${windows()
      .filter(({ effectivelyVisible }) => effectivelyVisible)
      .map(({ name }) => name)
      .join(' < ')}`,
  );
  const targets = new Set(targetsIn(object).map((target) => target.object));
  const isTarget = (one: UiObject | null): boolean =>
    !!one && one !== object && (targets.has(one) || isTarget(one.parent));
  const lines: { y: number; parts: { x: number; text: string }[] }[] = [];
  for (const one of objectsInView(object)) {
    const isPicture = targets.has(one) && one.name && !objectsInView(one).some(textOf);
    const name = textOf(one) || (isPicture ? `#${one.name}` : '');
    if (!name) continue;
    const { x, y } = placeOf(one).middle;
    const line = lines.find((other) => Math.abs(other.y - y) < LINE_HEIGHT) ?? { y, parts: [] };
    if (!line.parts.length) lines.push(line);
    line.parts.push({ x, text: `${isTarget(one) ? `[${name}]` : name}${one.grayed ? ' (grey)' : ''}` });
  }
  for (const { parts } of lines.sort((a, b) => a.y - b.y))
    log(
      parts
        .sort((a, b) => a.x - b.x)
        .map(({ text }) => text)
        .join('  '),
    );
}

async function settleAll(): Promise<void> {
  await settle(client.wait);
  passSecond(server);
}

async function tapAt(x: number, y: number): Promise<void> {
  await client.tap({ x, y }, random);
  await settleAll();
}

async function tap(what: string | RegExp, nth = 0): Promise<void> {
  const isMeant = (one: UiObject) => {
    const words = textOf(one);
    return typeof what === 'string' ? [words, `#${one.name}`, one.name].includes(what) : what.test(words);
  };
  const found = objectsInView(topWindow()).filter(isMeant)[nth] as UiObject | undefined;
  if (!found) return log('not in view');
  const { x, y } = placeOf(found).middle;
  await tapAt(x, y);
}

async function type(text: string): Promise<void> {
  const { keyboardFocus } = stage;
  const field = [keyboardFocus, ...objectsInView(topWindow())].find((one) => one instanceof UiInput);
  if (!field) return log('there is no field in view');
  field.write(text);
  await settleAll();
}

async function open(id: P, record?: never): Promise<void> {
  openPanel(id, record);
  await settleAll();
  if (!ManageBasis.PanelManage.IsPanelShow(id)) log(`${P[id]} has not opened`);
}

async function pass(seconds: number): Promise<void> {
  for (let i = 0; i < seconds; i++) {
    await client.wait(1000);
    passSecond(server);
  }
}

const scope = createContext({
  P,
  see,
  tap,
  tapAt,
  type,
  open,
  give: (rewards: string) => changePlayer(server, player, (context) => give(context, rewards)),
  pass,
  server,
  player,
  attributes: attributesOf,
  reach: changePlayer,
  changeAll: changeAttributes,
  client,
  ManageBasis,
});
see();
for await (const line of createInterface(process.stdin)) {
  log(`\n> ${line}`);
  try {
    const value = await runInContext(`(async () => ${line || 0})()`, scope);
    if (value) log(value);
  } catch (error) {
    printError(error);
  }
}
process.exit();

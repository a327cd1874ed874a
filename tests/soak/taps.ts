import '../../src/engine/testing/node';
import { startServer } from '../../server/main';
import { passSecond } from '../../server/core/seconds';
import { attributesOf, GOLD } from '../../server/player/attributes';
import { ManageBasis } from '../../src/core/ManageBasis';
import { SceneType } from '../../src/core/SceneType';
import { seeded } from '../../src/core/seeded';
import { requestName } from '../../src/proto/Proto';
import { stage } from '../../src/engine/Stage';
import type { UiObject } from '../../src/engine/ui/UiObject';
import { root } from '../../src/engine/ui/UiRoot';
import { UiText } from '../../src/engine/ui/UiText';
import { REFUSED } from '../../src/proto/errorNumbers';
import { startClient } from './client';
import { richPlayer } from './richPlayer';
import { type Target, targetsIn } from './targetsIn';

// Taps everything that can be tapped, new targets first: npx tsx tests/soak/taps.ts [minutes] [level] [seed]
// Prints each error of client and server once. Needs the content: npm run content
const [minutes = 2, level = 60, seed = 1] = process.argv.slice(2).map(Number);
const TAPS_IN_REPORT = 6;
const LOGIN_MS = 15_000;
const MISSING_VALUE = /undefined|NaN|\[object|Infinity|\{s?\d\}|@\d{4,}/;

const random = seeded(seed);
const { log } = console;
log(`Tapping on whatever can be tapped for ${minutes} min. Faults are printed when they happen.`);
const taps: string[] = [];
const reported = new Set<string>();
const kindOf = (text: string) => text.replace(/\d+/g, '#');

function report(problem: string): void {
  const kind = kindOf(problem).slice(0, 200);
  if (reported.has(kind)) return;
  reported.add(kind);
  log(`\n${problem}\n  after ${taps.slice(-TAPS_IN_REPORT).join('\n        ')}`);
}
const asText = (parts: unknown[]) => parts.map((one) => (one instanceof Error ? one.stack : one)).join(' ');
const REFUSAL_IN_LOG = /code:(\d+) +错误码(\d+)/;
/**
 * Whether the last tap came before the reply to the tap before it. Then the window could not know yet what the server
 * would refuse.
 */
let wasHasty = false;

/** Random taps request much that the server must refuse. Only a refusal without a text for the player is a fault. */
function reportMessage(...parts: unknown[]): void {
  const words = asText(parts);
  const [, code, errno] = REFUSAL_IN_LOG.exec(words) ?? [];
  if (!code) report(words);
  else if (Number(errno) === REFUSED && !wasHasty) report(`${requestName(Number(code))} is refused without a text`);
}
Object.assign(console, { log() {}, info() {}, debug() {}, warn: reportMessage, error: reportMessage });
process.on('unhandledRejection', (error) => report(asText([error])));

const server = await startServer({ lords: 40 });
server.world.isGuarded = true;
const player = richPlayer(server, 'tapper', level);
const client = await startClient(server, 'tapper');
await client.wait(LOGIN_MS);

function checkText(object: UiObject, path: string): void {
  if (object instanceof UiText && MISSING_VALUE.test(object.text)) report(`${path} shows "${object.text}"`);
}

/** Taps the target a second time at once, and checks that the second tap costs no gold. */
async function tapAgain(target: Target): Promise<void> {
  const attributes = attributesOf(player);
  await client.wait(90);
  const goldBetween = attributes[GOLD];
  taps.push('again');
  await client.tap(target, random, true);
  await client.wait(150);
  if (attributes[GOLD] < goldBetween) report(`a second tap on ${target.path} pays`);
}

const counts = new Map<string, number>();
const countOf = ({ path }: Target) => counts.get(kindOf(path)) ?? 0;
for (const end = Date.now() + minutes * 60_000; Date.now() < end;) {
  const found = targetsIn(root, '', checkText).map((target) => ({ target, order: countOf(target) + random() }));
  const [next] = found.sort((a, b) => a.order - b.order);
  // A tap beside a window closes it. A drag moves the map.
  if (!next || (countOf(next.target) > 1 && random() < 0.5)) {
    taps.push('beside');
    await client.tap({ x: random() * stage.width, y: random() * stage.height }, random);
    client.drag(random() * stage.width, random() * stage.height, random() * stage.width, random() * stage.height);
  } else {
    const { path, x, y } = next.target;
    taps.push(path);
    counts.set(kindOf(path), countOf(next.target) + 1);
    const isTwice = !stage.input.ignoresPress(x, y) && random() < 0.2;
    await client.tap(next.target, random, isTwice);
    if (isTwice) await tapAgain(next.target);
  }
  if (random() < 0.003) {
    taps.push('logs in anew');
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
    await client.wait(LOGIN_MS);
  }
  // Some taps follow before the reply to the last tap has arrived.
  const isShort = random() < 0.4;
  await client.wait(isShort ? 33 : 400);
  wasHasty = isShort;
  passSecond(server);
}
log(`${taps.length} taps on ${counts.size} kinds of things, ${reported.size} problems`);
process.exit(reported.size ? 1 : 0);

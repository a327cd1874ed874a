import { HOUR, MINUTE, morningOf, WEEK } from '../../src/core/day';
import { GameConfig } from '../../src/core/GameConfig';
import { tryStep } from './atOnce';
import type { GameServer } from './GameServer';

interface Turn {
  until: (server: GameServer) => number;
  settle: (server: GameServer) => void;
}

const turns = new Map<string, Turn>();

/**
 * Whenever what goes on `until` then is over, such as a day or a season, `settle` fixes once what it has come to. It does so before
 * anybody sees what comes next, and its server still tells the last moment, however long the real one has rested. Whoever has much
 * to send leaves that to `later`. What ends together is settled in the order in which it was added.
 */
export function onPeriodEnd(name: string, until: Turn['until'], settle: Turn['settle']): void {
  if (turns.has(name)) throw new Error(`two turns are called ${name}`);
  turns.set(name, { until, settle });
}

/** Seconds by which the last moment of a period comes before the next one. */
const MOMENT = 0.001;
export const lastMomentBefore = (turn: number): number => turn - MOMENT;

/** The same server, as if it were then. */
const serverAt = (server: GameServer, now: number): GameServer => Object.create(server, { now: { value: now } });

/** When each period ends that goes on. Those that are not known to end are left out. */
type Ends = Record<string, number>;
const ENDS = 'turns';
/** The last end of each that has been settled. */
const SETTLED = 'settledTurns';
const none = (): Ends => ({});

/** What is settled does not end again when the clock is set back, unless that was wrong by more than a week. */
function endsAt(server: GameServer): Ends {
  const settled = server.world.look(SETTLED, none);
  return Object.fromEntries(
    [...turns].flatMap(([name, { until }]) => {
      const isBack = settled[name] > server.now && settled[name] < server.now + WEEK;
      const then = isBack ? serverAt(server, settled[name]) : server;
      const end = until(then);
      return end > then.now && end < Infinity ? [[name, end]] : [];
    }),
  );
}

function firstEnds(server: GameServer, time: number): Ends {
  const { world } = server;
  // Older worlds know only the day on which they were awake last.
  const awake = world.has('rankPrizes') ? morningOf(world.look('rankPrizes', () => ({ day: 0 })).day + 1) : time;
  return endsAt(serverAt(server, Math.min(time, lastMomentBefore(awake))));
}

/** The time zone by which they end. */
const ZONE = 'zone';

/** Whoever starts the server in another time zone moves its mornings: each is still settled once. */
function moveEnds({ world }: GameServer): void {
  const { serverZone } = GameConfig;
  const make = () => ({ hours: serverZone });
  const { hours } = world.has(ZONE) ? world.look(ZONE, make) : world.slice(ZONE, make);
  if (hours === serverZone) return;
  world.slice(ZONE, make).hours = serverZone;
  for (const slice of [ENDS, SETTLED]) {
    const ends = world.slice(slice, none);
    for (const name of Object.keys(ends)) ends[name] -= (serverZone - hours) * HOUR;
  }
}

/** By name, when turns that have failed are tried again. A restart does so at once. */
const retries = new WeakMap<GameServer, Record<string, number>>();

/** Settles what has ended by that time, and lets time go on until the next turn. What fails is tried again each minute. */
export function settleEndedPeriods(server: GameServer, time = server.time ?? server.now): void {
  const { world } = server;
  moveEnds(server);
  const toChange = () => world.slice(ENDS, () => firstEnds(server, time));
  const ends = world.has(ENDS) ? world.look(ENDS, none) : toChange();
  const isDue = (name: string) => ends[name] <= time;
  const notBefore = retries.get(server) ?? {};
  const isTried = (name: string) => isDue(name) && !(time < notBefore[name]);
  for (const name of [...turns.keys()].filter(isTried).sort((a, b) => ends[a] - ends[b])) {
    // Rankings ask the real one what time it is.
    server.nextTurn = ends[name];
    const then = serverAt(server, lastMomentBefore(ends[name]));
    const isDone = tryStep(server, () =>
      server.standings.meanwhile(() => {
        turns.get(name)!.settle(then);
        world.slice(SETTLED, none)[name] = ends[name];
        delete toChange()[name];
      }),
    );
    if (!isDone) retries.set(server, Object.assign(notBefore, { [name]: time + MINUTE }));
  }
  const next = Object.entries(endsAt(serverAt(server, time))).filter(([name]) => !isDue(name));
  for (const [name, end] of next) if (ends[name] !== end) toChange()[name] = end;
  server.nextTurn = Math.min(...next.map(([, end]) => end));
}

/** Whoever asks for something after a turn, such as to pay, does so in the new day. */
export function keepTime(server: GameServer): void {
  if (server.time >= server.nextTurn) settleEndedPeriods(server);
}

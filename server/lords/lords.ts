import { DAY, MINUTE } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { attributes, POWER } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { profile } from '../player/profile';
import { passTurns } from '../core/periods';
import { doAll, doInTurns, type Steps } from '../core/seconds';
import { grow } from './growth';
import { nameOf } from './names';
import { lifeOf } from './presence';
import { FIRST_LORD } from '../core/uids';

export interface Moment {
  server: GameServer;
  /** When he does it. After a rest of the server that is earlier than its own time. */
  now: number;
  /** Gives him the same numbers whenever the same time is lived. */
  random: () => number;
}

interface Habit {
  minutes: number;
  act: (lord: Player, moment: Moment) => void;
  lords: number;
}

const habits: Habit[] = [];

/** What every lord, or the first so many, does once in so many seconds, at least once a day; each of them at another time. */
export function lordsDo(every: number, act: Habit['act'], lords = Infinity): void {
  habits.push({ minutes: Math.round(every / MINUTE), act, lords });
}

lordsDo(DAY, (lord, { server, now }) => grow(lord, server.openedAt, now));

/** How many have come so far. */
export const lordCount = (server: GameServer): number => lifeOf(server).count;
export const lordNumber = (server: GameServer, index: number): Player => server.playerByUid(FIRST_LORD + index)!;

/** Those who have come so far: a new world needs some seconds to make them all. */
export function lordsOf(server: GameServer): Player[] {
  return Array.from({ length: lordCount(server) }, (_, i) => lordNumber(server, i));
}

/** Nobody where the world has none. */
export function anyLord(server: GameServer, random: () => number): Player | null {
  const count = lordCount(server);
  return count ? lordNumber(server, Math.floor(random() * count)) : null;
}

const TRIES = 50;

/** One of those who fit. */
export function lordWho(server: GameServer, random: () => number, fits: (lord: Player) => boolean): Player | null {
  for (let i = 0; i < TRIES; i++) {
    const lord = anyLord(server, random);
    if (!lord || fits(lord)) return lord;
  }
  return null;
}

/** Some are many times as strong as others: fewer would often miss by a fifth. */
const ASKED_FOR_POWER = 300;

/** What the power of a lord, or of one who fits, is in the middle; 0 where the world has none. */
export function meanPower(
  server: GameServer,
  random: () => number,
  fits: (lord: Player) => boolean = () => true,
): number {
  const some = Array.from({ length: ASKED_FOR_POWER }, () => lordWho(server, random, fits));
  const powers = some.flatMap((lord) => (lord ? attributes(lord)[POWER] : []));
  return powers.length ? powers.reduce((sum, one) => sum + one, 0) / powers.length : 0;
}

/** Makes the lords that are missing, and lives the minutes that have passed, of a long rest the last day. */
export function live(server: GameServer): void {
  passTurns(server);
  doAll(living(server));
}

function* living(server: GameServer): Steps {
  // What they have done may be saved at each step, so their slice is asked for anew.
  while (lifeOf(server).count < server.lords) {
    const index = lifeOf(server).count++;
    const lord = server.addLord(FIRST_LORD + index);
    profile(lord).name = nameOf(index);
    grow(lord, server.openedAt, server.now);
    yield;
  }
  const life = lifeOf(server);
  // Else it is tried again in a minute.
  if (life.count > server.lords && !server.restLords(FIRST_LORD + server.lords)) return;
  life.count = server.lords;
  const last = Math.floor(server.now / MINUTE);
  life.minute = Math.max(life.minute, last - DAY / MINUTE);
  while (life.minute < last) {
    lifeOf(server).minute++;
    for (const [i, habit] of habits.entries()) yield* liveMinute(server, life, habit, i);
    yield;
  }
}

function* liveMinute(
  server: GameServer,
  { minute, count }: { minute: number; count: number },
  { minutes, act, lords }: Habit,
  index: number,
): Steps {
  for (let i = minute % minutes; i < Math.min(count, lords); i += minutes) {
    const lord = server.playerByUid(FIRST_LORD + i)!;
    const random = seeded(minute * 31 + i * 7919 + index);
    try {
      act(lord, { server, now: minute * MINUTE, random });
    } catch (error) {
      server.report(error);
    }
    yield;
  }
}

/** The last minute that each server has lived; all of them while it is at it. */
const lived = new WeakMap<GameServer, number>();

export async function goOn(server: GameServer): Promise<void> {
  const minute = Math.floor(server.now / MINUTE);
  if (lived.get(server)! >= minute) return;
  lived.set(server, Infinity);
  await doInTurns(server, living(server));
  lived.set(server, minute);
}

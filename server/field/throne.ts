import { citiesOf } from '../cities/cities';
import type { GameServer } from '../core/GameServer';
import { everyLegion, legionPowers } from '../legion/legions';
import { FINAL, throneWar } from '../core/season';

// The war for the throne: which legions meet in its two groups, on its first evening and on the second one.

/** Who is placed; the first map has room for so many, and so has the second one. */
const OF_GROUP = 4;
/** So many of each group fight for the throne on the second evening. */
const MOVE_ON = 2;

interface Legion {
  uid: number;
  /** When they were placed. */
  power: number;
  cities: number;
}

interface Throne {
  /** The midnight with which this war began; 0 before the first one. */
  start: number;
  /** The evening that is fought, or comes next. */
  stage: number;
  groups: Legion[][];
  /** The best first, when all is decided. */
  ranks: number[];
}

const none = (): Throne => ({ start: 0, stage: 1, groups: [], ranks: [] });
export const throneOf = (server: GameServer): Readonly<Throne> => server.world.look('throne', none) as Throne;

/** The strongest legions, in two groups as strong as each other; few of them make one. */
export function groupLegions(server: GameServer): void {
  const powers = legionPowers(server);
  const strongest = everyLegion(server)
    .sort((a, b) => powers[b.uid] - powers[a.uid] || b.level - a.level)
    .slice(0, 2 * OF_GROUP)
    .map(({ uid }) => ({ uid, power: Math.floor(powers[uid]), cities: citiesOf(server, uid).length }));
  // 1, 4, 5 and 8 meet, and 2, 3, 6 and 7.
  const isFirst = (_legion: Legion, i: number) => i % 4 === 0 || i % 4 === 3;
  const groups =
    strongest.length > OF_GROUP
      ? [strongest.filter(isFirst), strongest.filter((legion, i) => !isFirst(legion, i))]
      : strongest.length
        ? [strongest]
        : [];
  Object.assign(server.world.slice('throne', none), { ...none(), start: throneWar(server), groups });
}

/** An evening is over: `places` holds the legions of each group, the best first. */
export function moveOn(server: GameServer, places: number[][]): void {
  const own = server.world.slice('throne', none);
  if (own.stage === FINAL) {
    own.ranks = places.flat();
    return;
  }
  const legions = new Map(own.groups.flat().map((legion) => [legion.uid, legion]));
  const all = places.map((group) => group.map((uid) => legions.get(uid)!));
  own.stage = FINAL;
  own.groups =
    all.length > 1
      ? [all.flatMap((group) => group.slice(0, MOVE_ON)), all.flatMap((group) => group.slice(MOVE_ON))]
      : all;
}

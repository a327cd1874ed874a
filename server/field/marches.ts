import { cellKey } from '../../src/fieldmap/grid';
import { snapshotAll } from '../core/atOnce';
import { saveByEntry } from '../core/entryRows';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { KING_WAR, SECOND_WAR, TREASURE, WAR_MAPS } from './land';
import { isMoving, type March } from './March';
import { MarchStatus, ElementType } from '../../src/fieldmap/rules';
import { siteKindOf, siteAt } from './sites';

// The marches on all field maps, and which of them stands on a cell. `saveMarch` and `removeMarch` change a march.

type Marches = Record<string, March>;
const SLICES = { [TREASURE]: 'marches', [KING_WAR]: 'kingWarMarches', [SECOND_WAR]: 'secondWarMarches' };
export const MAPS = [TREASURE, ...WAR_MAPS];
for (const name of Object.values(SLICES)) saveByEntry(name);

const sliceOf = (map: number) => SLICES[map as keyof typeof SLICES];

export const marchesOn = (server: GameServer, map = TREASURE): Readonly<Marches> =>
  server.world.bare<Marches>(sliceOf(map), () => ({}));

/** The marches on the map of this march. The caller may change only this one. */
export const changeableMarches = (server: GameServer, { map, key }: March): Marches =>
  server.world.entries(sliceOf(map), () => ({}), key);

/** The marches of a player. */
export const marchesOf = (server: GameServer, { uid }: Pick<Player, 'uid'>, map = TREASURE): March[] =>
  Object.values(marchesOn(server, map)).filter(({ leader }) => leader.uid === uid);

/**
 * The march with this key. `key` may come from a client, so names of built-in properties such as `toString` must find
 * nothing.
 */
export function marchByKey(server: GameServer, key: string, map = TREASURE): March | undefined {
  const all = marchesOn(server, map);
  if (!Object.hasOwn(all, key)) return undefined;
  // Callers may change the march before they save it. Keep its state, so that a failed request can restore it.
  snapshotAll(all[key]);
  return all[key];
}

const isStanding = (march: March): boolean => !isMoving(march) && march.status !== MarchStatus.FIGHTS;

/** The march that stands on a cell. With `counts`, marches for which it returns false are ignored. */
export function holderOf(
  server: GameServer,
  { x, y }: March['target'],
  map = TREASURE,
  counts: (march: March) => boolean = () => true,
): March | undefined {
  const holder = Object.values(marchesOn(server, map)).find(
    (march) => isStanding(march) && march.target.x === x && march.target.y === y && counts(march),
  );
  // Callers may change the march, for example by a fight: keep its state, so that a failed request can restore it.
  if (holder) snapshotAll(holder);
  return holder;
}

/**
 * The march that keeps teams of `realm` (a server) out of a cell. Teams of one realm can search a ruin together, so
 * there only teams of other realms keep them out.
 */
export function keeperOf(server: GameServer, cell: March['target'], realm: number, map = TREASURE): March | undefined {
  const site = map === TREASURE ? siteAt(server, cell) : undefined;
  const isShared = !!site && siteKindOf(site) === ElementType.RUIN;
  return holderOf(server, cell, map, ({ leader }) => !isShared || leader.server !== realm);
}

/** When the last fight on a cell ends, in server seconds; 0 without a fight. */
export const fightEnds = (server: GameServer, { x, y }: March['target'], map = TREASURE): number =>
  Math.max(
    0,
    ...Object.values(marchesOn(server, map))
      .filter(({ status, target }) => status === MarchStatus.FIGHTS && target.x === x && target.y === y)
      .map(({ until }) => until),
  );

/** The march that stands on each cell, by the key of the cell. Faster than `holderOf` for many cells. */
export const holdersOn = (server: GameServer, map: number): ReadonlyMap<number, March> =>
  new Map(
    Object.values(marchesOn(server, map))
      .filter(isStanding)
      .reverse()
      .map((march) => [cellKey(march.target.x, march.target.y), march]),
  );

/** Keys of the cells that marches stand on or go to. */
export const goalsOn = (server: GameServer): ReadonlySet<number> =>
  new Set(Object.values(marchesOn(server)).map(({ target: { x, y } }) => cellKey(x, y)));

/** The player who owns the troop group of a march; null for computer players, escorts and teams of the king war. */
export const groupOwner = (server: GameServer, { group, leader }: March): Player | null =>
  group ? server.playerByUid(leader.uid) : null;

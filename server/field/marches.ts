import { cellKey, cellOfKey } from '../../src/fieldmap/grid';
import { BOSS_KEY, ElementType } from '../../src/fieldmap/rules';
import { encode, type Init } from '../../src/proto/codec';
import type { Reply, RequestName } from '../../src/proto/Proto';
import { snapshotAll, afterSuccess } from '../core/atOnce';
import type { Connection } from '../core/Connection';
import { saveByEntry } from '../core/entryRows';
import type { GameServer } from '../core/GameServer';
import { onPlayerOffline } from '../core/handlers';
import type { Player } from '../core/Player';
import { KING_WAR, SECOND_WAR, TREASURE, WAR_MAPS } from './land';
import { changesForSpeed, isMoving, type March, Status } from './March';
import { marchRecord, type WireMarch } from './marchRecord';
import { goneRecord, SiteKind, siteKindOf, siteAt, siteRecord, type WireElement } from './sites';
import { mapIndex, phases, warOf } from './warState';

// The marches on all field maps. `saveMarch` and `removeMarch` change a march and queue its new record for clients.
// After each request and each second, `sendUpdates` sends the queued records of marches and sites together.

type Marches = Record<string, March>;
const SLICES = { [TREASURE]: 'marches', [KING_WAR]: 'kingWarMarches', [SECOND_WAR]: 'secondWarMarches' };
const MAPS = [TREASURE, ...WAR_MAPS];
for (const name of Object.values(SLICES)) saveByEntry(name);
/** Value of `marchingStatus` that makes clients remove the march from the map. */
const GONE_STATUS = -1;

const sliceOf = (map: number) => SLICES[map as keyof typeof SLICES];

export const marchesOn = (server: GameServer, map = TREASURE): Readonly<Marches> =>
  server.world.bare<Marches>(sliceOf(map), () => ({}));

/** The marches on the map of this march. The caller may change only this one. */
const changeableMarches = (server: GameServer, { map, key }: March): Marches =>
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

const isStanding = (march: March): boolean => !isMoving(march) && march.status !== Status.FIGHTS;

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
  const isShared = !!site && siteKindOf(site) === SiteKind.RUIN;
  return holderOf(server, cell, map, ({ leader }) => !isShared || leader.server !== realm);
}

/** When the last fight on a cell ends, in server seconds; 0 without a fight. */
export const fightEnds = (server: GameServer, { x, y }: March['target'], map = TREASURE): number =>
  Math.max(
    0,
    ...Object.values(marchesOn(server, map))
      .filter(({ status, target }) => status === Status.FIGHTS && target.x === x && target.y === y)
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

// Sending changes of marches and sites to clients

/** `isAlone`: this update must be sent in a message of its own, see `sendUpdates`. */
type MarchUpdate = WireMarch & { map: number; owner: number; isAlone: boolean };

interface Updates {
  marches: Map<string, MarchUpdate>;
  elements: Map<number, WireElement>;
  timer?: NodeJS.Timeout;
}

const pendingUpdates = new WeakMap<GameServer, Updates>();
/** The field map that each player has open. */
const watched = new WeakMap<Player, number>();

const updatesOf = (server: GameServer): Updates => {
  const updates = pendingUpdates.get(server) ?? { marches: new Map(), elements: new Map() };
  pendingUpdates.set(server, updates);
  return updates;
};

export const watchField = (player: Player, map: number): void => void watched.set(player, map);
export const unwatchField = (player: Player): void => void watched.delete(player);
onPlayerOffline(({ player }) => unwatchField(player));
export const watchedMap = (player: Player): number => watched.get(player) ?? TREASURE;
export const isWatching = (player: Player | null, map: number): boolean => !!player && watched.get(player) === map;

/** The player who owns the troop group of a march; null for computer players, escorts and teams of the king war. */
export const groupOwner = (server: GameServer, { group, leader }: March): Player | null =>
  group ? server.playerByUid(leader.uid) : null;

/** Sends a message to all players who have one of the maps open. */
export function sendToWatchers<N extends RequestName>(
  server: GameServer,
  maps: readonly number[],
  name: N,
  body: Init<Reply<N>>,
): void {
  const watching = [...server.everyone].filter(({ player }) => maps.some((map) => isWatching(player, map)));
  if (watching.length) server.pushTo(watching, name, body);
}

/** Adds the new record of a march to the next update. A request that fails sends nothing. */
function queueMarch(server: GameServer, { map, key, leader, cart }: March, record: WireMarch): void {
  const isAlone = !!cart && record.marchingStatus === Status.FIGHTS;
  afterSuccess(() => updatesOf(server).marches.set(`${map}:${key}`, { ...record, map, owner: leader.uid, isAlone }));
}

/** Changes a march or puts a new one on the map, and sends it to clients with the next update. */
export function saveMarch(server: GameServer, march: March, changes: Partial<March> = {}): March {
  const all = changeableMarches(server, march);
  const changesOnTheWay = changes.speed ? changesForSpeed(march, changes.speed, server.now) : {};
  all[march.key] = Object.assign(march, changesOnTheWay, changes);
  queueMarch(server, march, recordOf(server, march));
  return march;
}

/** Takes a march off the map. Clients receive a last record, and show its owner what the march has brought home. */
export function removeMarch(server: GameServer, march: March): void {
  delete changeableMarches(server, march)[march.key];
  const isDeadBeast = march.beast && !march.team[0].health;
  queueMarch(server, march, {
    playerUid: march.leader.uid,
    heroUidStr: march.key,
    marchingStatus: GONE_STATUS,
    ...(isDeadBeast && { bloodVolumeData: NO_HEALTH }),
    resourceIdStr: itemsOf(march.goods),
  });
}

/** `bloodVolumeData` of a dead beast: a single member without health. */
const NO_HEALTH = '1,0,0';

/** Adds what a march has just won to its next update. Clients show it above the march, once. */
export function showSpoils(server: GameServer, { map, key }: March, goods: string): void {
  afterSuccess(() => {
    const update = updatesOf(server).marches.get(`${map}:${key}`);
    if (update) update.factionKingAchieveItemStr = goods;
  });
}

/** The item ids in a reward text "type:id:count,…", separated by commas. */
const itemsOf = (goods: string): string =>
  goods
    .split(',')
    .map((reward) => reward.split(':')[1])
    .filter(Boolean)
    .join(',');

/** The record of a march for clients, with the site at its target. */
export function recordOf(server: GameServer, march: March): WireMarch {
  const pursued = march.follows ? marchByKey(server, march.follows, march.map) : undefined;
  const shown = march.grail ? bearerForClients(server, march) : march;
  return { ...marchRecord(shown, targetRecord(server, march)), followPlayerUid: pursued?.leader.uid };
}

/** The target of a march for clients: a site, an empty cell or the march's home. */
function targetRecord(server: GameServer, { map, target: cell, status }: March): WireElement {
  const site = map === TREASURE ? siteAt(server, cell) : undefined;
  if (site) return siteRecord(cellKey(cell.x, cell.y), site);
  const isHome = status === Status.RETURNS;
  return { destinationCoordinateInfo: { X: cell.x, Y: cell.y }, elementType: isHome ? ElementType.START_AREA : 0 };
}

/** How clients receive the bearer of the king war's grail while he stands still. */
function bearerForClients(server: GameServer, march: March): March {
  if (isMoving(march)) return march;
  // Clients show the time until the fighting ends, unless the bearer is in a fight.
  const until = march.status === Status.STATIONED ? phases(warOf(server, march.map)).fightEnds : march.until;
  // Clients take the position of the grail from `way`.
  return { ...march, until, way: [march.at] };
}

interface EncodedMarches {
  /** Encoded records by map and march key. Each is valid until the march or its target changes. */
  marches: Map<string, Uint8Array>;
  /** Encoded replies with all marches of a map, valid until the next update. */
  lists: Map<number, Uint8Array>;
}

const encodedMarches = new WeakMap<GameServer, EncodedMarches>();

/**
 * An encoded reply with all marches of a map. The same reply is used until the next update, which brings the changes
 * that are missing in it.
 */
export function encodedMarchList(server: GameServer, map: number): Uint8Array {
  const encoded = encodedMarches.get(server) ?? { marches: new Map(), lists: new Map() };
  encodedMarches.set(server, encoded);
  const cachedList = encoded.lists.get(map);
  if (cachedList) return cachedList;

  // Replies with one march each, joined together, are one reply with all their marches.
  const replies = Object.values(marchesOn(server, map)).map((march) => {
    const key = `${march.map}:${march.key}`;
    const bytes =
      encoded.marches.get(key) ??
      encode('ProtoQinHuangTreasure.TreasureGetAllMarchRouteInfoResp', { marchRouteInfos: [recordOf(server, march)] });
    encoded.marches.set(key, bytes);
    return bytes;
  });
  const list = Buffer.concat(replies);
  encoded.lists.set(map, list);
  return list;
}

/** Forgets the encoded records of marches that have changed, and of those whose target has changed. */
function forgetEncoded(server: GameServer, { marches, elements }: Updates): void {
  const encoded = encodedMarches.get(server);
  if (!encoded) return;
  encoded.lists.clear();
  for (const key of marches.keys()) encoded.marches.delete(key);
  if (!elements.size) return;
  for (const { key, target } of Object.values(marchesOn(server)))
    if (elements.has(cellKey(target.x, target.y))) encoded.marches.delete(`${TREASURE}:${key}`);
}

/** Sends the current state of a site. `fightEnd` is when the fight that has changed it is over, in server seconds. */
export function sendSite(server: GameServer, key: number, fightEnd = 0): void {
  const site = siteAt(server, cellOfKey(key));
  const record = site ? siteRecord(key, site) : goneRecord(key);
  const element = fightEnd ? { ...record, battleTime: Math.round(fightEnd * 1000) } : record;
  afterSuccess(() => updatesOf(server).elements.set(key, element));
}

/** Shortest time between two updates: marches change all the time, and each update goes to many players. */
const MILLISECONDS_BETWEEN_UPDATES = 250;
const nextUpdate = new WeakMap<GameServer, number>();

/**
 * Sends what has changed since the last update, to the players who have the map open and to the owners of the marches.
 */
export function sendUpdates(server: GameServer): void {
  const updates = pendingUpdates.get(server);
  const hasChanges = updates && (updates.marches.size || updates.elements.size);
  if (!hasChanges) return;
  const wait = (nextUpdate.get(server) ?? 0) - performance.now();
  if (wait > 0) {
    // The last update was sent only just now: sends all changes a little later.
    updates.timer ??= setTimeout(sendUpdates, wait + 1, server).unref();
    return;
  }
  clearTimeout(updates.timer);
  nextUpdate.set(server, performance.now() + MILLISECONDS_BETWEEN_UPDATES);
  pendingUpdates.delete(server);
  // Players who open the map from now on need the new state of these marches.
  forgetEncoded(server, updates);

  const connections = [...server.everyone].filter(({ player }) => player);
  const marches = [...updates.marches.values()];
  const together = marches.filter(({ isAlone }) => !isAlone);
  for (const map of MAPS) sendMarches(server, connections, map, together);
  // A cart's fight is sent in a separate message. Otherwise clients would not let the cart move on after the fight.
  for (const march of marches) if (march.isAlone) sendMarches(server, connections, march.map, [march]);
  sendElements(server, connections, [...updates.elements.values()]);
}

/** Whether a player receives a march even if he does not have the map open. He may attack the beast from anywhere. */
const concerns = ({ uid }: Player, { owner, heroUidStr }: MarchUpdate): boolean =>
  owner === uid || heroUidStr === BOSS_KEY;

/** Sends changed marches of a map: all to the players who have the map open, and to the others their own. */
function sendMarches(server: GameServer, connections: Connection[], map: number, updates: MarchUpdate[]): void {
  const marches = updates.filter((march) => march.map === map);
  if (!marches.length) return;
  const isTreasureMap = map === TREASURE;
  const name = isTreasureMap
    ? 'ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq'
    : 'ProtoFactionKing_FactionKingReturnMarchRouteStatusReq';
  const factionKingAreaIndex = isTreasureMap ? 0 : mapIndex(server, map);
  const watching = connections.filter(({ player }) => isWatching(player, map));
  server.pushTo(watching, name, { marchRouteInfos: marches, factionKingAreaIndex });
  for (const connection of connections) {
    if (isWatching(connection.player, map)) continue;
    const ownMarches = marches.filter((march) => concerns(connection.player!, march));
    if (ownMarches.length) connection.push(name, { marchRouteInfos: ownMarches, factionKingAreaIndex });
  }
}

/**
 * Sends changed sites to the players who have the treasure map open. A site whose fight is still shown is sent in a
 * message of its own: clients apply that message only after the fight.
 */
function sendElements(server: GameServer, connections: Connection[], elements: WireElement[]): void {
  const watching = connections.filter(({ player }) => isWatching(player, TREASURE));
  const send = (destinationInfo: WireElement[]) =>
    server.pushTo(watching, 'ProtoQinHuangTreasure_TreasureGetQinHuangTreasureInfoReq', { destinationInfo });
  for (const element of elements) if (element.battleTime) send([element]);
  const withoutFight = elements.filter(({ battleTime }) => !battleTime);
  if (withoutFight.length) send(withoutFight);
}

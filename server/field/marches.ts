import { cellKey } from '../../src/fieldmap/grid';
import { BOSS_KEY } from '../../src/fieldmap/rules';
import { encode, type Init } from '../../src/proto/codec';
import type { Reply, RequestName } from '../../src/proto/Proto';
import { snapshotAll, afterSuccess } from '../core/atOnce';
import type { Connection } from '../core/Connection';
import { saveByEntry } from '../core/entryRows';
import type { GameServer } from '../core/GameServer';
import { onPlayerOffline } from '../core/handlers';
import type { Player } from '../core/Player';
import { KING_WAR, SECOND_WAR, TREASURE, WAR_MAPS } from './land';
import { changesForSpeed, isMoving, type March, marchRecord, Status, type WireMarch } from './March';
import { goneRecord, Kind, siteKindOf, siteAt, siteRecord, type WireElement } from './sites';
import { mapIndex, phases, warOf } from './warState';

type Marches = Record<string, March>;
const SLICES = { [TREASURE]: 'marches', [KING_WAR]: 'kingWarMarches', [SECOND_WAR]: 'secondWarMarches' };
const MAPS = [TREASURE, ...WAR_MAPS];
for (const name of Object.values(SLICES)) saveByEntry(name);
/** Value of `marchingStatus` that makes clients remove the march from the map. */
const GONE_STATUS = -1;

const sliceOf = (map: number) => SLICES[map as keyof typeof SLICES];

export const marchesOn = (server: GameServer, map = TREASURE): Readonly<Marches> =>
  server.world.bare<Marches>(sliceOf(map), () => ({}));

const toChange = (server: GameServer, { map, key }: March): Marches =>
  server.world.entries(sliceOf(map), () => ({}), key);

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

/** The march that stands on a cell. */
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
  const isShared = !!site && siteKindOf(site) === Kind.RUIN;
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

function queueMarch(server: GameServer, { map, key, leader, cart }: March, record: WireMarch): void {
  const isAlone = !!cart && record.marchingStatus === Status.FIGHTS;
  afterSuccess(() => updatesOf(server).marches.set(`${map}:${key}`, { ...record, map, owner: leader.uid, isAlone }));
}

export function saveMarch(server: GameServer, march: March, changes: Partial<March> = {}): March {
  const all = toChange(server, march);
  const settled = changes.speed ? changesForSpeed(march, changes.speed, server.now) : {};
  all[march.key] = Object.assign(march, settled, changes);
  queueMarch(server, march, recordOf(server, march));
  return march;
}

export function removeMarch(server: GameServer, march: March): void {
  delete toChange(server, march)[march.key];
  queueMarch(server, march, {
    playerUid: march.leader.uid,
    heroUidStr: march.key,
    marchingStatus: GONE_STATUS,
    ...(march.beast && !march.team[0].health && { bloodVolumeData: NO_HEALTH }),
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

const itemsOf = (goods: string): string =>
  goods
    .split(',')
    .map((piece) => piece.split(':')[1])
    .filter(Boolean)
    .join(',');

/** The record of a march for clients, with the site at its target. */
export function recordOf(server: GameServer, march: March): WireMarch {
  const site = march.map === TREASURE ? siteAt(server, march.target) : undefined;
  const { x, y } = march.target;
  const target = site
    ? siteRecord(1000 * x + y, site)
    : { destinationCoordinateInfo: { X: x, Y: y }, elementType: march.status === Status.RETURNS ? HOME_ELEMENT : 0 };
  const prey = march.follows ? marchByKey(server, march.follows, march.map) : undefined;
  // While the bearer of the king war's grail stands still, clients show the time until the fighting ends.
  const holdsGrail = march.grail && march.status === Status.STATIONED;
  const withWarEnd = holdsGrail ? { ...march, until: phases(warOf(server, march.map))[1] } : march;
  // Clients take the position of the grail from `way`, even while its bearer stands.
  const shown = march.grail && !isMoving(march) ? { ...withWarEnd, way: [march.at] } : withWarEnd;
  return { ...marchRecord(shown, target), followPlayerUid: prey?.leader.uid };
}

/** Value of `elementType` in messages for the home cell of a march. */
const HOME_ELEMENT = 3;

interface EncodedMarches {
  /** Encoded records by map and march key. Each is valid until the march or its target changes. */
  marches: Map<string, Uint8Array>;
  /** Encoded replies with all marches of a map, valid until the next update. */
  lists: Map<number, Uint8Array>;
}

const encodedMarches = new WeakMap<GameServer, EncodedMarches>();

/**
 * An encoded reply with all marches of a map. Changes since the last update are missing: the next update brings them.
 */
export function encodedMarchList(server: GameServer, map: number): Uint8Array {
  const encoded = encodedMarches.get(server) ?? { marches: new Map(), lists: new Map() };
  encodedMarches.set(server, encoded);
  const list = encoded.lists.get(map) ?? Buffer.concat(Object.values(marchesOn(server, map)).map(write));
  encoded.lists.set(map, list);
  return list;

  /** Encodes a reply with one march. Such replies, joined together, are one reply with all their marches. */
  function write(march: March): Uint8Array {
    const key = `${map}:${march.key}`;
    const bytes =
      encoded.marches.get(key) ??
      encode('ProtoQinHuangTreasure.TreasureGetAllMarchRouteInfoResp', { marchRouteInfos: [recordOf(server, march)] });
    encoded.marches.set(key, bytes);
    return bytes;
  }
}

function forgetEncoded(server: GameServer, { marches, elements }: Updates): void {
  const encoded = encodedMarches.get(server);
  if (!encoded) return;
  encoded.lists.clear();
  for (const key of marches.keys()) encoded.marches.delete(key);
  for (const { key, target } of elements.size ? Object.values(marchesOn(server)) : [])
    if (elements.has(cellKey(target.x, target.y))) encoded.marches.delete(`${TREASURE}:${key}`);
}

/** Sends the current state of a site. `end` is when the fight that has changed it is over, in server seconds. */
export function sendSite(server: GameServer, key: number, end = 0): void {
  const site = siteAt(server, { x: Math.floor(key / 1000), y: key % 1000 });
  const record = site ? siteRecord(key, site) : goneRecord(key);
  const element = end ? { ...record, battleTime: Math.round(end * 1000) } : record;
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
  if (!updates || (!updates.marches.size && !updates.elements.size)) return;
  const wait = (nextUpdate.get(server) ?? 0) - performance.now();
  if (wait > 0) {
    // A single timer is enough: when it fires, it sends everything that has changed until then.
    if (!updates.timer) updates.timer = setTimeout(sendUpdates, wait + 1, server).unref();
    return;
  }
  clearTimeout(updates.timer);
  nextUpdate.set(server, performance.now() + MILLISECONDS_BETWEEN_UPDATES);
  pendingUpdates.delete(server);
  forgetEncoded(server, updates);
  const lines = [...server.everyone].filter(({ player }) => player);
  const marches = [...updates.marches.values()];
  const together = marches.filter(({ isAlone }) => !isAlone);
  for (const map of MAPS) sendMarches(server, lines, map, together);
  // A cart's fight is sent in a separate message. Otherwise clients would not let the cart move on after the fight.
  for (const march of marches) if (march.isAlone) sendMarches(server, lines, march.map, [march]);
  sendElements(server, lines, [...updates.elements.values()]);
}

function sendMarches(server: GameServer, lines: Connection[], map: number, updates: MarchUpdate[]): void {
  const marches = updates.filter((march) => march.map === map);
  if (!marches.length) return;
  const name = map
    ? 'ProtoFactionKing_FactionKingReturnMarchRouteStatusReq'
    : 'ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq';
  const index = map && mapIndex(server, map);
  const watching = lines.filter(({ player }) => isWatching(player, map));
  server.pushTo(watching, name, { marchRouteInfos: marches, factionKingAreaIndex: index });
  for (const line of lines) {
    // Players receive the beast on every map, because they may attack it from anywhere.
    const ownMarches = marches.filter(({ owner, heroUidStr }) => owner === line.player!.uid || heroUidStr === BOSS_KEY);
    if (ownMarches.length && !isWatching(line.player, map))
      line.push(name, { marchRouteInfos: ownMarches, factionKingAreaIndex: index });
  }
}

/**
 * A site whose fight is still shown is sent in a message of its own: clients apply that message only after the fight.
 */
function sendElements(server: GameServer, lines: Connection[], elements: WireElement[]): void {
  const watching = lines.filter(({ player }) => isWatching(player, TREASURE));
  const tell = (destinationInfo: WireElement[]) =>
    server.pushTo(watching, 'ProtoQinHuangTreasure_TreasureGetQinHuangTreasureInfoReq', { destinationInfo });
  for (const element of elements) if (element.battleTime) tell([element]);
  const settled = elements.filter(({ battleTime }) => !battleTime);
  if (settled.length) tell(settled);
}

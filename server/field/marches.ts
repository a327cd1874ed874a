import { cellKey } from '../../src/fieldmap/grid';
import { BOSS_KEY } from '../../src/fieldmap/rules';
import { encode, type Init } from '../../src/proto/codec';
import type { Reply, RequestName } from '../../src/proto/Proto';
import { keepAsItIs, afterSuccess } from '../core/atOnce';
import type { Connection } from '../core/Connection';
import { saveByEntry } from '../core/entryRows';
import type { GameServer } from '../core/GameServer';
import { onPlayerOffline } from '../core/handlers';
import type { Player } from '../core/Player';
import { KING_WAR, SECOND_WAR, TREASURE, WAR_MAPS } from './land';
import { atSpeed, isMoving, type March, marchRecord, Status, type WireMarch } from './March';
import { goneRecord, Kind, siteKindOf, siteAt, siteRecord, type WireElement } from './sites';
import { mapIndex, phases, warOf } from './warState';

type Marches = Record<string, March>;
const SLICES = { [TREASURE]: 'marches', [KING_WAR]: 'kingWarMarches', [SECOND_WAR]: 'secondWarMarches' };
const MAPS = [TREASURE, ...WAR_MAPS];
for (const name of Object.values(SLICES)) saveByEntry(name);
const GONE = -1;

const sliceOf = (map: number) => SLICES[map as keyof typeof SLICES];

export const marchesOn = (server: GameServer, map = TREASURE): Readonly<Marches> =>
  server.world.bare<Marches>(sliceOf(map), () => ({}));

const toChange = (server: GameServer, { map, key }: March): Marches =>
  server.world.entries(sliceOf(map), () => ({}), key);

export const marchesOf = (server: GameServer, { uid }: Pick<Player, 'uid'>, map = TREASURE): March[] =>
  Object.values(marchesOn(server, map)).filter(({ leader }) => leader.uid === uid);

/** Keys come from clients too. */
export function marchByKey(server: GameServer, key: string, map = TREASURE): March | undefined {
  const all = marchesOn(server, map);
  if (!Object.hasOwn(all, key)) return undefined;
  // Whoever asks for it may change it before he saves it.
  keepAsItIs(all[key]);
  return all[key];
}

const stands = (march: March): boolean => !isMoving(march) && march.status !== Status.FIGHTS;

/** Whoever stands on a cell. */
export function holderOf(
  server: GameServer,
  { x, y }: March['target'],
  map = TREASURE,
  counts: (march: March) => boolean = () => true,
): March | undefined {
  const holder = Object.values(marchesOn(server, map)).find(
    (march) => stands(march) && march.target.x === x && march.target.y === y && counts(march),
  );
  // Who meets him may change him.
  if (holder) keepAsItIs(holder);
  return holder;
}

/** Whoever keeps those of a realm from a cell. A ruin has room for several: nobody waits there for his friends. */
export function keeperOf(server: GameServer, cell: March['target'], realm: number, map = TREASURE): March | undefined {
  const site = map === TREASURE ? siteAt(server, cell) : undefined;
  const isShared = !!site && siteKindOf(site) === Kind.RUIN;
  return holderOf(server, cell, map, ({ leader }) => !isShared || leader.server !== realm);
}

/** When the last fight on a cell is over; 0 when nobody fights there. */
export const fightEnds = (server: GameServer, { x, y }: March['target'], map = TREASURE): number =>
  Math.max(
    0,
    ...Object.values(marchesOn(server, map))
      .filter(({ status, target }) => status === Status.FIGHTS && target.x === x && target.y === y)
      .map(({ until }) => until),
  );

/** By the key of their cell, for whoever looks at all of them. */
export const holdersOn = (server: GameServer, map: number): ReadonlyMap<number, March> =>
  new Map(
    Object.values(marchesOn(server, map))
      .filter(stands)
      .reverse()
      .map((march) => [cellKey(march.target.x, march.target.y), march]),
  );

/** Cells that somebody goes to or is at already, by their keys. */
export const goalsOn = (server: GameServer): ReadonlySet<number> =>
  new Set(Object.values(marchesOn(server)).map(({ target: { x, y } }) => cellKey(x, y)));

// What clients hear

type MarchNews = WireMarch & { map: number; owner: number; isAlone: boolean };

interface News {
  marches: Map<string, MarchNews>;
  elements: Map<number, WireElement>;
  timer?: NodeJS.Timeout;
}

const news = new WeakMap<GameServer, News>();
/** The map that a player looks at. */
const watched = new WeakMap<Player, number>();

const newsOf = (server: GameServer): News => {
  const known = news.get(server) ?? { marches: new Map(), elements: new Map() };
  news.set(server, known);
  return known;
};

export const watchField = (player: Player, map: number): void => void watched.set(player, map);
export const unwatchField = (player: Player): void => void watched.delete(player);
onPlayerOffline(({ player }) => unwatchField(player));
export const mapBefore = (player: Player): number => watched.get(player) ?? TREASURE;
export const isWatching = (player: Player | null, map: number): boolean => !!player && watched.get(player) === map;

/** The player whose group marches. Lords, and teams of the king war, march without one. */
export const groupOwner = (server: GameServer, { group, leader }: March): Player | null =>
  group ? server.playerByUid(leader.uid) : null;

/** To all who look at one of the maps. */
export function sendToWatchers<N extends RequestName>(
  server: GameServer,
  maps: readonly number[],
  name: N,
  body: Init<Reply<N>>,
): void {
  const watching = [...server.everyone].filter(({ player }) => maps.some((map) => isWatching(player, map)));
  if (watching.length) server.pushTo(watching, name, body);
}

function note(server: GameServer, { map, key, leader, cart }: March, record: WireMarch): void {
  const isAlone = !!cart && record.marchingStatus === Status.FIGHTS;
  afterSuccess(() => newsOf(server).marches.set(`${map}:${key}`, { ...record, map, owner: leader.uid, isAlone }));
}

export function saveMarch(server: GameServer, march: March, changes: Partial<March> = {}): March {
  const all = toChange(server, march);
  const settled = changes.speed ? atSpeed(march, changes.speed, server.now) : {};
  all[march.key] = Object.assign(march, settled, changes);
  note(server, march, recordOf(server, march));
  return march;
}

export function removeMarch(server: GameServer, march: March): void {
  delete toChange(server, march)[march.key];
  note(server, march, {
    playerUid: march.leader.uid,
    heroUidStr: march.key,
    marchingStatus: GONE,
    ...(march.beast && !march.team[0].health && { bloodVolumeData: SLAIN }),
    resourceIdStr: itemsOf(march.goods),
  });
}

/** Nothing is left of its health. */
const SLAIN = '1,0,0';

/** What a march has just won pops up over it, once. */
export function showSpoils(server: GameServer, { map, key }: March, goods: string): void {
  afterSuccess(() => {
    const told = newsOf(server).marches.get(`${map}:${key}`);
    if (told) told.factionKingAchieveItemStr = goods;
  });
}

const itemsOf = (goods: string): string =>
  goods
    .split(',')
    .map((piece) => piece.split(':')[1])
    .filter(Boolean)
    .join(',');

/** Its target with what stands there, as far as the map has such things. */
export function recordOf(server: GameServer, march: March): WireMarch {
  const site = march.map === TREASURE ? siteAt(server, march.target) : undefined;
  const { x, y } = march.target;
  const target = site
    ? siteRecord(1000 * x + y, site)
    : { destinationCoordinateInfo: { X: x, Y: y }, elementType: march.status === Status.RETURNS ? HOME : 0 };
  const prey = march.follows ? marchByKey(server, march.follows, march.map) : undefined;
  // The grail is held until the fight is over.
  const holdsGrail = march.grail && march.status === Status.STATIONED;
  const held = holdsGrail ? { ...march, until: phases(warOf(server, march.map))[1] } : march;
  // Clients look for its bearer on his way, also when he stands.
  const shown = march.grail && !isMoving(march) ? { ...held, way: [march.at] } : held;
  return { ...marchRecord(shown, target), followPlayerUid: prey?.leader.uid };
}

const HOME = 3;

interface Written {
  /** By map and key; what is written of a march holds until there is news of it or of its target. */
  marches: Map<string, Uint8Array>;
  /** Answers to who asks for all marches of a map, until the next round of news. */
  lists: Map<number, Uint8Array>;
}

const written = new WeakMap<GameServer, Written>();

/** For somebody who looks at the map: what has changed since the last round of news reaches him with the next one. */
export function allRecords(server: GameServer, map: number): Uint8Array {
  const known = written.get(server) ?? { marches: new Map(), lists: new Map() };
  written.set(server, known);
  const list = known.lists.get(map) ?? Buffer.concat(Object.values(marchesOn(server, map)).map(write));
  known.lists.set(map, list);
  return list;

  /** Answers of one march each: put together they are one answer with all of them. */
  function write(march: March): Uint8Array {
    const key = `${map}:${march.key}`;
    const bytes =
      known.marches.get(key) ??
      encode('ProtoQinHuangTreasure.TreasureGetAllMarchRouteInfoResp', { marchRouteInfos: [recordOf(server, march)] });
    known.marches.set(key, bytes);
    return bytes;
  }
}

function forgetWritten(server: GameServer, { marches, elements }: News): void {
  const known = written.get(server);
  if (!known) return;
  known.lists.clear();
  for (const key of marches.keys()) known.marches.delete(key);
  for (const { key, target } of elements.size ? Object.values(marchesOn(server)) : [])
    if (elements.has(cellKey(target.x, target.y))) known.marches.delete(`${TREASURE}:${key}`);
}

export function sendSite(server: GameServer, key: number, end = 0): void {
  const site = siteAt(server, { x: Math.floor(key / 1000), y: key % 1000 });
  const record = site ? siteRecord(key, site) : goneRecord(key);
  const element = end ? { ...record, battleTime: Math.round(end * 1000) } : record;
  afterSuccess(() => newsOf(server).elements.set(key, element));
}

/** Milliseconds between two rounds of news: a crowd gives orders all the time, and each round goes to everybody. */
const ROUND = 250;
const nextRound = new WeakMap<GameServer, number>();

/** What has changed since the last time goes to all who look at the map, and to the owners of marches. */
export function spreadNews(server: GameServer): void {
  const known = news.get(server);
  if (!known || (!known.marches.size && !known.elements.size)) return;
  const wait = (nextRound.get(server) ?? 0) - performance.now();
  if (wait > 0) {
    // Whoever comes first after the pause brings the news of all.
    if (!known.timer) known.timer = setTimeout(spreadNews, wait + 1, server).unref();
    return;
  }
  clearTimeout(known.timer);
  nextRound.set(server, performance.now() + ROUND);
  news.delete(server);
  forgetWritten(server, known);
  const lines = [...server.everyone].filter(({ player }) => player);
  const marches = [...known.marches.values()];
  const together = marches.filter(({ isAlone }) => !isAlone);
  for (const map of MAPS) tellMarches(server, lines, map, together);
  // Clients let a cart roll on by themselves after its fight, but only when they hear of it alone.
  for (const march of marches) if (march.isAlone) tellMarches(server, lines, march.map, [march]);
  tellElements(server, lines, [...known.elements.values()]);
}

function tellMarches(server: GameServer, lines: Connection[], map: number, all: MarchNews[]): void {
  const marches = all.filter((march) => march.map === map);
  if (!marches.length) return;
  const name = map
    ? 'ProtoFactionKing_FactionKingReturnMarchRouteStatusReq'
    : 'ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq';
  const index = map && mapIndex(server, map);
  const watching = lines.filter(({ player }) => isWatching(player, map));
  server.pushTo(watching, name, { marchRouteInfos: marches, factionKingAreaIndex: index });
  for (const line of lines) {
    // Everybody may hunt the beast, wherever he is.
    const own = marches.filter(({ owner, heroUidStr }) => owner === line.player!.uid || heroUidStr === BOSS_KEY);
    if (own.length && !isWatching(line.player, map))
      line.push(name, { marchRouteInfos: own, factionKingAreaIndex: index });
  }
}

/** One whose fight is still shown stands alone: it takes effect when the fight is over. */
function tellElements(server: GameServer, lines: Connection[], elements: WireElement[]): void {
  const watching = lines.filter(({ player }) => isWatching(player, TREASURE));
  const tell = (destinationInfo: WireElement[]) =>
    server.pushTo(watching, 'ProtoQinHuangTreasure_TreasureGetQinHuangTreasureInfoReq', { destinationInfo });
  for (const element of elements) if (element.battleTime) tell([element]);
  const settled = elements.filter(({ battleTime }) => !battleTime);
  if (settled.length) tell(settled);
}

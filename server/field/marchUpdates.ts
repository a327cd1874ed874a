import { cellOfKey } from '../../src/fieldmap/grid';
import { BOSS_KEY, MarchStatus } from '../../src/fieldmap/rules';
import { afterSuccess } from '../core/atOnce';
import type { Connection } from '../core/Connection';
import type { GameServer } from '../core/GameServer';
import { TREASURE } from './land';
import { changesForSpeed, type March } from './March';
import { type WireMarch } from './marchRecord';
import { siteAt } from './sites';
import { goneRecord, siteRecord, type WireElement } from './siteRecords';
import { mapIndex } from './warState';
import { isWatching } from './fieldWatchers';
import { MAPS, changeableMarches } from './marches';
import { recordOf, forgetEncoded } from './marchesForClients';

// Changes of marches and sites. `saveMarch` and `removeMarch` change a march and queue its new record for clients,
// `sendSite` queues that of a site. After each request and each second, `sendUpdates` sends all queued records
// together.

interface MarchUpdate {
  record: WireMarch;
  map: number;
  /** Uid of the player who has sent the march. */
  owner: number;
  /**
   * The march is a cart in a fight, and its record needs a message of its own. Otherwise clients would not let the cart
   * move on after the fight.
   */
  isAlone: boolean;
}

export interface Updates {
  /** Changed marches by map and key of the march. */
  marches: Map<string, MarchUpdate>;
  /** Changed sites by the key of their cell. */
  sites: Map<number, WireElement>;
  /** Set while `sendUpdates` must wait for `nextUpdate`. It then runs again. */
  timer?: NodeJS.Timeout;
}

/** Changes since the last update that was sent. */
const pendingUpdates = new WeakMap<GameServer, Updates>();

const updatesOf = (server: GameServer): Updates => {
  const updates = pendingUpdates.get(server) ?? { marches: new Map(), sites: new Map() };
  pendingUpdates.set(server, updates);
  return updates;
};

// Changes

/** Changes a march or puts a new one on the map, and sends it to clients with the next update. */
export function saveMarch(server: GameServer, march: March, changes: Partial<March> = {}): March {
  const all = changeableMarches(server, march);
  const changesOnTheWay = changes.speed ? changesForSpeed(march, changes.speed, server.now) : {};
  all[march.key] = Object.assign(march, changesOnTheWay, changes);
  queueMarch(server, march, recordOf(server, march));
  return march;
}

/** `bloodVolumeData` of a dead beast: a single member without health. */
const NO_HEALTH = '1,0,0';

/** Takes a march off the map. Clients receive a last record, and show its owner what the march has brought home. */
export function removeMarch(server: GameServer, march: March): void {
  delete changeableMarches(server, march)[march.key];
  const isDeadBeast = march.beast && !march.team[0].health;
  queueMarch(server, march, {
    playerUid: march.leader.uid,
    heroUidStr: march.key,
    marchingStatus: MarchStatus.GONE,
    ...(isDeadBeast && { bloodVolumeData: NO_HEALTH }),
    resourceIdStr: itemsOf(march.goods),
  });
}

/** Adds the new record of a march to the next update. Nothing is sent if the present request fails. */
function queueMarch(server: GameServer, { map, key, leader, cart }: March, record: WireMarch): void {
  const isAlone = !!cart && record.marchingStatus === MarchStatus.FIGHTS;
  afterSuccess(() => updatesOf(server).marches.set(`${map}:${key}`, { record, map, owner: leader.uid, isAlone }));
}

/** The item ids in a reward text "type:id:count,…", separated by commas. */
const itemsOf = (goods: string): string =>
  goods
    .split(',')
    .map((reward) => reward.split(':')[1])
    .filter(Boolean)
    .join(',');

/** Adds what a march has just won to its next update. Clients show it above the march, once. */
export function showSpoils(server: GameServer, { map, key }: March, goods: string): void {
  afterSuccess(() => {
    const update = updatesOf(server).marches.get(`${map}:${key}`);
    if (update) update.record.factionKingAchieveItemStr = goods;
  });
}

/** Sends the current state of a site. `fightEnd` is when the fight that has changed it is over, in server seconds. */
export function sendSite(server: GameServer, key: number, fightEnd = 0): void {
  const site = siteAt(server, cellOfKey(key));
  const record = site ? siteRecord(key, site) : goneRecord(key);
  const update = fightEnd ? { ...record, battleTime: Math.round(fightEnd * 1000) } : record;
  afterSuccess(() => updatesOf(server).sites.set(key, update));
}

// Messages

/** When the next update may be sent, as a value of `performance.now`. */
const nextUpdate = new WeakMap<GameServer, number>();

/** Shortest time between two updates: marches change all the time, and each update goes to many players. */
const MILLISECONDS_BETWEEN_UPDATES = 250;

/**
 * Sends what has changed since the last update, to the players who have the map open and to the owners of the marches.
 * Called after each request and each second. If that is too soon, it calls itself again by a timer.
 */
export function sendUpdates(server: GameServer): void {
  const updates = pendingUpdates.get(server);
  const hasChanges = updates && (updates.marches.size || updates.sites.size);
  if (!hasChanges) return;
  const wait = (nextUpdate.get(server) ?? 0) - performance.now();
  if (wait > 0) {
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
  for (const march of marches) if (march.isAlone) sendMarches(server, connections, march.map, [march]);
  sendSites(server, connections, [...updates.sites.values()]);
}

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
  const recordsOf = (some: MarchUpdate[]) => some.map(({ record }) => record);
  server.pushTo(watching, name, { marchRouteInfos: recordsOf(marches), factionKingAreaIndex });
  for (const connection of connections) {
    if (isWatching(connection.player, map)) continue;
    // Every player may attack the beast from anywhere, so all receive it.
    const ownMarches = marches.filter(
      ({ owner, record }) => owner === connection.player!.uid || record.heroUidStr === BOSS_KEY,
    );
    if (ownMarches.length) connection.push(name, { marchRouteInfos: recordsOf(ownMarches), factionKingAreaIndex });
  }
}

/**
 * Sends changed sites to the players who have the treasure map open. A site whose fight is still shown is sent in a
 * message of its own: clients apply that message only after the fight.
 */
function sendSites(server: GameServer, connections: Connection[], sites: WireElement[]): void {
  const watching = connections.filter(({ player }) => isWatching(player, TREASURE));
  const send = (destinationInfo: WireElement[]) =>
    server.pushTo(watching, 'ProtoQinHuangTreasure_TreasureGetQinHuangTreasureInfoReq', { destinationInfo });
  for (const site of sites) if (site.battleTime) send([site]);
  const withoutFight = sites.filter(({ battleTime }) => !battleTime);
  if (withoutFight.length) send(withoutFight);
}

import { cellKey } from '../../src/fieldmap/grid';
import { ElementType, MarchStatus } from '../../src/fieldmap/rules';
import { encode } from '../../src/proto/codec';
import type { GameServer } from '../core/GameServer';
import { TREASURE } from './land';
import { isMoving, type March } from './March';
import { marchRecord, type WireMarch } from './marchRecord';
import { siteAt } from './sites';
import { siteRecord, type WireElement } from './siteRecords';
import { phases, warOf } from './warState';
import { marchesOn, marchByKey } from './marches';
import type { Updates } from './marchUpdates';

// Marches as clients receive them, with the site at their target. The list of all marches of a map is the same for all
// players, so it is encoded only once.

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
  const isHome = status === MarchStatus.RETURNS;
  return { destinationCoordinateInfo: { X: cell.x, Y: cell.y }, elementType: isHome ? ElementType.START_AREA : 0 };
}

/** How clients receive the bearer of the king war's grail while he stands still. */
function bearerForClients(server: GameServer, march: March): March {
  if (isMoving(march)) return march;
  // Clients show the time until the fighting ends, unless the bearer is in a fight.
  const until = march.status === MarchStatus.STATIONED ? phases(warOf(server, march.map)).fightEnds : march.until;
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
export function forgetEncoded(server: GameServer, { marches, sites }: Updates): void {
  const encoded = encodedMarches.get(server);
  if (!encoded) return;
  encoded.lists.clear();
  for (const key of marches.keys()) encoded.marches.delete(key);
  if (!sites.size) return;
  for (const { key, target } of Object.values(marchesOn(server)))
    if (sites.has(cellKey(target.x, target.y))) encoded.marches.delete(`${TREASURE}:${key}`);
}

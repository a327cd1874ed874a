import { cellOfKey } from '../../src/fieldmap/grid';
import { type Rows, setPlot } from '../../src/fieldmap/plots/plotRows';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { GameServer } from '../core/GameServer';
import { TREASURE } from './land';
import { sendToWatchers } from './fieldWatchers';
import { territoryOf, type Territory, rowsOf } from './territories';

// What clients receive about the plots of a realm. Players who look at the map receive all of them. Each player also
// receives those that he has taken himself.

type WirePlots = Init<Messages['ProtoQinHuangTreasure.OccupySpaceInfo']>;

/** The plots of a territory that were not conquered from another realm. */
function permanentPlots(territory: Territory): Rows {
  const rows: Rows = new Map([...rowsOf(territory)].map(([y, words]) => [y, [...words]]));
  for (const key of Object.keys(territory.until ?? {})) {
    const { x, y } = cellOfKey(Number(key));
    setPlot(rows, x, y, false);
  }
  return rows;
}

/**
 * The plots of a realm for clients: permanent ones by rows, and conquered ones apart, with the time at which they
 * become free. `lost` are keys of conquered plots that the realm has just lost.
 */
export function plotsOf(server: GameServer, realm: number, lost: readonly string[] = []): WirePlots {
  const territory = territoryOf(server, realm);
  // Clients remove plots with the time 0.
  const lostPlots = Object.fromEntries(lost.map((key) => [key, 0]));
  const endByPlot = { ...lostPlots, ...territory.until };
  const conqueredPlots = Object.entries(endByPlot).map(([key, end]) => {
    const { x, y } = cellOfKey(Number(key));
    return [`${x}_${y}`, Math.round(end * 1000)];
  });
  return {
    ...plotRecord(realm, territory, permanentPlots(territory)),
    occupyTemporaryCoordinateInfoMap: Object.fromEntries(conqueredPlots),
  };
}

const plotRecord = (serverId: number, { changed }: Territory, rows: Rows): WirePlots => ({
  serverId,
  forceTime: Math.round(changed * 1000),
  occupySpaceInfoMap: Object.fromEntries([...rows].map(([y, x]) => [y, { x }])),
});

/** The plots of a realm that one player has taken. */
export function plotsTakenBy(server: GameServer, realm: number, uid: number): WirePlots {
  const rows: Rows = new Map();
  const territory = territoryOf(server, realm);
  for (const [key, taker] of Object.entries(territory.takers)) {
    const { x, y } = cellOfKey(Number(key));
    if (taker === uid) setPlot(rows, x, y, true);
  }
  return plotRecord(realm, territory, rows);
}

/** Sends each of these players the plots that he has taken himself, since he can give up only these. */
export function sendTakenPlots(server: GameServer, realm: number, uids: ReadonlySet<number>): void {
  for (const connection of server.everyone) {
    const uid = connection.player?.uid;
    if (uid && uids.has(uid))
      connection.push('ProtoQinHuangTreasure_TreasureGetPlayerOccupySpaceInfoReq', {
        treasureOccupySpaceInfo: [plotsTakenBy(server, realm, uid)],
      });
  }
}

export function sendPlots(server: GameServer, realm: number, lost: readonly string[] = []): void {
  const plots = plotsOf(server, realm, lost);
  sendToWatchers(server, [TREASURE], 'ProtoQinHuangTreasure_TreasureUpdateOccupySpaceReq', plots);
}

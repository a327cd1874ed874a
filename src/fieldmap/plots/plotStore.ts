import type { Messages } from '../../generated/proto/messages';
import { num } from '../../core/num';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import type { Rows } from './plotRows';
import { cellOfText } from '../grid';
import { storeOf } from '../shownMap';

// The plots of all servers on the treasure map, as the server has sent them. `setOccupySpaceInfo` receives all plots when
// the player enters the map, `UpDateOccupySpaceInfo` each later change, and `setPlayerPlots` those that the player has
// taken himself.
//
// A permanent plot is stored as a bit in its row (`Rows`), a temporary one with the time at which it ends. `plots.ts`
// says who holds a plot, and whether the player can take it or give it up.

type PlotRecord = Pick<
  Messages['ProtoQinHuangTreasure.OccupySpaceInfo'],
  'serverId' | 'forceTime' | 'occupySpaceInfoMap' | 'occupyTemporaryCoordinateInfoMap'
>;
/** End times of temporary plots in server milliseconds, by row and column. */
export type Temporary = Map<number, Map<number, number>>;

/** Permanent plots, by server. */
export const OccupySpaceInfoMap = new Map<number, Rows>();
/** Temporary plots, by server. */
export const OccupyTemporarySpaceInfoMap = new Map<number, Temporary>();
/** When the plots of a server have last changed, by server. */
export const OccupySpaceTimeMap = new Map<number, number>();

export const rowsOf = (server: number): Rows => OccupySpaceInfoMap.get(server) ?? new Map();
export const temporaryOf = (server: number): Temporary => OccupyTemporarySpaceInfoMap.get(server) ?? new Map();

/**
 * Stores the plots of a server. The record contains whole rows of permanent plots as bits (see `Rows`), and the end
 * times of temporary plots by "column_row".
 */
function storePlots(record: PlotRecord): void {
  const { serverId: server } = record;
  OccupySpaceTimeMap.set(server, num(record.forceTime));
  const permanent = storeOf(OccupySpaceInfoMap, server, () => new Map());
  for (const [row, { x: columnBits }] of Object.entries(record.occupySpaceInfoMap))
    permanent.set(Number(row), [...columnBits]);
  const temporary = storeOf(OccupyTemporarySpaceInfoMap, server, () => new Map());
  for (const [cell, endTime] of Object.entries(record.occupyTemporaryCoordinateInfoMap)) {
    const { x, y } = cellOfText(cell, '_');
    storeOf(temporary, y, () => new Map()).set(x, num(endTime));
  }
}

const notifyPlotsChanged = (server: number): boolean =>
  GameEventManager.event(GameEventType.RMAP_OCCUPIED_UPDATA, [server]);

/**
 * Stores all records before notifying listeners. Otherwise the plots of a server whose record comes later would look
 * lost.
 */
export function setOccupySpaceInfo(records: readonly PlotRecord[]): void {
  for (const record of records) storePlots(record);
  for (const { serverId } of records) notifyPlotsChanged(serverId);
  if (!records.length) notifyPlotsChanged(-1);
}

/** Stores changed plots of a server. An end time of 0 means that a temporary plot has been removed. */
export function UpDateOccupySpaceInfo(record: PlotRecord): void {
  storePlots(record);
  const temporary = temporaryOf(record.serverId);
  for (const [cell, endTime] of Object.entries(record.occupyTemporaryCoordinateInfoMap)) {
    const { x, y } = cellOfText(cell, '_');
    if (num(endTime) <= 0) temporary.get(y)?.delete(x);
  }
  notifyPlotsChanged(record.serverId);
}

/** Plots that this player has taken himself, without those of other players of his server. */
export const takenByPlayer: Rows = new Map();

export function setPlayerPlots(records: readonly Pick<PlotRecord, 'occupySpaceInfoMap'>[]): void {
  takenByPlayer.clear();
  for (const { occupySpaceInfoMap: rows } of records)
    for (const [row, { x: columnBits }] of Object.entries(rows)) takenByPlayer.set(Number(row), [...columnBits]);
}

/** Removes the plots of all servers. */
export function clearPlots(): void {
  for (const store of [OccupySpaceInfoMap, OccupyTemporarySpaceInfoMap, OccupySpaceTimeMap]) store.clear();
  takenByPlayer.clear();
}

import { type Rows } from '../../src/fieldmap/plots/plotRows';
import type { GameServer } from '../core/GameServer';

// The saved plots (map cells) of each realm. `plots` has the rules by which realms win and lose them.

export interface Territory {
  /** The plots (map cells) that a realm owns: each row is a list of 32-bit words, with a bit for each column. */
  rows: Record<string, number[]>;
  /** Uid of the player who took the plot, by cell key. */
  takers: Record<string, number>;
  /** When plots that were taken from other realms become free, by cell key. */
  until?: Record<string, number>;
  changed: number;
}

export const noTerritories = (): Record<string, Territory> => ({});
const territories = (server: GameServer) => server.world.slice('plots', noTerritories);

export const territoryOf = (server: GameServer, realm: number): Territory =>
  (territories(server)[realm] ??= { rows: {}, takers: {}, changed: 0 });

export const rowsOf = ({ rows }: Territory): Rows =>
  new Map(Object.entries(rows).map(([y, words]) => [Number(y), words]));

export const plotRowsOf = (server: GameServer, realm: number): Rows => rowsOf(territoryOf(server, realm));

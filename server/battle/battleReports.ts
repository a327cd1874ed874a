import type { BattleSetup } from '../../src/battle/sim/types';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';

/** Number of battles that are kept. A new one replaces the oldest. */
const KEPT = 2000;
/** Number of battles that are kept in each separate list. */
export const KEPT_APART = 20;

interface Kept {
  id: number;
  setup: BattleSetup | null;
}

const countName = (shelf: string) => `battleReports${shelf}`;
const noneYet = () => ({ last: 0 });
const placeName = (shelf: string, id: number) => `battle${shelf}${id % (shelf ? KEPT_APART : KEPT)}`;
const empty = (): Kept => ({ id: 0, setup: null });

function keepOn(server: GameServer, shelf: string, setup: BattleSetup): number {
  const id = ++server.world.slice(countName(shelf), noneYet).last;
  Object.assign(server.world.slice(placeName(shelf, id), empty), { id, setup });
  return id;
}

/** Keeps a battle for replay and returns its report id. */
export const keepBattle = (server: GameServer, setup: BattleSetup): number => keepOn(server, '', setup);

/**
 * Keeps a battle in a separate list, for types that are fought so often that they would push out all other battles.
 * Returns the report id.
 */
export const keepApart = (server: GameServer, shelf: string, setup: BattleSetup): string =>
  `${keepOn(server, shelf, setup)}_${shelf}`;

/** Returns null if newer battles have replaced this one. */
function keptBattle({ world }: GameServer, shelf: string, id: number): BattleSetup | null {
  if (!Number.isInteger(id) || !world.has(placeName(shelf, id))) return null;
  const kept = world.look(placeName(shelf, id), empty);
  return kept.id === id ? (kept.setup as BattleSetup) : null;
}

on('ProtoCampaign_CampaignViewReportReq', ({ reportId }, { server }) => {
  // The id of a separate list contains its name. Some clients also append a battle type to ordinary ids: "77_210".
  const [id, kind = ''] = reportId.split('_');
  const battle = keptBattle(server, server.world.has(countName(kind)) ? kind : '', Number(id));
  need(battle);
  return battle;
});

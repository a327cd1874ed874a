import type { BattleSetup } from '../../src/battle/sim/types';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';

// Battles that players can watch again. Only the newest are kept.

/** Number of battles in the common list of replays. A new battle replaces the oldest one. */
const MOST_KEPT = 2000;
/** Number of battles in each separate list of replays, see `keepApart`. */
export const MOST_KEPT_APART = 20;

interface Kept {
  id: number;
  setup: BattleSetup | null;
}

const counterName = (listName: string) => `battleReports${listName}`;
const noReports = () => ({ last: 0 });
const slotName = (listName: string, id: number) => `battle${listName}${id % (listName ? MOST_KEPT_APART : MOST_KEPT)}`;
const noReport = (): Kept => ({ id: 0, setup: null });

function keepInList(server: GameServer, listName: string, setup: BattleSetup): number {
  const id = ++server.world.slice(counterName(listName), noReports).last;
  Object.assign(server.world.slice(slotName(listName, id), noReport), { id, setup });
  return id;
}

/** Keeps a battle for replay and returns its report id. */
export const keepBattle = (server: GameServer, setup: BattleSetup): number => keepInList(server, '', setup);

/**
 * Keeps a battle in a separate list, for types that are fought so often that they would push out all other battles.
 * Returns the report id.
 */
export const keepApart = (server: GameServer, listName: string, setup: BattleSetup): string =>
  `${keepInList(server, listName, setup)}_${listName}`;

/** Returns null if newer battles have replaced this one. */
function keptBattle({ world }: GameServer, listName: string, id: number): BattleSetup | null {
  if (!Number.isInteger(id) || !world.has(slotName(listName, id))) return null;
  const kept = world.look(slotName(listName, id), noReport);
  return kept.id === id ? (kept.setup as BattleSetup) : null;
}

on('ProtoCampaign_CampaignViewReportReq', ({ reportId }, { server }) => {
  // The id of a separate list contains its name. Some clients also append a battle type to ordinary ids: "77_210".
  const [id, kind = ''] = reportId.split('_');
  const battle = keptBattle(server, server.world.has(counterName(kind)) ? kind : '', Number(id));
  need(battle);
  return battle;
});

import type { BattleSetup } from '../../src/battle/sim/types';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';

/** Later ones take the place of the oldest. */
const KEPT = 2000;

interface Kept {
  id: number;
  setup: BattleSetup | null;
}

const shelf = (server: GameServer, id: number) =>
  server.world.slice<Kept>(`battle${id % KEPT}`, () => ({ id: 0, setup: null }));

/** Keeps a battle, so that everybody can watch it again by the number that this gives. */
export function keepBattle(server: GameServer, setup: BattleSetup): number {
  const reports = server.world.slice('battleReports', () => ({ last: 0 }));
  const id = ++reports.last;
  Object.assign(shelf(server, id), { id, setup });
  return id;
}

/** Nothing when it was too long ago. */
function keptBattle(server: GameServer, id: number): BattleSetup | null {
  const reports = server.world.slice('battleReports', () => ({ last: 0 }));
  if (!(id > reports.last - KEPT && id <= reports.last)) return null;
  const kept = shelf(server, id);
  return kept.id === id ? kept.setup : null;
}

on('ProtoCampaign_CampaignViewReportReq', ({ reportId }, { server }) => {
  // Some clients add the kind of battle: "77_210".
  const battle = keptBattle(server, Number(reportId.split('_')[0]));
  need(battle);
  return battle;
});

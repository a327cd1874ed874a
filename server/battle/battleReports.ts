import type { BattleSetup } from '../../src/battle/sim/types';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';

/** Later ones take the place of the oldest. */
const KEPT = 2000;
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

/** Keeps a battle, so that everybody can watch it again by the number that this gives. */
export const keepBattle = (server: GameServer, setup: BattleSetup): number => keepOn(server, '', setup);

/** For fights that are so many that they would drive out all others: the last ones stay on a shelf of their own. */
export const keepApart = (server: GameServer, shelf: string, setup: BattleSetup): string =>
  `${keepOn(server, shelf, setup)}_${shelf}`;

/** Nothing when it was too long ago. */
function keptBattle({ world }: GameServer, shelf: string, id: number): BattleSetup | null {
  if (!Number.isInteger(id) || !world.has(placeName(shelf, id))) return null;
  const kept = world.look(placeName(shelf, id), empty);
  return kept.id === id ? (kept.setup as BattleSetup) : null;
}

on('ProtoCampaign_CampaignViewReportReq', ({ reportId }, { server }) => {
  // Some clients add the kind of battle: "77_210".
  const [id, kind = ''] = reportId.split('_');
  const battle = keptBattle(server, server.world.has(countName(kind)) ? kind : '', Number(id));
  need(battle);
  return battle;
});

import type { GameServer } from '../GameServer';
import { FIRST_LORD } from './lords';

// The lords of a new world found its first legions, one after the other.

const FIRST_LEGIONS = 12;
const LEAST_LORDS = 12;
const MOST_FOUNDERS = 18;

export const founding = ({ world }: Pick<GameServer, 'world'>) => world.slice('lordLegions', () => ({ founded: 0 }));

/** Who founds the next one; nobody when all are there. */
export function nextFounders(server: Pick<GameServer, 'world' | 'lords'>): number[] {
  const { founded } = founding(server);
  const size = Math.min(MOST_FOUNDERS, Math.floor(server.lords / 3));
  if (server.lords < LEAST_LORDS || founded === FIRST_LEGIONS || (founded + 1) * size > server.lords) return [];
  return Array.from({ length: size - (founded % 5) }, (_, i) => FIRST_LORD + founded * size + i);
}

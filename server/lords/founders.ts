import type { GameServer } from '../core/GameServer';
import { FIRST_LORD } from '../core/uids';

// The lords of a new world found its first legions, one after the other.

/** Name, tag and notice. */
export const FIRST_LEGIONS = [
  ['Wolfguard', 'WLF', 'We march at dawn. Bring bread.'],
  ['SilverOath', 'OTH', 'Our word holds. Help whoever builds, and you will be helped.'],
  ['Stormwatch', 'STM', 'The pass is ours as long as we stand together.'],
  ['Redbanner', 'RED', 'Newcomers are welcome. Ask what you do not know.'],
  ['Ravenhall', 'RVN', 'Give to the skills every day. It costs little and lasts long.'],
  ['IronTide', 'TID', 'Strong lords wanted for the wars to come.'],
  ['Greenmantle', 'GRN', 'We grow slowly, but we grow.'],
  ['Sunspears', 'SUN', 'First to the walls, last at the table.'],
  ['NightRiders', 'NGT', 'We wake when others sleep.'],
  ['Goldenroad', 'GLD', 'Trade first, war second.'],
  ['Frostborn', 'FRS', 'Cold hands, warm halls.'],
  ['Lionheart', 'LNH', 'No lord of ours stands alone.'],
];
const LEAST_LORDS = 12;
const MOST_FOUNDERS = 18;

export const founding = ({ world }: Pick<GameServer, 'world'>) => world.slice('lordLegions', () => ({ founded: 0 }));

/** Who founds the next one; nobody when all are there. */
export function nextFounders(server: Pick<GameServer, 'world' | 'lords'>): number[] {
  const { founded } = founding(server);
  const size = Math.min(MOST_FOUNDERS, Math.floor(server.lords / 3));
  if (server.lords < LEAST_LORDS || founded === FIRST_LEGIONS.length || (founded + 1) * size > server.lords) return [];
  return Array.from({ length: size - (founded % 5) }, (_, i) => FIRST_LORD + founded * size + i);
}

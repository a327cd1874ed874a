import type { GameServer } from '../core/GameServer';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { translate } from '../core/translation';

// The lords of a new world found its first legions, one after the other.

/** Name, tag and notice. */
export const FIRST_LEGIONS = [
  ['Wolfguard', 'WLF', translate('We march at dawn. Bring bread.')],
  ['SilverOath', 'OTH', translate('Our word holds. Help whoever builds, and you will be helped.')],
  ['Stormwatch', 'STM', translate('The pass is ours as long as we stand together.')],
  ['Redbanner', 'RED', translate('Newcomers are welcome. Ask what you do not know.')],
  ['Ravenhall', 'RVN', translate('Give to the skills every day. It costs little and lasts long.')],
  ['IronTide', 'TID', translate('Strong lords wanted for the wars to come.')],
  ['Greenmantle', 'GRN', translate('We grow slowly, but we grow.')],
  ['Sunspears', 'SUN', translate('First to the walls, last at the table.')],
  ['NightRiders', 'NGT', translate('We wake when others sleep.')],
  ['Goldenroad', 'GLD', translate('Trade first, war second.')],
  ['Frostborn', 'FRS', translate('Cold hands, warm halls.')],
  ['Lionheart', 'LNH', translate('No lord of ours stands alone.')],
];
const BEGINNINGS = [
  'Wolf',
  'Silver',
  'Storm',
  'Red',
  'Raven',
  'Iron',
  'Green',
  'Sun',
  'Night',
  'Golden',
  'Frost',
  'Lion',
  'Hawk',
  'Stone',
  'Dawn',
  'Winter',
  'Amber',
];
const ENDS = [
  'guard',
  'oath',
  'watch',
  'banner',
  'hall',
  'tide',
  'mantle',
  'spears',
  'riders',
  'road',
  'born',
  'heart',
  'keep',
  'wind',
  'song',
  'lance',
  'crown',
];

/** In new pairs; as many as 2000 lords can found. */
export const LATER_NAMES = ENDS.flatMap((_end, shift) =>
  shift ? BEGINNINGS.map((name, i) => name + ENDS[(i + shift) % ENDS.length]) : [],
);

const LEAST_LORDS = 12;
const MOST_FOUNDERS = 18;

export const foundedLegionsOf = ({ world }: Pick<GameServer, 'world'>) =>
  world.slice('lordLegions', () => ({ founded: 0 }));

/** Who founds the next one; nobody when all are there. */
export function nextFounders(server: Pick<GameServer, 'world' | 'lords'>): number[] {
  const { founded } = foundedLegionsOf(server);
  const size = Math.min(MOST_FOUNDERS, Math.floor(server.lords / 3));
  if (server.lords < LEAST_LORDS || founded === FIRST_LEGIONS.length || (founded + 1) * size > server.lords) return [];
  return Array.from({ length: size - (founded % 5) }, (_, i) => FIRST_COMPUTER_PLAYER + founded * size + i);
}

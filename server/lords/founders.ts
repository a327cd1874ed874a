import type { GameServer } from '../core/GameServer';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { translate } from '../core/translation';

// Computer players of a new world found its first legions, one after the other.

/** Name, tag and notice of each legion. */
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
const FIRST_PARTS = [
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
const LAST_PARTS = [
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

/** Names for later legions, which combine the parts in new pairs. There are enough for 2000 computer players. */
export const LATER_NAMES = LAST_PARTS.flatMap((_end, shift) =>
  shift ? FIRST_PARTS.map((name, i) => name + LAST_PARTS[(i + shift) % LAST_PARTS.length]) : [],
);

const MIN_COMPUTER_PLAYERS = 12;
const MOST_FOUNDERS = 18;

export const foundedLegionsOf = ({ world }: Pick<GameServer, 'world'>) =>
  world.slice('lordLegions', () => ({ founded: 0 }));

/** Uids of the computer players who found the next legion. Empty when all legions are founded. */
export function nextFounders(server: Pick<GameServer, 'world' | 'computerPlayers'>): number[] {
  const { founded } = foundedLegionsOf(server);
  const size = Math.min(MOST_FOUNDERS, Math.floor(server.computerPlayers / 3));
  if (
    server.computerPlayers < MIN_COMPUTER_PLAYERS ||
    founded === FIRST_LEGIONS.length ||
    (founded + 1) * size > server.computerPlayers
  )
    return [];
  return Array.from({ length: size - (founded % 5) }, (_, i) => FIRST_COMPUTER_PLAYER + founded * size + i);
}

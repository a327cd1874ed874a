import { Setting } from '../../src/core/settings';
import { setting } from './tables';
import { translate } from './translation';

// The four servers of a season. All but this one are simulated.

interface Rival {
  name: string;
  /** Strength of the server's players compared with those of this server: 1 means equally strong. */
  strength: number;
}

/** Number of this server among the four of a season. */
const THIS_SERVER = 1;
/** The four servers of a season by number. All but this one are simulated. */
export const RIVALS: Record<number, Rival> = {
  1: { name: translate('Riverlands'), strength: 1 },
  2: { name: translate('Highmoor'), strength: 1.2 },
  3: { name: translate('Saltcoast'), strength: 0.9 },
  4: { name: translate('Ashvale'), strength: 0.7 },
};

/** The flag of a server as "flag:sign:colour", for reports and the maps of the wars. */
export function flagOf(realm: number): string {
  const flags = setting(Setting.SERVER_FLAGS).split(',');
  const isThisServer = realm === THIS_SERVER;
  return isThisServer ? flags[flags.length - 1] : flags[realm - 1];
}

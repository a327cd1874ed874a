import { goToCity } from '../worldmap/goToCity';
import * as affairs from './affairs';
import * as allLegions from './allLegions';
import * as crusadeRequests from './crusadeRequests';
import * as crusades from './crusades';
import * as legionCities from './legionCities';
import * as legionNames from './legionNames';
import * as legionTasks from './legionTasks';
import * as legionTroops from './legionTroops';
import * as ownLegion from './ownLegion';
import * as posts from './posts';

/** Requests and replies of the player's legion, and functions for names and flags of all legions. */
export const LegionLogic = {
  ...allLegions,
  ...legionNames,
  ...ownLegion,
  ...posts,
  ...affairs,
  ...legionTroops,
  ...legionCities,
  jumpJHCity: goToCity,
  ...legionTasks,
  ...crusades,
  ...crusadeRequests,
};

import { goToCity } from '../worldmap/goToCity';
import * as affairs from './affairs';
import * as allLegions from './allLegions';
import * as crusadeRequests from './crusadeRequests';
import * as crusades from './crusades';
import * as gifts from './gifts';
import * as growthRequests from './growthRequests';
import * as help from './help';
import * as joining from './joining';
import * as legionCities from './legionCities';
import * as legionDots from './legionDots';
import * as legionNames from './legionNames';
import * as legionTasks from './legionTasks';
import * as legionTroops from './legionTroops';
import * as levies from './levies';
import * as members from './members';
import * as ownLegion from './ownLegion';
import * as personMissionRequests from './personMissionRequests';
import * as posts from './posts';
import * as prestigeRequests from './prestigeRequests';
import * as raceRequests from './raceRequests';
import * as recruitment from './recruitment';
import * as wheelRequests from './wheelRequests';

/** Requests and replies of the player's legion, and functions for names and flags of all legions. */
export const LegionLogic = {
  ...allLegions,
  ...legionNames,
  ...ownLegion,
  ...members,
  ...legionDots,
  ...joining,
  ...recruitment,
  ...posts,
  ...affairs,
  ...gifts,
  ...help,
  ...growthRequests,
  ...legionTroops,
  ...legionCities,
  ...levies,
  jumpJHCity: goToCity,
  ...legionTasks,
  ...personMissionRequests,
  ...prestigeRequests,
  ...raceRequests,
  ...wheelRequests,
  ...crusades,
  ...crusadeRequests,
};

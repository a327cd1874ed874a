import * as buffAdding from './buffAdding';
import * as buffEffects from './buffEffects';
import * as buffEvents from './buffEvents';
import * as buffQueries from './buffQueries';
import * as buffRefusal from './buffRefusal';
import * as buffRemoval from './buffRemoval';
import * as buffTicks from './buffTicks';

/** The rules of buffs, which change the attributes, hits, heals and actions of the units that have them. */
export const BattleBuffLogic = {
  ...buffAdding,
  ...buffRefusal,
  ...buffRemoval,
  ...buffTicks,
  ...buffEffects,
  ...buffEvents,
  ...buffQueries,
};

import * as battleStatistics from './battleStatistics';
import * as battleTitle from './battleTitle';
import * as connectCombos from './connectCombos';
import * as leaveBattle from './leaveBattle';
import * as preloading from './preloading';
import * as screenPlaces from './screenPlaces';
import * as speedAndSkipping from './speedAndSkipping';

/** Functions that the battle's screens share with other features. */
export const BattleViewLogic = {
  ...preloading,
  ...battleTitle,
  ...leaveBattle,
  ...battleStatistics,
  ...connectCombos,
  ...speedAndSkipping,
  ...screenPlaces,
};

export { DemonArmy } from './DemonArmy';
export { DemonArmyDescription } from './DemonArmyDescription';

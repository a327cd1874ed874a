import { ComPublicData } from '../../core/ComPublicData';

/** What to search for on the field map, and from where. */
export class RMapExploreParam extends ComPublicData {
  /** Key of the march from which the search starts; '' for the start area. */
  heroUIdsStr = '';
  /** Whether the suggested kind stays marked after a search. */
  IsContinued = false;
  IsSeleteMon = false;
  /** Levels of the monsters that drop the item, separated by "_"; "-1" for every level. */
  monsterLvS = '';
  itemId = '';
}

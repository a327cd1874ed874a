import { ComPublicData } from '../../core/ComPublicData';

/** What is looked for on the wide land, and from where. */
export class RMapExploreParam extends ComPublicData {
  /** The march that the search starts from; none for the start area. */
  heroUIdsStr = '';
  /** The suggested kind stays marked from search to search. */
  IsContinued = false;
  IsSeleteMon = false;
  /** "-1" for every level, else levels of monsters that drop the item. */
  monsterLvS = '';
  itemId = '';
}

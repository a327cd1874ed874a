import { ComPublicData } from '../../core/ComPublicData';

/** Parameters of the window that chooses a team for a battle. */
export class XBSelectTeamData extends ComPublicData {
  /** Id of the map row. */
  tempId = 0;
  /** Column of the enemies in this row. */
  colId = 0;
  /** Group of the enemies. */
  batId = 0;
}

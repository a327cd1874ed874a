import { ComPublicData } from '../../core/ComPublicData';

/** Parameters of the window that chooses a team for a battle. */
export class XBSelectTeamData extends ComPublicData {
  /** Id of the map row, column in it, and group of the enemies. */
  tempId = 0;
  colId = 0;
  batId = 0;
}

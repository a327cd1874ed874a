import { ComPublicData } from '../../core/ComPublicData';

/** The enemies whom a team is chosen for. */
export class XBSelectTeamData extends ComPublicData {
  /** Row of the map, column in it, and the band that stands there. */
  tempId = 0;
  colId = 0;
  batId = 0;
}

import { ComPublicData } from '../core/ComPublicData';

/** Record of the legion's main window. `tab` 0 keeps the page that was shown last. */
export class LegionInfoParam extends ComPublicData {
  /**
   * Id of the city that the map shows, or the window to open next: "OpenTF", "OpenSkillLevelup" or "OpenMapHarvest_7".
   */
  tabParam: string | number = '';
}

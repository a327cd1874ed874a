import { ComPublicData } from '../core/ComPublicData';

/** Tab 0 keeps the page shown last. */
export class LegionInfoParam extends ComPublicData {
  /** A city for the map, or what to open behind the window: "OpenTF", "OpenSkillLevelup", "OpenMapHarvest_7". */
  tabParam: string | number = '';
}

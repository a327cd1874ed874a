import { ComPublicData } from '../core/ComPublicData';

export class LegionListUIData extends ComPublicData {
  /** Id of the legion that the list scrolls to and highlights. */
  LegionID = 0;
  /** Whether the player only looks at the list, without buttons to join. */
  isOnlySee = false;
  /** Whether the button for joining automatically is highlighted. */
  autoJoinAni = false;
}

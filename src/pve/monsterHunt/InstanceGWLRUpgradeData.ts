/*
 * Carries the hunter's old and new level to the promotion window.
 */
import { ComPublicData } from '../../core/ComPublicData';

export class InstanceGWLRUpgradeData extends ComPublicData {
  oldLv = 0;
  newLv = 0;
}

/*
 * Hands a crusade to `LegionTFAnswer`, whose `onDisplay` returns false on null.
 */
import { ComPublicData } from '../../core/ComPublicData';
import type { CrusadeInfo } from '../crusadeRecords';

export class LegionTFAnswerData extends ComPublicData {
  TFInfo: CrusadeInfo | null = null;
}

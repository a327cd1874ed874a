import { ComPublicData } from '../../core/ComPublicData';
import type { CrusadeInfo } from '../legionRecords';

export class LegionTFAnswerData extends ComPublicData {
  TFInfo: CrusadeInfo | null = null;
}

import { ComPublicData } from '../core/ComPublicData';

export class LegionJoinData extends ComPublicData {
  /** 1 suggests to join, unasked. */
  c_style = 0;
}

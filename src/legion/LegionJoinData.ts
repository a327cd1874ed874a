import { ComPublicData } from '../core/ComPublicData';

export class LegionJoinData extends ComPublicData {
  /** 1 when the window opens by itself to suggest joining a legion. */
  c_style = 0;
}

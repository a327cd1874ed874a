import { ComPublicData } from '../core/ComPublicData';
import type { Reply } from '../proto/Proto';

export class ArenaMainData extends ComPublicData {
  /**
   * True when the arena's data has just arrived. Otherwise `ArenaMain` does not open: it requests the data, and the
   * reply opens it.
   */
  issend = false;
}

export class ArenaDFReportData extends ComPublicData {
  /** Index of the arena stage (league) whose reports the window showed last, from 0. */
  page = 0;
}

export class PantheonMainData extends ComPublicData {}

export class PantheonArrangmentData extends ComPublicData {
  /** The opponent found by the server. */
  resp: Reply<'ProtoTemple_TempleMatchBattleTeamReq'> | null = null;
}

import { ComPublicData } from '../core/ComPublicData';
import type { Reply } from '../proto/Proto';

export class ArenaMainData extends ComPublicData {
  /**
   * True when the arena opens with the server's reply. Otherwise `ArenaMain` sends the request and stays closed until
   * then.
   */
  issend = false;
}

export class ArenaDFReportData extends ComPublicData {
  /** Stage that was shown last, from 0. */
  page = 0;
}

export class PantheonMainData extends ComPublicData {}

export class PantheonArrangmentData extends ComPublicData {
  /** The opponent found by the server. */
  resp: Reply<'ProtoTemple_TempleMatchBattleTeamReq'> | null = null;
}

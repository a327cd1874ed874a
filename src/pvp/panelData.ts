import { ComPublicData } from '../core/ComPublicData';
import type { Reply } from '../proto/Proto';

export class ArenaMainData extends ComPublicData {
  /** The server's answer opens the arena; whoever else does so asks it first. */
  issend = false;
}

export class ArenaDFReportData extends ComPublicData {
  /** The stage that was shown last, from 0. */
  page = 0;
}

export class PantheonMainData extends ComPublicData {}

export class PantheonArrangmentData extends ComPublicData {
  /** The opponent whom the server has found. */
  resp: Reply<'ProtoTemple_TempleMatchBattleTeamReq'> | null = null;
}

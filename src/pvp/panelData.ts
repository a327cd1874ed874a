import { ComPublicData } from '../core/ComPublicData';

export class ArenaMainData extends ComPublicData {
  /** The server's answer opens the arena; whoever else does so asks it first. */
  issend = false;
}

export class ArenaDFReportData extends ComPublicData {
  /** The stage that was shown last, from 0. */
  page = 0;
}

import { ComPublicData } from '../core/ComPublicData';

/** Receivers of a new mail: selected members of the legion, one player, or the whole legion. */
export enum WriteTo {
  MEMBERS,
  PLAYER,
  LEGION,
}

export class MailDesData extends ComPublicData {
  mailID = 0;
}

export class MailWriteData extends ComPublicData {
  type = WriteTo.MEMBERS;
  playerUID = 0;
  playerName = '';
  playerLegionID = 0;
}

export class MailMemberData extends ComPublicData {
  /** Members who are already selected, by uid. */
  mapSelect: Record<number, unknown> = {};
}

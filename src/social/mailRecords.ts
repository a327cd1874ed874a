import { ComPublicData } from '../core/ComPublicData';

/** How a mail is written: to members of the legion, to one player, or to the whole legion. */
export enum WriteTo {
  NORMAL,
  PRIVATE,
  LEGION,
}

export class MailDesData extends ComPublicData {
  mailID = 0;
}

export class MailWriteData extends ComPublicData {
  type = WriteTo.NORMAL;
  playerUID = 0;
  playerName = '';
  playerLegionID = 0;
}

export class MailMemberData extends ComPublicData {
  /** Who is chosen already, by uid. */
  mapSelect: Record<number, unknown> = {};
}

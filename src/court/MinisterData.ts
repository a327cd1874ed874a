import type { Messages } from '../generated/proto/messages';

/** A post at court and its holder. The post is vacant when `playerUID` is 0. */
export class MinisterData {
  id = 0;
  /** When the post last got or lost a holder, in seconds. */
  lastOperTime = 0;
  playerUID = 0;
  playerName = '';
  /** Ids of the holder's avatar and of the frame around it, such as "1001:3". */
  playerHeadInfo = '';
  legionUID = 0;
  playerLevel = 0;
  playerPower = 0;
  playerOfficerLevel = 0;

  constructor(id = 0) {
    this.id = id;
  }

  /** Stores the post as the server has sent it. */
  init(info: Messages['ProtoMinister.MinisterInfo']): this {
    this.id = info.id;
    this.lastOperTime = Number(info.lastOperTime);
    this.playerUID = Number(info.playerUid);
    this.playerName = info.playerName;
    this.playerHeadInfo = info.playerHeadInfo;
    this.legionUID = info.factionId;
    this.playerLevel = info.playerLevel;
    this.playerPower = Number(info.power);
    this.playerOfficerLevel = info.posLv;
    return this;
  }
}

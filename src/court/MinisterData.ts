import type { Messages } from '../generated/proto/messages';

/** A post of the court, empty while nobody's uid stands there. */
export class MinisterData {
  id = 0;
  /** When it changed last. */
  lastOperTime = 0;
  playerUID = 0;
  playerName = '';
  /** Head and frame, "1001:3". */
  playerHeadInfo = '';
  legionUID = 0;
  playerLevel = 0;
  playerPower = 0;
  playerOfficerLevel = 0;

  constructor(id = 0) {
    this.id = id;
  }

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

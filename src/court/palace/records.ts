import { ComPublicData } from '../../core/ComPublicData';

/** Parameters of a window that opens only when the reply to its request has arrived. */
export class PalaceVisitData extends ComPublicData {
  isResp = false;

  override reset(): void {
    super.reset();
    this.isResp = false;
  }
}

export class CommonMinisterParam extends ComPublicData {
  /** Uid of the player who is to get a post; 0 when nobody has been chosen yet. */
  playerUID = 0;
  playerName = '';

  override reset(): void {
    super.reset();
    this.playerUID = 0;
    this.playerName = '';
  }
}

export class MinisterPowerUpgradeData extends ComPublicData {
  /** Id of the power level that the player has reached; `lId` is the id of the level before it. */
  nId = 0;
  lId = 0;
}

/** A player has used an item that gives a buff to a legion or a server. */
export class UseBuffParam extends ComPublicData {
  playerUID = 0;
  playerName = '';
  itemID = 0;
  itemValue = 0;
  serverID = 0;
  legionUID = 0;
  legionJob = 0;
  /** End of the buff, in milliseconds. */
  endTime = 0;
}

export class PalaceTreasureTipsData extends ComPublicData {
  areaName = '';
  elementId = 0;
}

/** Places as "x:y": `AllArea` lists those where a treasure can be, `CurrArea` is its current place. */
export class PalaceTreasureSmallMapData extends ComPublicData {
  AllArea = '';
  CurrArea = '';
}

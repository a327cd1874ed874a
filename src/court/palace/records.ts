import { ComPublicData } from '../../core/ComPublicData';

/** Windows that open with the answer to what they have asked. */
export class PalaceVisitData extends ComPublicData {
  isResp = false;

  override reset(): void {
    super.reset();
    this.isResp = false;
  }
}

export class CommonMinisterParam extends ComPublicData {
  /** Who shall get a post, 0 for nobody yet. */
  playerUID = 0;
  playerName = '';

  override reset(): void {
    super.reset();
    this.playerUID = 0;
    this.playerName = '';
  }
}

export class MinisterPowerUpgradeData extends ComPublicData {
  /** The level that was reached, and the one before. */
  nId = 0;
  lId = 0;
}

/** Somebody has used a thing that helps many. */
export class UseBuffParam extends ComPublicData {
  playerUID = 0;
  playerName = '';
  itemID = 0;
  itemValue = 0;
  serverID = 0;
  legionUID = 0;
  legionJob = 0;
  /** In milliseconds. */
  endTime = 0;
}

export class PalaceTreasureTipsData extends ComPublicData {
  areaName = '';
  elementId = 0;
}

/** Places as "x:y": those where a treasure may lie, and the one where it does. */
export class PalaceTreasureSmallMapData extends ComPublicData {
  AllArea = '';
  CurrArea = '';
}

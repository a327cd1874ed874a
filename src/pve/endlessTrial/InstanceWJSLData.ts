interface InstanceWJSLPlayerData {
  playerUID: number;
  playerHeadID: number;
  playerName: string;
}

interface InstanceWJSLRankData {
  playerUID: number;
  rank: number;
  name: string;
  maxPass: number;
  strHead: string;
  strLegionFlagName: string;
}

/** The player's progress in the endless trial. */
export class InstanceWJSLData {
  /** The player's record: the highest stage that he has ever passed. */
  maxPass = 0;
  /** The next stage to pass. After a reset, the player is at the first stage again. */
  curPass = 1;
  /** Number of resets used today. */
  resetCount = 0;
  /** The player's power when he set his record. */
  lastPassPower = 0;
  /** Ids of the opened chests. */
  mapRewards = new Set<number>();
  /** The other players, by the stage that they have reached. */
  mapPlayerData = new Map<number, InstanceWJSLPlayerData>();
  aryRank: InstanceWJSLRankData[] = [];
  ownRank = 0;

  /** After a reset the player is below his record, and can sweep the stages up to it (pass them without a battle). */
  get canSweep(): boolean {
    return this.curPass <= this.maxPass;
  }
}

/** An order to a team: to a cell, or after a march. */
export class TeamMoveData {
  /** The start area that it sets out from; 0 when it is on the map already. */
  areaId = 0;
  aimsX = 0;
  aimsY = 0;
  /** Uid of the troop group; where groups have none, the key of the march. */
  groupUid: number | string = 0;
  /** What the player has chosen to do there. */
  status = 0;
  /** The march that it goes for, '' for a cell. */
  aimsHeroUidStr = '';
  /** 1 sends it, 2 occupies the plot, 0 does what the player's settings say. */
  collectOrHuntType = 0;
  /** What the player was shown there, if he was: the server refuses to send him to something else. */
  seen: { resourceId: number; heroIdsStr: string } | undefined;
  /** The player may still be asked. */
  isPrompt = true;
  atkEscortProtective = true;
  godHeroAtk = true;

  constructor(fields: Partial<TeamMoveData> = {}) {
    Object.assign(this, fields);
  }
}

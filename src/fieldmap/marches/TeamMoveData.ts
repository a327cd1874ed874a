/** An order to a team: march to a cell, or attack a march. */
export class TeamMoveData {
  /** Id of the start area from which the team departs; 0 if it is already on the map. */
  areaId = 0;
  aimsX = 0;
  aimsY = 0;
  /** The team: uid of a troop group, or key of a march in the king war. */
  groupUid: number | string = 0;
  /** What the team does on the cell, if the player has chosen that (`Errand`); 0 otherwise. */
  status = 0;
  /** Key of the march that the team attacks; '' for an order to a cell. */
  aimsHeroUidStr = '';
  /** Target on the cell: 1 the element, 2 the plot, 0 depends on the player's settings. */
  collectOrHuntType = 0;
  /**
   * What the window showed on the cell when the player gave the order. The server refuses the order if something else
   * is there by now.
   */
  seen: { resourceId: number; heroIdsStr: string } | undefined;
  /** Whether the order comes from a tap on the map. If so, the player may first see details or a warning. */
  isPrompt = true;
  // The same for attacks on protected carts and on legendary heroes. Today, these orders have no warnings of their own.
  atkEscortProtective = true;
  godHeroAtk = true;

  constructor(fields: Partial<TeamMoveData> = {}) {
    Object.assign(this, fields);
  }
}

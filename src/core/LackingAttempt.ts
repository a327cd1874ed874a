/**
 * A player of the game mode "joint assault" who is invited to a team, but has no attempt left, gets the window in which
 * he can buy one. If he buys it, he joins the team.
 */
export enum LackingAttempt {
  NONE,
  LACKING,
  BOUGHT,
}

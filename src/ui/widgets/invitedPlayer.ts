import { LackingAttempt } from '../../core/LackingAttempt';
import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';

// A player who was invited to a team for a joint assault, but has no attempt left, gets the window to buy attempts.
// `InstanceDWLogic.isLackTime` notes this, so that he joins the team after the purchase.

const NOTHING_BOUGHT_TEXT = 905006;

/** The player buys an attempt, so he can join the team that has invited him. */
export function keepInvitation(): void {
  const { InstanceDWLogic } = ManageBasis.classes;
  if (InstanceDWLogic.isLackTime) InstanceDWLogic.isLackTime = LackingAttempt.BOUGHT;
}

/** The player has bought no attempt, so he does not join the team that has invited him. */
export function dropInvitation(): void {
  ManageBasis.classes.InstanceDWLogic.isLackTime = LackingAttempt.NONE;
}

/** Called when the window closes. If the player was invited but has bought nothing, a message says so. */
export function remindInvited(): void {
  const lacksAttempt = ManageBasis.classes.InstanceDWLogic.isLackTime === LackingAttempt.LACKING;
  if (!lacksAttempt) return;
  dropInvitation();
  prompt(NOTHING_BOUGHT_TEXT);
}

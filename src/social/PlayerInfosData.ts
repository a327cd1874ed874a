import { ComPublicData } from '../core/ComPublicData';

/** Reasons to open a player's profile. They decide which buttons it shows. */
export enum ProfileFor {
  /** Looking at him. */
  VIEW,
  /** Challenging the holder of a post in the legion. */
  CONTEST = 2,
  /** Impeaching the legion's leader, or choosing his successor. */
  LEADER,
  /** Giving a post in the legion to somebody else. */
  APPOINTMENT,
  /** The king's favours in the palace. */
  PALACE,
}

/** Pages of the controller `power`: what the button of the post does. */
export enum PostAction {
  CHALLENGE_OR_IMPEACH,
  NONE,
  HAND_OVER,
}

export class PlayerInfosData extends ComPublicData {
  uid = 0;
  selectChange = ProfileFor.VIEW;
  selectJobType = 0;
  selectJobTitle = 0;
  selectJobSite = 0;
  selectJobNum = 0;
  /** Whether the profile was opened from a ranking of several servers. */
  fromKF = false;
}

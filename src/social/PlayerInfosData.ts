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

/** Whether the profile was opened because of a post in the legion. */
export const isAboutPost = (purpose: ProfileFor): boolean =>
  purpose === ProfileFor.CONTEST || purpose === ProfileFor.LEADER || purpose === ProfileFor.APPOINTMENT;

/** Pages of the controller `power`: the button to challenge the holder of a post or, for the leader, to impeach him. */
export enum PostButton {
  CHALLENGE_OR_IMPEACH,
  HIDDEN,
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

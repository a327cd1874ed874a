import { ComPublicData } from '../../core/ComPublicData';

export class InstanceDWTeamListData extends ComPublicData {
  passID = 0;
  /** Uid of a room to join; 0 for none. */
  roomID = 0;
  /** The player follows an invitation, and the list has not offered him yet to buy a missing attempt. */
  isOut = false;
}

/*
 * Tells the password window which request to send, and for which fortress or room.
 */
import { ComPublicData } from '../../core/ComPublicData';
import type { InstanceDWRoomData } from './rooms';

/** What the password is for. */
export enum PasswordUse {
  CREATE,
  JOIN,
  CHANGE,
}

export class InstanceDWPasswordParam extends ComPublicData {
  type = PasswordUse.CREATE;
  passID = 0;
  /**
   * With null, `JOIN` sends no request.
   */
  roomData: InstanceDWRoomData | null = null;
}

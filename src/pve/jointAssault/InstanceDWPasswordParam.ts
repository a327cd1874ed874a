import { ComPublicData } from '../../core/ComPublicData';
import type { InstanceDWRoomData } from './InstanceDWLogic';

export class InstanceDWPasswordParam extends ComPublicData {
  /** 0 create, 1 join, 2 change. */
  type = 0;
  passID = 0;
  roomData: InstanceDWRoomData | null = null;
}

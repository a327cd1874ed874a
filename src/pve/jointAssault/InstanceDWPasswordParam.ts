import { ComPublicData } from '../../core/ComPublicData';
import type { InstanceDWRoomData } from './InstanceDWLogic';

export class InstanceDWPasswordParam extends ComPublicData {
  type = 0;
  passID = 0;
  roomData: InstanceDWRoomData | null = null;
}

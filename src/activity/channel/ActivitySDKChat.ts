import { hostPage } from '../../core/hostPage';
import { ActivityWindow } from '../ActivityWindow';
import type { ChannelActivity } from './channelActivity';
import { channelLook } from './channelLook';

/** Shows the QR code of the distribution channel's account on a messaging platform. */
export class ActivitySDKChat extends ActivityWindow<'PlatformWelfare/Quillo'> {
  constructor() {
    super('PlatformWelfare/Quillo');
  }

  refresh(activity: ChannelActivity): void {
    this.view.setPage('c_state', channelLook(activity));
    this.view.getChild('lod_ma').url = `res/Pic/CodeQuillo/${hostPage.testchannel}.jpg`;
  }
}

import { ActivitySdkNewLogic } from '../../platform/ActivitySdkNewLogic';
import { ActivityWindow } from '../ActivityWindow';
import type { ChannelActivity } from './channelActivity';
import { channelLook } from './channelLook';

/** Argument of `clickJumpByType` that opens the platform's main page. */
const PLATFORM_PAGE = -1;

/** Opens the gifts on the host platform's own pages. */
export class ActivitySDKKX extends ActivityWindow<'PlatformWelfare/KXWelfare'> {
  constructor() {
    super('PlatformWelfare/KXWelfare');
    this.view.getChild('btn_jump').onClick(null, () => ActivitySdkNewLogic.clickJumpByType(PLATFORM_PAGE));
  }

  refresh(activity: ChannelActivity): void {
    this.view.setPage('c_state', channelLook(activity));
  }
}

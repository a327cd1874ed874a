import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { ActivitySdkLogic } from '../../platform/ActivitySdkLogic';
import { GiftStatus } from '../../platform/giftStatus';
import { PlatformPage } from './PlatformPage';
import { type ChannelActivity, type ChannelRow, claim } from './channelActivity';
import { VarnTaskPage } from './VarnTaskPage';

/** Value of `type` for these gifts. */
const DESKTOP_CLIENT = 2;
const ONLY_THERE_TEXT = 110217;

/** Gifts for playing in the platform's desktop program. The player can claim them only while he uses that program. */
export class SDKBoxGift extends VarnTaskPage {
  constructor() {
    super('Com_boxgift', DESKTOP_CLIENT, 'text_des', GameEventType.PLAYER_ATTR_UPDATE);
    this.view.getChild('btn_ok').onClick(null, () => ActivitySdkLogic.clickJumpByType(PlatformPage.DESKTOP_PROGRAM));
  }

  override open(activity: ChannelActivity): void {
    super.open(activity);
    this.picture('lod_boxdes', 'Varnbox.png');
  }

  protected press(row: ChannelRow, status: GiftStatus): void {
    if (status !== GiftStatus.CLAIMABLE) return;
    if (ActivitySdkLogic.getSdkVipStatusByTemp(row, this.activity) === GiftStatus.CLAIMABLE)
      claim(this.activity.activityId, row.id);
    else prompt(ONLY_THERE_TEXT);
  }
}

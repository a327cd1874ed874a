/*
 * Lists the gifts of one type and claims a pressed one if its status allows it. Opening draws the
 * list from the data already held, then requests the platform's info; the refresh event draws the
 * list again.
 */
import { GameEventType } from '../../core/GameEventType';
import { ActivitySdkLogic } from '../../platform/ActivitySdkLogic';
import { GiftStatus } from '../../platform/giftStatus';
import { PlatformPage } from './PlatformPage';
import { type ChannelActivity, type ChannelRow, claim } from './channelActivity';
import { VarnTaskPage } from './VarnTaskPage';

/** Value of `type` for these gifts. `sendGetSdkActivityInfo` uses the same number. */
const VIP_LEVELS = 1;

/** Gifts for VIP levels on the platform. */
export class SDKVipGift extends VarnTaskPage {
  constructor() {
    super('Com_vipgift', VIP_LEVELS, 'text_name', GameEventType.ACTIVITY_SDK_VIPLEVEL_UPDATE);
    this.view.getChild('btn_vip').onClick(null, () => ActivitySdkLogic.clickJumpByType(PlatformPage.VIP));
  }

  override open(activity: ChannelActivity): void {
    super.open(activity);
    this.picture('lod_vipdes', 'Varnvip.png');
    // Comes after `super.open`, which adds the listeners, so an event fired by the reply finds
    // them in place.
    this.onNewDay();
  }

  protected override onNewDay(): void {
    ActivitySdkLogic.sendGetSdkActivityInfo(VIP_LEVELS);
  }

  protected press(row: ChannelRow, status: GiftStatus): void {
    if (status === GiftStatus.CLAIMABLE) claim(this.activity.activityId, row.id);
  }
}

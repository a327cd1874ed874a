/*
 * Offers one gift, picked from the activity's rows by distribution channel, with one button that
 * either claims it or explains how to earn it. Opening the window binds it to the activity;
 * `refresh` stores the matching row and its status, and `go` decides by those stored values.
 */
import type { ComPublicData } from '../../core/ComPublicData';
import { hostPage } from '../../core/hostPage';
import { ActivitySdkNewLogic } from '../../platform/ActivitySdkNewLogic';
import { REACHED } from '../../platform/giftStatus';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityBinding } from '../ActivityBinding';
import { activityRows, type ChannelActivity, type ChannelRow, claim } from './channelActivity';

/** Pages of the controller `c_show`: whether the window says how to recommend the game. */
enum Show {
  GIFT,
  INSTRUCTIONS,
}

/** A gift for recommending the game to friends. */
export class ActivityPlantformShare extends QF_Dialog<'PlatformWelfare/Share'> {
  private readonly binding = new ActivityBinding(this);
  private row: ChannelRow | undefined;
  private status = 0;

  constructor() {
    super('PlatformWelfare/Share');
    this.view.getChild('btn_go').onClick(this, this.go);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    // A click in `go` may have left the instructions showing, so each opening returns to the gift.
    this.view.setPage('c_show', Show.GIFT);
    if (!this.binding.open(Number(record?.tab))) return false;
    this.onNewDay();
    return true;
  }

  protected override onNewDay(): void {
    ActivitySdkNewLogic.sendGetSdkActivityInfo();
  }

  override onHide(): void {
    super.onHide();
    this.binding.close();
  }

  tick(): void {}

  leave(): void {
    this.closeWithPopups();
  }

  /** Shows the gift for players of the current distribution channel (platform that offers the game). */
  refresh(activity: ChannelActivity): void {
    const channel = Number(hostPage.testchannel);
    // A `channel` of "3,7" becomes [3, 7] and matches channel 7. An empty one becomes [0]. If
    // several rows match, the last one wins.
    this.row = activityRows(activity).findLast((row) => (row.channel ?? '').split(',').map(Number).includes(channel));
    fillRewards(this.view.getChild('lst_item'), this.row?.rewards);
    // The status keeps its former value here, but `go` checks the row before reading it.
    if (!this.row) return;
    this.status = activity.mapItem.get(Number(this.row.id))?.status ?? 0;
    this.view.setPage('c_type', this.status);
  }

  private go(): void {
    if (!this.row) return;
    // With a status other than REACHED or 0, the click does nothing.
    if (this.status === REACHED) claim(this.binding.m_activityId, this.row.id);
    else if (!this.status) this.view.setPage('c_show', Show.INSTRUCTIONS);
  }
}

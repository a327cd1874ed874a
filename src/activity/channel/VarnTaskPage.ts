import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { ActivitySdkLogic } from '../../platform/ActivitySdkLogic';
import { GiftStatus } from '../../platform/giftStatus';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { type ChannelActivity, type ChannelRow, findActivity, sortRows } from './channelActivity';
import { GiftPage } from './GiftPage';

/** Last argument of `getSdkVipStatusByTemp`. */
const EVERYWHERE = true;

/** A list of gifts. Gifts that can be claimed come first. */
export abstract class VarnTaskPage extends GiftPage {
  protected activity!: ChannelActivity;

  /** `refreshEvent`: fired when the player's progress outside the game has changed. */
  constructor(
    component: string,
    private readonly rowType: number,
    private readonly textName: string,
    private readonly refreshEvent: string,
  ) {
    super(`GiftVarn/${component}`);
  }

  open(activity: ChannelActivity): void {
    this.activity = activity;
    this.refresh();
    GameEventManager.on(this.refreshEvent, this, this.refresh);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.refresh);
  }

  /** Called when the player presses the button of a gift. */
  protected abstract press(row: ChannelRow, status: GiftStatus): void;

  /** Lists the gifts. Those to claim come first, claimed ones last. */
  private refresh(): void {
    this.activity = findActivity(this.activity.activityId) ?? this.activity;
    const rows = TemplateReader.getTemplateArray(TemplateReader.GIFT_Varn).filter((row) => row.type === this.rowType);
    const gifts = sortRows(rows.map((row) => ({ row, order: this.statusOf(row) })));
    const list = this.view.getChild('list_task');
    list.itemRenderer = (index: number, item: UiComponent) => {
      // The gifts are sorted by their status.
      const { row, order: status } = gifts[index];
      this.drawGift(item, row, status);
    };
    list.numItems = gifts.length;
  }

  /**
   * Gifts for the platform's desktop program count as claimable everywhere. `press` tells a player who is elsewhere
   * that he must claim them there.
   */
  private statusOf(row: ChannelRow): GiftStatus {
    return ActivitySdkLogic.getSdkVipStatusByTemp(row, this.activity, EVERYWHERE);
  }

  private drawGift(item: UiComponent, row: ChannelRow, status: GiftStatus): void {
    item.getChild(this.textName).text = row.title ?? '';
    fillRewards(item.getChild('lst_item'), row.rewards);
    item.setPage('c_type', status);
    const button = item.getChild('btn_ok');
    button.setPage('c_ani', status === GiftStatus.CLAIMABLE);
    button.offAll(this).onClick(this, this.press, [row, status]);
  }
}

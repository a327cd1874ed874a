import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { ActivitySdkNewLogic } from '../../platform/ActivitySdkNewLogic';
import { GiftStatus } from '../../platform/giftStatus';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { activityRows, type ChannelActivity, type ChannelRow, claim, findActivity, sortRows } from './channelActivity';
import { GiftPage } from './GiftPage';
import { subTitles, type SubTitle, type WelfareTitle } from './welfareTitles';

/** Parameters of a page: the activity, and the list entry that opens the page. */
export interface WelfareRecord {
  actData: ChannelActivity;
  temp: WelfareTitle;
}

export interface Gift {
  row: ChannelRow;
  order: GiftStatus;
}

/** What the button does on a page with a single gift. */
enum GiftButton {
  GO,
  CLAIM,
  TAKEN,
}

const BUTTONS: Record<GiftStatus, GiftButton> = {
  [GiftStatus.CLAIMABLE]: GiftButton.CLAIM,
  [GiftStatus.NOT_YET]: GiftButton.GO,
  [GiftStatus.TAKEN]: GiftButton.TAKEN,
};

/** A page of the platform welfare window. Each entry in the window's list (`WelfareTitle`) opens a page. */
export abstract class PlantformPage extends GiftPage<WelfareRecord> {
  protected activity!: ChannelActivity;
  protected title!: WelfareTitle;
  protected subTitles: SubTitle[] = [];
  protected subTab = 0;

  constructor(component: string) {
    super(`PlatformWelfare/${component}`);
  }

  /** Shows the gifts of a list entry, with the pictures that its column `banner` names. */
  open({ actData, temp: title }: WelfareRecord): void {
    this.activity = actData;
    this.title = title;
    this.subTitles = subTitles(title);
    this.subTab = 0;
    this.picture('lod_bgTab', 'img_bgTab.png');
    for (const entry of (title.banner ?? '').split('|')) {
      const [child, picture] = entry.split(',');
      if (child && picture) this.picture(child, `${picture}.png`);
    }
    this.update();
    GameEventManager.on(GameEventType.ACTIVITY_SDK_INFO_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.update);
  }

  protected abstract refresh(): void;

  /** Gifts that belong to the selected list entry. With `kind`, only gifts of this kind. Claimable gifts come first. */
  protected gifts(kind?: number): Gift[] {
    const { type: pageType, operator: channel } = this.title;
    const rows = activityRows(this.activity).filter((row) => {
      const isOnPage = Number(row.single) === Number(pageType) && String(row.channel) === channel;
      return isOnPage && (kind === undefined || Number(row.type) === kind);
    });
    return sortRows(rows.map((row) => ({ row, order: ActivitySdkNewLogic.getSdkStatusByTemp(row, this.activity) })));
  }

  /** The first gift in the order of the table, whatever its state. */
  protected firstGift(kind?: number): Gift | undefined {
    return this.gifts(kind).sort((a, b) => Number(a.row.id) - Number(b.row.id))[0];
  }

  protected showButton(gift: Gift | undefined): void {
    this.view.setPage('c_type', gift ? BUTTONS[gift.order] : GiftButton.GO);
  }

  /** Claims a gift. If it is not earned yet, opens the platform's page where the player can earn it. */
  protected pressButton(gift: Gift | undefined, extra: string | null = null): void {
    if (gift?.order === GiftStatus.CLAIMABLE) this.claim(gift);
    else if (gift?.order !== GiftStatus.TAKEN) ActivitySdkNewLogic.clickJumpByType(Number(this.title.type), extra);
  }

  protected claim(gift: Gift): void {
    if (gift.order === GiftStatus.CLAIMABLE) claim(this.activity.activityId, gift.row.id);
  }

  /** Adds a tab for each kind of gift on this page. */
  protected addSubTabs(chosen: () => void): void {
    const tabs = this.view.getChild('lst_tab');
    tabs.setRenderer(this, this.renderSubTab);
    tabs.on('clickitem', this, () => {
      this.subTab = tabs.selectedIndex;
      chosen();
    });
  }

  protected renderSubTab(index: number, tab: UiComponent): void {
    tab.getChild('title').text = this.subTitles[index].title;
  }

  protected showGift(gift: Gift, item: UiComponent, press: (gift: Gift) => void): void {
    item.getChild('text_des').text = gift.row.title ?? '';
    fillRewards(item.getChild('lst_item'), gift.row.rewards);
    item.setPage('c_state', gift.order);
    item.getChild('btn_ok').offAll(this).onClick(this, press, [gift]);
  }

  private update(): void {
    this.activity = findActivity(this.activity.activityId) ?? this.activity;
    this.view.setPage('c_state', Number(this.title.cstate) || 0);
    this.refresh();
  }
}

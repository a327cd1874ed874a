import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { askHostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { Membership } from '../../platform/PlayerVipInfoData';
import { LoginLogic } from '../../net/LoginLogic';
import { openAddress } from '../../platform/openAddress';
import { VipStatus } from '../../platform/vipStatus';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityWindow } from '../ActivityWindow';
import { type ChannelActivity, type ChannelRow, claim, rowsOfKind, sortRows } from './channelActivity';
import { showPictures } from './showPictures';

/**
 * Id in the table `ActivityDefine` of the activity for "yellow" memberships of the host platform. "Blue" memberships
 * have an activity of their own.
 */
const YELLOW_DEFINE = 138;
/** Texts of the first tab. The next texts are those of the next tabs. */
const BLUE_TABS_TEXT = 105777;
const YELLOW_TABS_TEXT = 105776;
// Indexes of the activity's tables
const MEMBERSHIP_GIFTS = 0;
const DAILY_GIFTS = 1;
const LEVEL_GIFTS = 2;
// Rows of the table with the gifts for a membership
const MEMBERSHIP_GIFT = 0;
const YEARLY_GIFT = 1;

/** Pages of the controller `c_type` of the buttons that open the platform's shop. */
enum ButtonLook {
  BLUE,
  BLUE_SUPER,
  YELLOW,
}

/** Pages of the controller `state` of the buttons below the gifts. */
enum Purchase {
  BUY,
  RENEW,
  BUY_YEARLY,
  RENEW_YEARLY,
}

/** Pages of the controller `c_get`: what the player can do about a daily gift. */
enum DailyGift {
  BUY_SUPER,
  BUY_YEARLY,
  BUY_MEMBERSHIP,
  CLAIM,
  CLAIMED,
}

enum Page {
  OVERVIEW,
  MEMBERSHIP,
  LEVEL,
  DAILY,
}

/** Index of the activity's table for each page. The overview lists no gifts. */
const TABLES: Record<Page, number | null> = {
  [Page.OVERVIEW]: null,
  [Page.MEMBERSHIP]: MEMBERSHIP_GIFTS,
  [Page.LEVEL]: LEVEL_GIFTS,
  [Page.DAILY]: DAILY_GIFTS,
};
/** The purchase that a daily gift offers, by the membership that it requires. */
const OFFERED_MEMBERSHIPS: Record<string, DailyGift> = {
  [Membership.NORMAL]: DailyGift.BUY_MEMBERSHIP,
  [Membership.SUPER]: DailyGift.BUY_SUPER,
  [Membership.YEARLY]: DailyGift.BUY_YEARLY,
};
/** Sort order of the gifts: those to claim come first, claimed ones last. */
const ORDER: Record<VipStatus, number> = {
  [VipStatus.CLAIMABLE]: 0,
  [VipStatus.NOT_ENTITLED]: 1,
  [VipStatus.LEVEL_TOO_LOW]: 1,
  [VipStatus.TAKEN]: 2,
};

/**
 * Gifts for members of the host platform, with buttons to buy a membership. The tabs lead to the gifts for a
 * membership, for levels, and for each day. `showPage` draws the selected tab.
 */
export class ActivityKXBlueVip extends ActivityWindow<'PlatformActivitiesKX/com_BlueMain'> {
  private activity!: ChannelActivity;
  /** The selected page. */
  private page = Page.MEMBERSHIP;
  /** Whether the activity is for "yellow" memberships. Otherwise it is for "blue" ones. */
  private yellow = false;
  /** True from the opening of the window until `refresh` has selected the first page. */
  private isOpening = false;

  constructor() {
    super('PlatformActivitiesKX/com_BlueMain', [GameEventType.BLUE_VIP_UPDATE]);
    const { view } = this;
    view.getChild('text_tab2').setRenderer(this, this.renderTab);
    view.getChild('text_tab2').on('clickitem', this, this.chooseTab);
    for (const name of ['btn_blue1', 'btn_blue2', 'btn_yellow2', 'btn_buy', 'btn_buy2'] as const)
      view.getChild(name).onClick(this, this.buy);
    view.getChild('btn_text').onClick(this, () => openAddress(askHostPage('getZuanUrl')));
    view.getChild('btn_get').onClick(this, this.claimMembership, [MEMBERSHIP_GIFT]);
    view.getChild('btn_get2').onClick(this, this.claimMembership, [YEARLY_GIFT]);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    this.isOpening = true;
    return super.onDisplay(record);
  }

  /**
   * Draws the tabs, the gifts of the selected one, and the buttons that buy or renew a membership. The host platform
   * has "blue" and "yellow" memberships, each with its own activity.
   */
  refresh(activity: ChannelActivity): void {
    const { view } = this;
    this.activity = activity;
    this.yellow = activity.temActivityDefine.id === YELLOW_DEFINE;
    if (this.isOpening) {
      [this.page] = this.tabPages;
      showPictures(activity, view.getChild('lod_bg'), view.getChild('gp_banner'), view.getChild('gp_hero'));
    }

    // The window and its buttons have the colour of the membership.
    view.setPage('c_type', this.yellow);
    for (const name of ['btn_blue1', 'btn_buy', 'btn_buy2'] as const)
      view.getChild(name).setPage('c_type', this.buttonLook);

    const tabs = view.getChild('text_tab2');
    tabs.numItems = this.tabPages.length;
    if (this.isOpening) tabs.selectedIndex = 0;
    this.isOpening = false;

    this.showPage();
    this.showPurchases();
  }

  private showPage(): void {
    this.view.setPage('c_tab', this.page);
    if (this.page === Page.MEMBERSHIP) this.showMembershipGifts();
    else if (this.page !== Page.OVERVIEW) this.listGifts(this.page);
  }

  /** Shows the gift for any membership, and the one for a yearly membership. */
  private showMembershipGifts(): void {
    const { view } = this;
    const rows = this.rows(Page.MEMBERSHIP);
    const anyMembership = rows[MEMBERSHIP_GIFT];
    const yearlyMembership = rows[YEARLY_GIFT];
    fillRewards(view.getChild('lst_rewardshow'), anyMembership?.rewards);
    fillRewards(view.getChild('lst_rewardshow2'), yearlyMembership?.rewards);
    view.setPage('c_gatBule', this.status(anyMembership, Page.MEMBERSHIP));
    view.setPage('c_getYear', this.status(yearlyMembership, Page.MEMBERSHIP));
  }

  /** Lists the gifts for levels, or the daily ones. */
  private listGifts(page: Page.LEVEL | Page.DAILY): void {
    const gifts = this.rows(page).map((row) => {
      const status = this.status(row, page);
      return { row, status, order: ORDER[status] };
    });
    const sorted = sortRows(gifts);
    const isLevelPage = page === Page.LEVEL;
    const list = this.view.getChild(isLevelPage ? 'lst_mission' : 'lst_DailyGift');
    list.itemRenderer = (index: number, item: UiComponent) => {
      const { row, status } = sorted[index];
      if (isLevelPage) this.renderLevel(row, status, item);
      else this.renderDaily(row, status, item);
    };
    list.numItems = sorted.length;
  }

  /**
   * Draws a gift that members get for reaching a level. Other players see a button that buys a membership. Members
   * below the level see one that shows where to get experience.
   */
  private renderLevel(row: ChannelRow, status: VipStatus, item: UiComponent): void {
    item.setPage('c_state', status);
    item.getChild('title').text = row.desc ?? '';
    this.fillRow(row, status, item);
    const buyButton = item.getChild('btn_get');
    buyButton.setPage('c_type', this.buttonLook);
    buyButton.offAll(this).onClick(this, this.buy);
    const showExperienceSources = () => {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
        itemID: GameDataConfig.RESOURCE_ID_EXP,
        param: TemplateReader.getLanguageById(Text.PLAYER_LEVEL_FIRST),
      });
    };
    item.getChild('btn_up').offAll(this).onClick(this, showExperienceSources);
  }

  /** Draws a daily gift. A player without the membership that it requires sees a button that buys this membership. */
  private renderDaily(row: ChannelRow, status: VipStatus, item: UiComponent): void {
    item.setPage('c_get', dailyGiftPage(row, status));
    item.getChild('title').text = row.name ?? '';
    this.fillRow(row, status, item);
    // The controller `c_get` shows only one of these buttons: for a super, a yearly or any membership.
    this.drawBuyButton(item.getChild('btn_buy1'), this.yellow ? ButtonLook.YELLOW : ButtonLook.BLUE_SUPER);
    this.drawBuyButton(item.getChild('btn_buy2'), this.buttonLook);
    this.drawBuyButton(item.getChild('btn_buy3'), this.buttonLook);
  }

  private drawBuyButton(button: UiComponent, look: ButtonLook): void {
    button.setPage('c_type', look);
    button.offAll(this).onClick(this, this.buy);
  }

  /** Draws the rewards of a gift, and the button that claims them. */
  private fillRow(row: ChannelRow, status: VipStatus, item: UiComponent): void {
    fillRewards(item.getChild('lst_item'), row.rewards);
    item
      .getChild('btn_add')
      .offAll(this)
      .onClick(this, () => {
        if (status === VipStatus.CLAIMABLE) claim(this.activity.activityId, row.id);
      });
  }

  /**
   * There is a button for the normal, the super and the yearly membership. Each says "buy", or "renew" if the player
   * has this membership. A super or yearly membership includes the normal one.
   */
  private showPurchases(): void {
    const { view } = this;
    const membership = LoginLogic.PlayerBlueVipInfo?.power ?? Membership.NONE;
    const hasNormal = membership > Membership.NONE;
    const hasSuper = membership === Membership.SUPER || membership === Membership.SUPER_YEARLY;
    const hasYearly = membership === Membership.YEARLY || membership === Membership.SUPER_YEARLY;
    view.getChild('btn_blue1').setPage('state', hasNormal ? Purchase.RENEW : Purchase.BUY);
    view.getChild('btn_blue2').setPage('state', hasSuper ? Purchase.RENEW : Purchase.BUY);
    view.getChild('btn_yellow2').setPage('state', hasYearly ? Purchase.RENEW_YEARLY : Purchase.BUY_YEARLY);
  }

  private renderTab(index: number, tab: UiComponent): void {
    const page = this.tabPages[index];
    tab.getChild('title').text = TemplateReader.getLanguageById(
      ((this.yellow ? YELLOW_TABS_TEXT : BLUE_TABS_TEXT) + index) as TextId,
    );
    tab.showRedPoint(this.rows(page).some((row) => this.status(row, page) === VipStatus.CLAIMABLE));
  }

  /** The pages in the order of their tabs. Only the activity for yellow memberships has an overview. */
  private get tabPages(): Page[] {
    const pagesOfBoth = [Page.MEMBERSHIP, Page.LEVEL, Page.DAILY];
    return this.yellow ? [Page.OVERVIEW, ...pagesOfBoth] : pagesOfBoth;
  }

  private rows(page: Page): ChannelRow[] {
    const table = TABLES[page];
    return table === null ? [] : rowsOfKind(this.activity, table);
  }

  private status(row: ChannelRow | undefined, page: Page): VipStatus {
    return row ? LoginLogic.getBlueVipStatusByTemp(row, this.activity, page === Page.LEVEL) : VipStatus.NOT_ENTITLED;
  }

  private get buttonLook(): ButtonLook {
    return this.yellow ? ButtonLook.YELLOW : ButtonLook.BLUE;
  }

  private chooseTab(): void {
    this.page = this.tabPages[this.view.getChild('text_tab2').selectedIndex];
    this.showPage();
  }

  private claimMembership(index: number): void {
    const row = this.rows(Page.MEMBERSHIP)[index];
    if (row) claim(this.activity.activityId, row.id);
  }

  /** Opens the platform's shop for memberships, which calls back after a purchase. */
  private buy(): void {
    askHostPage('openBlue', () => ManageBasis.SdkProcess.GetBlueVipInfoSucess());
  }
}

/** `power` lists the memberships that a gift allows. If there are several, the first one is offered. */
function dailyGiftPage({ power }: ChannelRow, status: VipStatus): DailyGift {
  if (status === VipStatus.CLAIMABLE) return DailyGift.CLAIM;
  if (status === VipStatus.TAKEN) return DailyGift.CLAIMED;
  const [membership] = (power ?? '').split(',');
  return OFFERED_MEMBERSHIPS[membership] ?? DailyGift.BUY_MEMBERSHIP;
}

import { buttonLook, buyMembership, renderDaily, renderLevel } from './memberGifts';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventType } from '../../core/GameEventType';
import { askHostPage } from '../../core/hostPage';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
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

/** What the tabs show: pages of the controller `c_tab`. */
enum Page {
  OVERVIEW,
  MEMBERSHIP,
  LEVEL,
  DAILY,
}

/** Place of each page's gifts among the tables of the activity. The overview lists no gifts. */
const TABLES: Partial<Record<Page, number>> = { [Page.MEMBERSHIP]: 0, [Page.DAILY]: 1, [Page.LEVEL]: 2 };

/** The two gifts on the page for memberships, in the order of their table. */
enum MemberGift {
  FOR_ALL_MEMBERS,
  FOR_YEARLY_MEMBERS,
}

/** Pages of the controller `state` of the buttons below the gifts. */
enum Purchase {
  BUY,
  RENEW,
  BUY_YEARLY,
  RENEW_YEARLY,
}

/**
 * Gifts for members of the host platform, with buttons to buy a membership. The platform has "blue" and "yellow"
 * memberships, each with its own activity. The tabs lead to the gifts for a membership, for levels, and for each day.
 * `showPage` draws the selected tab.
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
    // `showPurchases` says which button is for which membership.
    for (const name of ['btn_blue1', 'btn_blue2', 'btn_yellow2', 'btn_buy', 'btn_buy2'] as const)
      view.getChild(name).onClick(this, buyMembership);
    view.getChild('btn_text').onClick(this, () => openAddress(askHostPage('getZuanUrl')));
    view.getChild('btn_get').onClick(this, this.claimMembership, [MemberGift.FOR_ALL_MEMBERS]);
    view.getChild('btn_get2').onClick(this, this.claimMembership, [MemberGift.FOR_YEARLY_MEMBERS]);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    this.isOpening = true;
    return super.onDisplay(record);
  }

  /**
   * Called when the window opens and after each change: draws the tabs, the gifts of the selected one, and the buttons
   * that buy or renew a membership.
   */
  refresh(activity: ChannelActivity): void {
    const { view } = this;
    this.activity = activity;
    this.yellow = activity.temActivityDefine.id === YELLOW_DEFINE;
    if (this.isOpening) {
      this.isOpening = false;
      [this.page] = this.tabPages;
      showPictures(activity, view.getChild('lod_bg'), view.getChild('gp_banner'), view.getChild('gp_hero'));
    }

    // The window and its buttons have the colour of the membership.
    view.setPage('c_type', this.yellow);
    for (const name of ['btn_blue1', 'btn_buy', 'btn_buy2'] as const)
      view.getChild(name).setPage('c_type', buttonLook(this.yellow));

    const tabs = view.getChild('text_tab2');
    tabs.numItems = this.tabPages.length;
    tabs.selectedIndex = this.tabPages.indexOf(this.page);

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
    const forAll = rows[MemberGift.FOR_ALL_MEMBERS];
    const forYearly = rows[MemberGift.FOR_YEARLY_MEMBERS];
    fillRewards(view.getChild('lst_rewardshow'), forAll?.rewards);
    fillRewards(view.getChild('lst_rewardshow2'), forYearly?.rewards);
    view.setPage('c_gatBule', this.status(forAll, Page.MEMBERSHIP));
    view.setPage('c_getYear', this.status(forYearly, Page.MEMBERSHIP));
  }

  /** Lists the gifts for levels, or the daily ones. */
  private listGifts(page: Page.LEVEL | Page.DAILY): void {
    // Gifts to claim come first, claimed ones last.
    const order: Record<VipStatus, number> = {
      [VipStatus.CLAIMABLE]: 0,
      [VipStatus.NOT_ENTITLED]: 1,
      [VipStatus.LEVEL_TOO_LOW]: 1,
      [VipStatus.TAKEN]: 2,
    };
    const gifts = this.rows(page).map((row) => {
      const status = this.status(row, page);
      return { row, status, order: order[status] };
    });
    const sorted = sortRows(gifts);
    const isLevelPage = page === Page.LEVEL;
    const list = this.view.getChild(isLevelPage ? 'lst_mission' : 'lst_DailyGift');
    list.itemRenderer = (index: number, item: UiComponent) => {
      const { row, status } = sorted[index];
      const gift = { row, status, activityId: this.activity.activityId, isYellow: this.yellow };
      if (isLevelPage) renderLevel(item, gift);
      else renderDaily(item, gift);
    };
    list.numItems = sorted.length;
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
    // Despite their names, all three are for "blue" and for "yellow" memberships.
    const [normalButton, superButton] = [view.getChild('btn_blue1'), view.getChild('btn_blue2')];
    const yearlyButton = view.getChild('btn_yellow2');
    normalButton.setPage('state', hasNormal ? Purchase.RENEW : Purchase.BUY);
    superButton.setPage('state', hasSuper ? Purchase.RENEW : Purchase.BUY);
    yearlyButton.setPage('state', hasYearly ? Purchase.RENEW_YEARLY : Purchase.BUY_YEARLY);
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
    return table === undefined ? [] : rowsOfKind(this.activity, table);
  }

  private status(row: ChannelRow | undefined, page: Page): VipStatus {
    return row ? LoginLogic.getBlueVipStatusByTemp(row, this.activity, page === Page.LEVEL) : VipStatus.NOT_ENTITLED;
  }

  private chooseTab(): void {
    this.page = this.tabPages[this.view.getChild('text_tab2').selectedIndex];
    this.showPage();
  }

  private claimMembership(gift: MemberGift): void {
    const row = this.rows(Page.MEMBERSHIP)[gift];
    if (row) claim(this.activity.activityId, row.id);
  }
}

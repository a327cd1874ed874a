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
const BLUE_TABS_TEXT = 105777;
const YELLOW_TABS_TEXT = 105776;
const MEMBERSHIP_GIFTS = 0;
const DAILY_GIFTS = 1;
const LEVEL_GIFTS = 2;

enum Page {
  OVERVIEW,
  MEMBERSHIP,
  LEVEL,
  DAILY,
}

const TABLES: Record<Page, number | null> = {
  [Page.OVERVIEW]: null,
  [Page.MEMBERSHIP]: MEMBERSHIP_GIFTS,
  [Page.LEVEL]: LEVEL_GIFTS,
  [Page.DAILY]: DAILY_GIFTS,
};
/**
 * States of the UI controller `c_get` that show which membership a gift requires. If a gift allows several memberships,
 * the first one is shown.
 */
const REQUIRED_MEMBERSHIP_PAGES: Record<string, number> = {
  [Membership.NORMAL]: 2,
  [Membership.SUPER]: 0,
  [Membership.YEARLY]: 1,
};
const ORDER: Record<VipStatus, number> = {
  [VipStatus.CLAIMABLE]: 0,
  [VipStatus.NOT_ENTITLED]: 1,
  [VipStatus.LEVEL_TOO_LOW]: 1,
  [VipStatus.TAKEN]: 2,
};

/** Gifts for members of the host platform, with buttons to buy a membership. */
export class ActivityKXBlueVip extends ActivityWindow<'PlatformActivitiesKX/com_BlueMain'> {
  private activity!: ChannelActivity;
  private page = Page.MEMBERSHIP;
  private yellow = false;

  constructor() {
    super('PlatformActivitiesKX/com_BlueMain', [GameEventType.BLUE_VIP_UPDATE]);
    const { view } = this;
    view.getChild('text_tab2').setRenderer(this, this.renderTab);
    view.getChild('text_tab2').on('clickitem', this, this.chooseTab);
    for (const name of ['btn_blue1', 'btn_blue2', 'btn_yellow2', 'btn_buy', 'btn_buy2'] as const)
      view.getChild(name).onClick(this, this.buy);
    view.getChild('btn_text').onClick(this, () => openAddress(askHostPage('getZuanUrl')));
    view.getChild('btn_get').onClick(this, this.claimMembership, [0]);
    view.getChild('btn_get2').onClick(this, this.claimMembership, [1]);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    // -1 makes `refresh` select the first page.
    this.page = -1 as Page;
    return super.onDisplay(record);
  }

  refresh(activity: ChannelActivity): void {
    this.activity = activity;
    this.yellow = activity.temActivityDefine.id === YELLOW_DEFINE;
    const { view } = this;
    const first = (this.page as number) < 0;
    if (first) {
      this.page = this.yellow ? Page.OVERVIEW : Page.MEMBERSHIP;
      showPictures(activity, view.getChild('lod_bg'), view.getChild('gp_banner'), view.getChild('gp_hero'));
    }
    view.setPage('c_type', this.yellow);
    for (const name of ['btn_blue1', 'btn_buy', 'btn_buy2'] as const)
      view.getChild(name).setPage('c_type', this.yellow ? 2 : 0);
    const tabs = view.getChild('text_tab2');
    tabs.numItems = this.yellow ? 4 : 3;
    if (first) tabs.selectedIndex = this.page - this.firstPage;
    this.showPage();
    const membership = LoginLogic.PlayerBlueVipInfo?.power ?? Membership.NONE;
    const isSuper = membership === Membership.SUPER || membership === Membership.SUPER_YEARLY;
    const isYearly = membership === Membership.YEARLY || membership === Membership.SUPER_YEARLY;
    view.getChild('btn_blue1').setPage('state', membership > Membership.NONE);
    view.getChild('btn_blue2').setPage('state', isSuper);
    view.getChild('btn_yellow2').setPage('state', isYearly ? 3 : 2);
  }

  private get firstPage(): Page {
    return this.yellow ? Page.OVERVIEW : Page.MEMBERSHIP;
  }

  private rows(page: Page): ChannelRow[] {
    const table = TABLES[page];
    return table === null ? [] : rowsOfKind(this.activity, table);
  }

  private status(row: ChannelRow | undefined, page: Page): VipStatus {
    return row ? LoginLogic.getBlueVipStatusByTemp(row, this.activity, page === Page.LEVEL) : VipStatus.NOT_ENTITLED;
  }

  private renderTab(index: number, tab: UiComponent): void {
    const page = this.firstPage + index;
    tab.getChild('title').text = TemplateReader.getLanguageById(
      ((this.yellow ? YELLOW_TABS_TEXT : BLUE_TABS_TEXT) + index) as TextId,
    );
    tab.showRedPoint(this.rows(page).some((row) => this.status(row, page) === VipStatus.CLAIMABLE));
  }

  private chooseTab(): void {
    this.page = this.firstPage + this.view.getChild('text_tab2').selectedIndex;
    this.showPage();
  }

  private showPage(): void {
    const { view } = this;
    view.setPage('c_tab', this.page);
    const rows = this.rows(this.page);
    if (this.page === Page.MEMBERSHIP) {
      fillRewards(view.getChild('lst_rewardshow'), rows[0]?.rewards);
      fillRewards(view.getChild('lst_rewardshow2'), rows[1]?.rewards);
      view.setPage('c_gatBule', this.status(rows[0], this.page));
      view.setPage('c_getYear', this.status(rows[1], this.page));
    } else if (this.page !== Page.OVERVIEW) {
      const { page } = this;
      const sorted = sortRows(
        rows.map((row) => ({ row, status: this.status(row, page), order: ORDER[this.status(row, page)] })),
      );
      const list = view.getChild(page === Page.LEVEL ? 'lst_mission' : 'lst_DailyGift');
      const render = page === Page.LEVEL ? this.renderLevel : this.renderDaily;
      list.itemRenderer = (index: number, item: UiComponent) =>
        render.call(this, sorted[index].row, sorted[index].status, item);
      list.numItems = sorted.length;
    }
  }

  private renderLevel(row: ChannelRow, status: VipStatus, item: UiComponent): void {
    item.setPage('c_state', status);
    item.getChild('title').text = row.desc ?? '';
    this.fillRow(row, status, item);
    const button = item.getChild('btn_get');
    button.setPage('c_type', this.yellow ? 2 : 0);
    button.offAll(this).onClick(this, this.buy);
    item
      .getChild('btn_up')
      .offAll(this)
      .onClick(this, () => {
        openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
          itemID: GameDataConfig.RESOURCE_ID_EXP,
          param: TemplateReader.getLanguageById(Text.PLAYER_LEVEL_FIRST),
        });
      });
  }

  private renderDaily(row: ChannelRow, status: VipStatus, item: UiComponent): void {
    const kind = (row.power ?? '').split(',')[0];
    item.setPage(
      'c_get',
      status === VipStatus.CLAIMABLE ? 3 : status === VipStatus.TAKEN ? 4 : (REQUIRED_MEMBERSHIP_PAGES[kind] ?? 2),
    );
    item.getChild('title').text = row.name ?? '';
    this.fillRow(row, status, item);
    (['btn_buy1', 'btn_buy2', 'btn_buy3'] as const).forEach((name, i) => {
      const button = item.getChild(name);
      button.setPage('c_type', this.yellow ? 2 : i ? 0 : 1);
      button.offAll(this).onClick(this, this.buy);
    });
  }

  private fillRow(row: ChannelRow, status: VipStatus, item: UiComponent): void {
    fillRewards(item.getChild('lst_item'), row.rewards);
    item
      .getChild('btn_add')
      .offAll(this)
      .onClick(this, () => {
        if (status === VipStatus.CLAIMABLE) claim(this.activity.activityId, row.id);
      });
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

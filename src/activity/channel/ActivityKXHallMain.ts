import type { ComPublicData } from '../../core/ComPublicData';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { REACHED } from '../../platform/giftStatus';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityWindow } from '../ActivityWindow';
import { type ChannelActivity, type ChannelRow, claim, rowsOfKind, sortRows } from './channelActivity';
import { showPictures } from './showPictures';

enum Page {
  /** A gift for the first visit. */
  WELCOME,
  /** Gifts for levels. */
  BY_LEVEL,
  /** A gift for each day. */
  DAILY,
}

/** Index of the activity's table for each page. */
const TABLES: Record<Page, number> = { [Page.WELCOME]: 0, [Page.BY_LEVEL]: 2, [Page.DAILY]: 1 };
/** Sort order by status: gifts to claim, then gifts not reached, then claimed gifts. */
const ORDER = [1, 0, 2];

/** Gifts of the host platform's game hall. Only the server decides who gets them. */
export class ActivityKXHallMain extends ActivityWindow<'PlatformActivitiesKX/com_HallMain'> {
  private activity!: ChannelActivity;
  private page = Page.WELCOME;

  constructor() {
    super('PlatformActivitiesKX/com_HallMain');
    const { view } = this;
    view.getChild('lst_tab2').on('clickitem', this, this.chooseTab);
    for (const name of ['btn_get', 'btn_get1'] as const)
      view.getChild(name).onClick(this, () => this.claimRow(this.rows(this.page)[0]));
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    this.page = Page.WELCOME;
    this.view.getChild('lst_tab2').selectedIndex = this.page;
    if (!super.onDisplay(record)) return false;
    const { view } = this;
    showPictures(this.activity, view.getChild('lod_bg'), view.getChild('lod_banner'), view.getChild('lod_hero'));
    return true;
  }

  /** Draws the gifts of the selected tab, and a red dot on each tab with a gift to claim. */
  refresh(activity: ChannelActivity): void {
    this.activity = activity;
    const { view, page } = this;
    const canClaim = (tab: Page) => this.rows(tab).some((row) => this.status(row) === REACHED);
    view.getChild('lst_tab2').children.forEach((tab, index) => tab.showRedPoint(canClaim(index)));
    view.setPage('c_type', page);
    if (page === Page.BY_LEVEL) {
      this.listLevels();
      return;
    }
    const [gift] = this.rows(page);
    // The two pages with a single gift have a list each.
    fillRewards(view.getChild(page === Page.WELCOME ? 'lst_rewards' : 'lst_rewards1'), gift?.rewards);
    view.setPage('c_state', this.status(gift));
  }

  private listLevels(): void {
    const gifts = sortRows(this.rows(Page.BY_LEVEL).map((row) => ({ row, order: ORDER[this.status(row)] })));
    const list = this.view.getChild('lst_mission');
    list.itemRenderer = (index: number, item: UiComponent) => this.render(gifts[index].row, item);
    list.numItems = gifts.length;
  }

  private rows(page: Page): ChannelRow[] {
    return rowsOfKind(this.activity, TABLES[page]);
  }

  private status(row: ChannelRow | undefined): number {
    return (row && this.activity.mapItem.get(Number(row.id))?.status) ?? 0;
  }

  private chooseTab(): void {
    this.page = this.view.getChild('lst_tab2').selectedIndex;
    this.refresh(this.activity);
  }

  private render(row: ChannelRow, item: UiComponent): void {
    item.getChild('title').text = row.desc ?? '';
    item.setPage('c_state', this.status(row));
    fillRewards(item.getChild('lst_item'), row.rewards);
    item.getChild('btn_add').offAll(this).onClick(this, this.claimRow, [row]);
  }

  private claimRow(row: ChannelRow | undefined): void {
    if (row && this.status(row) === REACHED) claim(this.activity.activityId, row.id);
  }
}

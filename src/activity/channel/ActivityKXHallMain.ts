import type { ComPublicData } from '../../core/ComPublicData';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { REACHED } from '../../platform/giftStatus';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityWindow } from '../ActivityWindow';
import { type ChannelActivity, type ChannelRow, claim, rowsOfKind, sortRows } from './channelActivity';
import { showPictures } from './showPictures';

/**
 * Index of the activity's table for each page. The page `BY_LEVEL` lists gifts for levels, each other page shows one
 * gift.
 */
const TABLES = [0, 2, 1];
const BY_LEVEL = 1;
/** Sort order by status: gifts to claim, then gifts not reached, then claimed gifts. */
const ORDER = [1, 0, 2];

/** Gifts of the host platform's game hall. Only the server decides who gets them. */
export class ActivityKXHallMain extends ActivityWindow<'PlatformActivitiesKX/com_HallMain'> {
  private activity!: ChannelActivity;
  private page = 0;

  constructor() {
    super('PlatformActivitiesKX/com_HallMain');
    const { view } = this;
    view.getChild('lst_tab2').on('clickitem', this, this.chooseTab);
    for (const name of ['btn_get', 'btn_get1'] as const)
      view.getChild(name).onClick(this, () => this.claimRow(this.rows(this.page)[0]));
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    this.page = 0;
    this.view.getChild('lst_tab2').selectedIndex = 0;
    if (!super.onDisplay(record)) return false;
    const { view } = this;
    showPictures(this.activity, view.getChild('lod_bg'), view.getChild('lod_banner'), view.getChild('lod_hero'));
    return true;
  }

  refresh(activity: ChannelActivity): void {
    this.activity = activity;
    const { view } = this;
    view
      .getChild('lst_tab2')
      .children.forEach((tab, page) => tab.showRedPoint(this.rows(page).some((row) => this.status(row) === REACHED)));
    view.setPage('c_type', this.page);
    if (this.page === BY_LEVEL) {
      const rows = sortRows(this.rows(this.page).map((row) => ({ row, order: ORDER[this.status(row)] })));
      const list = view.getChild('lst_mission');
      list.itemRenderer = (index: number, item: UiComponent) => this.render(rows[index].row, item);
      list.numItems = rows.length;
      return;
    }
    const [row] = this.rows(this.page);
    fillRewards(view.getChild(this.page ? 'lst_rewards1' : 'lst_rewards'), row?.rewards);
    view.setPage('c_state', this.status(row));
  }

  private rows(page: number): ChannelRow[] {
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

import type { UiComponent, UiOf } from '../engine/ui/UiComponent';

/** A notice of the host page, shown between `stime` and `endtime` (seconds). */
export interface Notice {
  type: string | number;
  stime: number;
  endtime: number;
  name: string;
  title: string;
  desc: string;
}

/** Type of the notices that are listed first. */
const IMPORTANT = '1';

/**
 * Returns the notices to show at time `now` (seconds): those of type `IMPORTANT`, then the others, each by start time.
 */
export function currentNotices(all: readonly Notice[], now: number): Notice[] {
  const rank = (notice: Notice) => (String(notice.type) === IMPORTANT ? 0 : 1);
  return all
    .filter(({ stime, endtime }) => stime <= now && endtime >= now)
    .sort((a, b) => rank(a) - rank(b) || a.stime - b.stime);
}

/** Notices of the login screen: titles at the side, the text of the selected one beside them. */
export class NoticeWindow {
  private noticeList: readonly Notice[] = [];

  constructor(
    readonly view: UiOf<'NewLogin/Notice'>,
    close: () => void,
  ) {
    view.getChild('lst_title').setRenderer(this, this.renderListItem);
    view.getChild('lst_title').on('clickitem', this, this.selectNotice);
    view.getChild('com_window').findChild('btn_close')?.onClick(null, close);
  }

  open(notices: readonly Notice[]): void {
    this.noticeList = notices;
    this.view.visible = true;
    this.noticeViewRefresh();
  }

  private noticeViewRefresh(): void {
    const list = this.view.getChild('lst_title');
    list.numItems = this.noticeList.length;
    list.selectedIndex = 0;
    list.scrollPane?.scrollTop();
    this.selectNotice();
  }

  private renderListItem(index: number, item: UiComponent): void {
    item.getChild('title').text = this.noticeList[index].name;
  }

  /** Shows title and text of the selected notice, from its beginning. */
  private selectNotice(): void {
    const notice = this.noticeList[this.view.getChild('lst_title').selectedIndex];
    const detail = this.view.getChild('com_detail');
    this.view.getChild('text_title').text = notice?.title ?? '';
    detail.getChild('title').text = notice?.desc ?? '';
    detail.scrollPane?.scrollTop();
  }
}

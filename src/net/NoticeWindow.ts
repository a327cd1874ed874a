import type { UiComponent, UiOf } from '../engine/ui/UiComponent';

/** A piece of news of the host page; shown between its two times (seconds). */
export interface Notice {
  type: string | number;
  stime: number;
  endtime: number;
  name: string;
  title: string;
  desc: string;
}

const FIRST = '1';

/** What is news now, the important first. */
export function currentNotices(all: readonly Notice[], now: number): Notice[] {
  const rank = (notice: Notice) => (String(notice.type) === FIRST ? 0 : 1);
  return all
    .filter(({ stime, endtime }) => stime <= now && endtime >= now)
    .sort((a, b) => rank(a) - rank(b) || a.stime - b.stime);
}

/** The news of the login screen: titles at the side, the chosen text beside them. */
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

  private selectNotice(): void {
    const notice = this.noticeList[this.view.getChild('lst_title').selectedIndex];
    const detail = this.view.getChild('com_detail');
    this.view.getChild('text_title').text = notice?.title ?? '';
    detail.getChild('title').text = notice?.desc ?? '';
    detail.scrollPane?.scrollTop();
  }
}

import { prompt } from '../core/prompt';
import { dayOfRun } from '../core/day';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { type ActivityRow, firstRows, rowById } from './activityRows';
import { dayOf } from './dayGrids';
import { PER_DAY } from './rowRules';

const DAY_CLOSED_TEXT = 108087;
/**
 * The titles and the picture of a day are in the row with the id day × `PER_DAY` + `TITLES_ROW` (days from 1). This row
 * is also the first mission of the day.
 */
const TITLES_ROW = 1001;

/** Pages of the controller `c_open`. */
enum DayPage {
  OPEN,
  LOCKED,
}

/** What the window provides for `DayTabs`. Days count from 0. */
interface DayWindow {
  readonly activity: ActivityInfo;
  /** The rows of each tab of a day. */
  tabsOf(day: number): ActivityRow[][];
  titleOf(rows: readonly ActivityRow[]): string;
  /** Whether a tab has a red dot. */
  wantsAttention(rows: readonly ActivityRow[], day: number): boolean;
  /** Draws the selected tab. Called when the player has selected another day or tab. */
  showFromTop(): void;
}

/**
 * Tabs for days that open one after another. Each day has tabs of its own. This class draws both lists and knows what is
 * selected. The window draws the contents.
 */
export class DayTabs {
  /** The selected day, from 0. */
  m_lastDaySelectIdx = 0;
  /** Index of the selected tab of this day. */
  tab = 0;

  constructor(
    private readonly window: DayWindow,
    private readonly days: UiList,
    private readonly tabs: UiList,
  ) {
    days.setRenderer(this, this.drawDay);
    tabs.setRenderer(this, this.drawTab);
    days.on('clickitem', this, this.onClickDayItem);
    tabs.on('clickitem', this, () => {
      this.tab = tabs.selectedIndex;
      window.showFromTop();
    });
  }

  /** Shows the tapped day and, if possible, the same tab as before. */
  private onClickDayItem(): void {
    const { selectedIndex: day } = this.days;
    const hasSameTab = this.tab < this.window.tabsOf(day).length;
    if (day > this.lastOpen) prompt(DAY_CLOSED_TEXT);
    else this.select(day, hasSameTab ? this.tab : 0);
    this.window.showFromTop();
  }

  select(day: number, tab: number): void {
    [this.m_lastDaySelectIdx, this.tab] = [day, tab];
  }

  /** Selects the first of `rows` whose day has come, with its tab. If there is none, selects the last open day. */
  selectFirstOpenRow(rows: readonly ActivityRow[]): void {
    const [firstRow] = rows.filter((row) => dayOf(row) <= this.lastOpen).sort((a, b) => a.id - b.id);
    if (!firstRow) return this.select(this.lastOpen, 0);
    const day = dayOf(firstRow);
    const tab = this.window.tabsOf(day).findIndex((rowsOfTab) => rowsOfTab.some(({ id }) => id === firstRow.id));
    this.select(day, Math.max(tab, 0));
  }

  /** Number of days; 0 while the activity's table is empty. */
  get count(): number {
    const lastRow = firstRows(this.window.activity).at(-1);
    return lastRow ? dayOf(lastRow) + 1 : 0;
  }

  /** Index of the last day that has begun. The first day can be looked at before the activity begins. */
  get lastOpen(): number {
    const now = CharData.getCurServerTime();
    const { startTime } = this.window.activity;
    return now < startTime ? 0 : Math.min(dayOfRun(startTime, now) - 1, this.count - 1);
  }

  /** The rows of the selected tab. */
  get rows(): ActivityRow[] {
    return this.window.tabsOf(this.m_lastDaySelectIdx)[this.tab] ?? [];
  }

  /** Draws the days, and the tabs of the selected day. */
  draw(): void {
    this.days.numItems = this.count;
    this.days.selectedIndex = this.m_lastDaySelectIdx;
    this.tabs.numItems = this.window.tabsOf(this.m_lastDaySelectIdx).length;
    this.tabs.selectedIndex = this.tab;
  }

  /** The row with the titles and the picture of a day. */
  titlesOf(day: number): ActivityRow | undefined {
    return rowById(this.window.activity, (day + 1) * PER_DAY + TITLES_ROW);
  }

  private drawDay(day: number, item: UiOf<'Activity/day_tab'>): void {
    const { window } = this;
    const titles = this.titlesOf(day);
    const isOpen = day <= this.lastOpen;
    item.setPage('c_open', isOpen ? DayPage.OPEN : DayPage.LOCKED);
    item.getChild('text_title').text = String(titles?.title ?? '');
    item.getChild('text_name').text = isOpen ? String(titles?.title2 ?? '') : '';
    item.showRedPoint(isOpen && window.tabsOf(day).some((rows) => window.wantsAttention(rows, day)));
  }

  private drawTab(tab: number, item: UiOf<'Activity/group_tab'>): void {
    const rows = this.window.tabsOf(this.m_lastDaySelectIdx)[tab];
    item.getChild('text_title').text = this.window.titleOf(rows);
    item.showRedPoint(this.window.wantsAttention(rows, this.m_lastDaySelectIdx));
  }
}

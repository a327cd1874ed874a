import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Page } from '../ui/framework/Page';
import { goToEvent, showDetail } from './calendarDetail';
import { TimeAxisLogic } from './TimeAxisLogic';
import { drawBar, drawBarRewards } from './calendarBar';

const DATE_TEXT = 1106131;
const MONDAY_TEXT = 105281;
const BARS = [1, 2, 3, 4, 5, 6, 7] as const;
const NO_EVENT = -1;

const pictureOf = (event: number) => `ui://AcEvent/calendar_${event}`;
const rowOf = (id: number) => TemplateReader.getTemplateById('Calendar', id);

/** Calendar of seven days with the events on each day, and a description of the chosen event. */
export class TimeAxis extends Page<'AcEvent/Com_calendar'> {
  private eventIds: number[] = [];
  private chosenEvent = NO_EVENT;
  private chosenBar = 0;
  private columnWidth = 0;

  constructor() {
    super('AcEvent/Com_calendar');
    this.view.getChild('list_day').setRenderer(this, this.drawDay);
    this.view.getChild('list_plan').setVirtual();
    this.view.getChild('list_plan').setRenderer(this, this.drawEvent);
    this.view.getChild('btn_go').onClick(this, this.onClickJump);
  }

  /** Opens the calendar. `update` chooses its first event, which is described below it. */
  override onDisplay(): boolean {
    super.onDisplay();
    TimeAxisLogic.updateData();
    this.chosenEvent = NO_EVENT;
    this.chosenBar = 0;
    this.update();
    GameEventManager.on(GameEventType.TIME_AXIS_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateAtMidnight);
    return true;
  }

  private updateAtMidnight(): void {
    const yesterday = TimeUtil.getMidNightTime(CharData.time, -1);
    if (TimeAxisLogic.m_tStar !== yesterday) TimeAxisLogic.updateData();
  }

  update(): void {
    const days = this.view.getChild('list_day');
    days.numItems = 7;
    this.columnWidth ||= days.getChildAt(0)?.width ?? 0;
    this.eventIds = [...TimeAxisLogic.m_mapMap.keys()].sort((a, b) => Number(rowOf(a)?.sort) - Number(rowOf(b)?.sort));
    this.view.getChild('list_plan').numItems = this.eventIds.length;
    this.updateDes();
  }

  /** Draws the date and the weekday at the head of a column. Today is marked. */
  private drawDay(index: number, item: UiOf<'AcEvent/Com_calendar.list_day_item'>): void {
    const time = TimeAxisLogic.m_tStar + index * DAY;
    const weekday = TimeUtil.getTimeDay2(time);
    const isToday = weekday === TimeAxisLogic.m_wCur;
    item.getChild('text_day').text = TemplateReader.getLanguageById2(
      DATE_TEXT,
      TimeUtil.getTimeMonth(time),
      TimeUtil.getTimeDate(time),
    );
    item.getChild('title').text = TemplateReader.getLanguageById((MONDAY_TEXT + weekday - 1) as TextId);
    item.setPage('c_state', isToday);
  }

  /** Draws an event: a bar for each time at which it runs in the seven days. A tap on a bar describes it. */
  private drawEvent(index: number, item: UiOf<'AcEvent/Com_calendar.list_plan_item'>): void {
    const id = this.eventIds[index];
    const { strName, aryItem: spans } = TimeAxisLogic.m_mapMap.get(id)!;
    const rewards = splitList(rowOf(id)?.rewards);
    BARS.forEach((number, i) => {
      const button = item.getChild(`btn_item${number}`);
      const span = spans[i];
      button.offAll(this);
      button.visible = !!span;
      if (!span) return;
      drawBar(button, span, { name: strName, columnWidth: this.columnWidth });
      const bar = button.getChild('bar_day');
      bar.getChild('icon').url = pictureOf(id);
      drawBarRewards(bar, rewards);
      bar.setPage('c_chosen', id === this.chosenEvent && i === this.chosenBar);
      button.onClick(this, () => {
        this.chosenEvent = id;
        this.chosenBar = i;
        this.updateDes();
      });
    });
  }

  /** Updates the description, because a new level may have unlocked the chosen event. */
  protected override belongingsChanged(): void {
    this.updateDes();
  }

  /** Describes the chosen event. If it has ended meanwhile, describes the first one in the list. */
  private updateDes(): void {
    if (!TimeAxisLogic.m_mapMap.has(this.chosenEvent)) this.chosenEvent = this.eventIds[0] ?? NO_EVENT;
    const row = rowOf(this.chosenEvent);
    const spans = TimeAxisLogic.m_mapMap.get(this.chosenEvent)?.aryItem;
    if (!row || !spans) return;
    if (!spans[this.chosenBar]) this.chosenBar = 0;
    TimeAxisLogic.viewInfo(this.chosenEvent);
    showDetail(this.view, row, spans[this.chosenBar]);
    this.view.getChild('icon_event').url = pictureOf(this.chosenEvent);
    // Marks the bar of the described event.
    this.view.getChild('list_plan').refreshVirtualList();
  }

  onClickJump(): void {
    const row = rowOf(this.chosenEvent);
    if (row) goToEvent(row);
  }
}

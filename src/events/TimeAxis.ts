import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Page } from '../ui/framework/Page';
import { goToEvent, showDetail } from './calendarDetail';
import type { TimeAxisItemData } from './TimeAxisItem';
import { TimeAxisLogic } from './TimeAxisLogic';

const DATE_TEXT = 1106131;
const MONDAY_TEXT = 105281;
/** Column of today: the calendar begins with yesterday. */
const TODAY = 2;
const BARS = [1, 2, 3, 4, 5, 6, 7] as const;

const rowOf = (id: number) => TemplateReader.getTemplateById('Calendar', id);

/** Calendar of seven days with the events on each day, and a description of the chosen event. */
export class TimeAxis extends Page<'AcEvent/Com_calendar'> {
  private ids: number[] = [];
  private chosen = -1;
  private index = 0;
  private columnWidth = 0;

  constructor() {
    super('AcEvent/Com_calendar');
    this.view.getChild('list_day').setRenderer(this, this.drawDay);
    this.view.getChild('list_plan').setVirtual();
    this.view.getChild('list_plan').setRenderer(this, this.drawEvent);
    this.view.getChild('btn_go').onClick(this, this.onClickJump);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    TimeAxisLogic.updateData();
    this.chosen = -1;
    this.index = 0;
    this.update();
    GameEventManager.on(GameEventType.TIME_AXIS_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateAtMidnight);
    return true;
  }

  private updateAtMidnight(): void {
    if (TimeAxisLogic.m_tStar !== TimeUtil.getMidNightTime(CharData.time, -1)) TimeAxisLogic.updateData();
  }

  update(): void {
    const days = this.view.getChild('list_day');
    days.numItems = 7;
    this.columnWidth ||= days.getChildAt(0)?.width ?? 0;
    this.ids = [...TimeAxisLogic.m_mapMap.keys()].sort((a, b) => Number(rowOf(a)?.sort) - Number(rowOf(b)?.sort));
    this.view.getChild('list_plan').numItems = this.ids.length;
    this.updateDes();
  }

  private drawDay(index: number, item: UiOf<'AcEvent/Com_calendar.list_day_item'>): void {
    const time = TimeAxisLogic.m_tStar + index * DAY;
    const weekday = TimeUtil.getTimeDay2(time);
    item.getChild('text_day').text = TemplateReader.getLanguageById2(
      DATE_TEXT,
      TimeUtil.getTimeMonth(time),
      TimeUtil.getTimeDate(time),
    );
    item.getChild('title').text = TemplateReader.getLanguageById((MONDAY_TEXT + weekday - 1) as TextId);
    item.setPage('c_state', weekday === TimeAxisLogic.m_wCur);
  }

  private drawEvent(index: number, item: UiOf<'AcEvent/Com_calendar.list_plan_item'>): void {
    const id = this.ids[index];
    const { strName, aryItem } = TimeAxisLogic.m_mapMap.get(id)!;
    for (const number of BARS) {
      const button = item.getChild(`btn_item${number}`);
      const span = aryItem[number - 1];
      button.offAll(this);
      button.visible = !!span;
      if (!span) continue;
      button.x = this.columnWidth * (span.wStar - 1);
      button.width = this.columnWidth * (span.wEnd - span.wStar + 1);
      const bar = button.getChild('bar_day');
      bar.max = span.wEnd - span.wStar + 1;
      bar.value = Math.max(0, TODAY - span.wStar + 1);
      bar.setPage('c_bg', span.tStar === -1 || span.tEnd > TimeAxisLogic.m_tEnd);
      bar.setPage('c_state', isRunning(span) ? 0 : 1);
      bar.getChild('text_name').text = strName;
      button.onClick(this, () => {
        this.chosen = id;
        this.index = number - 1;
        this.updateDes();
      });
    }
  }

  /** Updates the description, because a new level may have unlocked the chosen event. */
  protected override belongingsChanged(): void {
    this.updateDes();
  }

  private updateDes(): void {
    if (!TimeAxisLogic.m_mapMap.has(this.chosen)) this.chosen = this.ids[0] ?? -1;
    const row = rowOf(this.chosen);
    const spans = TimeAxisLogic.m_mapMap.get(this.chosen)?.aryItem;
    if (!row || !spans) return;
    if (!spans[this.index]) this.index = 0;
    TimeAxisLogic.viewInfo(this.chosen);
    showDetail(this.view, row, spans[this.index]);
  }

  onClickJump(): void {
    const row = rowOf(this.chosen);
    if (row) goToEvent(row);
  }
}

function isRunning({ tStar, tEnd, wStar, wEnd }: TimeAxisItemData): boolean {
  if (tStar === -1 || tEnd === -1) return wStar <= TODAY && TODAY <= wEnd;
  return tStar <= CharData.time && CharData.time <= tEnd;
}

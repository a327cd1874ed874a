import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { DAY, HOUR } from '../../core/day';
import type { UiButton } from '../../engine/ui/UiButton';
import { QF_Window } from '../../ui/framework/QF_Window';
import { type CityCellData, CrusadePlan } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { formatLegionName, LegionNameForm } from '../legionNames';

const HOURS = 24;
/** Days that can be chosen. These are also the pages of the controller `c_state` of the window. */
const TODAY = 0;
const TOMORROW = 1;
/** Pages of the controller `c_state` of an hour. */
enum HourPage {
  FREE = 0,
  /** Free, and the table names an event at this hour. */
  EVENT = 1,
  OVER = 2,
  /** A legion has booked the hour. */
  BOOKED = 3,
  /** Too close to a booked hour. */
  NO_ROOM = 6,
}

/**
 * Selection of the hour, today or tomorrow, at which a crusade (planned attack on a city) starts. The first free hour
 * is chosen already. `confirm` sends the chosen time to the window where the crusade is planned.
 */
export class LegionTFSelectTime extends QF_Window<'Legion/win_CrusadeTime'> {
  private city!: CityCellData;
  /** The chosen hour, from 0 to 23; -1 for none. */
  private hour = -1;
  /** Midnight before the listed hours. A new day may begin before the player confirms an hour. */
  private midnight = 0;

  constructor() {
    super('Legion/win_CrusadeTime');
    const { view } = this;
    const list = view.getChild('lst_time');
    list.setRenderer(this, this.drawHour);
    list.on('clickitem', this, () => this.choose(list.selectedIndex));
    view.getChild('btn_today').onClick(this, this.showDay);
    view.getChild('btn_tomorrow').onClick(this, this.showDay);
    view.getChild('btn_release').onClick(this, this.confirm);
  }

  /** Shows the hours of today for the city `record.param`, or those of tomorrow if no hour of today is free. */
  override onDisplay(record: ComPublicData): boolean {
    const city = CityData.inst.getCityInfo(record.param);
    if (!city) return false;
    this.city = city;

    const firstDay = [TODAY, TOMORROW].find((day) => this.firstFreeHour(day) >= 0);
    if (firstDay === undefined) {
      prompt(Text.NO_FREE_HOUR, city.m_temCity?.name);
      return false;
    }

    super.onDisplay(record);
    this.view.setPage('c_state', firstDay);
    this.showDay();
    GameEventManager.on(GameEventType.CITY_UPDATE, this, this.cityChanged);
    return true;
  }

  /** The shown day: `TODAY` or `TOMORROW`. */
  private get day(): number {
    return this.view.getController('c_state').selectedIndex;
  }

  private firstFreeHour(day: number): number {
    return Array.from({ length: HOURS }, (_, hour) => hour).findIndex(
      (hour) => this.city.getTFState(day, hour) === CrusadePlan.POSSIBLE,
    );
  }

  private showDay(): void {
    this.hour = this.firstFreeHour(this.day);
    this.update();
    if (this.hour >= 0) this.view.getChild('lst_time').scrollToView(this.hour);
  }

  private update(): void {
    const list = this.view.getChild('lst_time');
    this.midnight = TimeUtil.getTodayTimeStamp(0);
    list.numItems = HOURS;
    list.selectedIndex = this.hour;
  }

  /** Draws an hour: whether it is free, the event at this hour, and which legion has booked it. */
  private drawHour(hour: number, item: UiButton<'Legion/win_CrusadeTime.lst_time_item'>): void {
    const events = TemplateReader.getTemplateArray(TemplateReader.FACTION_CRUSADE);
    const event = events.find(({ time }) => time === hour);
    const legion = this.city.getTFLegionID(this.day, hour);
    item.name = `hour_${hour}`;
    item.setPage('c_state', legion ? HourPage.BOOKED : this.pageOfUnbookedHour(hour, !!event));
    item.getChild('title').text = `${hour}:00`;
    item.getChild('text_event').text = event?.name ?? '';
    item.getChild('text_legion').text = formatLegionName(legion, LegionNameForm.TAG_AND_NAME);
  }

  /** An hour that no legion has booked can still be over, or too close to a booked one. */
  private pageOfUnbookedHour(hour: number, hasEvent: boolean): HourPage {
    switch (this.city.getTFState(this.day, hour)) {
      case CrusadePlan.HOUR_OVER:
        return HourPage.OVER;
      case CrusadePlan.ALL_TAKEN:
        return HourPage.BOOKED;
      case CrusadePlan.NO_ROOM:
        return HourPage.NO_ROOM;
      default:
        return hasEvent ? HourPage.EVENT : HourPage.FREE;
    }
  }

  /** Updates the hours: another legion may have taken the selected one. */
  private cityChanged(): void {
    // After midnight "Today" would mean another day than the one from which the player has chosen.
    if (TimeUtil.getTodayTimeStamp(0) !== this.midnight) return;
    if (this.hour >= 0 && this.city.getTFState(this.day, this.hour) !== CrusadePlan.POSSIBLE) this.hour = -1;
    this.update();
  }

  /** Chooses an hour. If it is not available, the previous choice stays. */
  private choose(hour: number): void {
    const state = this.city.getTFState(this.day, hour);
    if (state === CrusadePlan.POSSIBLE) this.hour = hour;
    else if (state === CrusadePlan.LEGION_LEVEL) prompt(Text.LEGION_LEVEL_TOO_LOW);
    else if (state === CrusadePlan.HOUR_OVER) prompt(Text.HOUR_IS_OVER);
    this.update();
  }

  private confirm(): void {
    const startTime = this.hour < 0 ? -1 : this.midnight + this.hour * HOUR + this.day * DAY;
    GameEventManager.event(GameEventType.LEGION_TF_SELECT_TIME, [startTime]);
    this.closeInterface();
  }
}

import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { goText } from './goText';
import { ENDLESS, type TimeAxisItemData } from './TimeAxisItem';

const ALL_WEEK_TEXT = 1106132;

type Row = RowOf<'Calendar'>;

/** Page `c_btn` of the button that opens an event. */
export enum EventButton {
  ENABLED,
  GREY,
}
/** Which parts of the description an event has: its text, its rewards, or both. Pages of the controller `c_item`. */
enum Parts {
  BOTH,
  TEXT,
  REWARDS,
  NONE,
}

/** Level at which the event is unlocked. */
const levelOf = (row: Row) => FunctionManage.inst.getOpenLVEx(row.function ?? '');

/**
 * Describes an entry of the calendar with its time, its rewards and the button that opens the event. `view` is the
 * calendar page or its pop-up.
 */
export function showDetail(
  view: UiOf<'AcEvent/Com_calendar'> | UiOf<'AcEvent/win_function_tips'>,
  row: Row,
  span: TimeAxisItemData,
): void {
  // Both views have the children and controllers that are used here.
  const part = view as UiOf<'AcEvent/win_function_tips'>;
  const rewards = ComFunConfig.StringToArray(row.rewards).filter(Boolean);
  part.setPage('c_item', partsOf(!!row.describe, rewards.length > 0));
  part.getChild('text_name').text = row.name;
  part.getChild('test_desc').text = row.describe ?? '';
  part.getChild('text_time').text = timeText(span);
  const list = part.getChild('list_reward');
  list.itemRenderer = (index: number, item: UiComponent) =>
    ComSlot.setComSlot(item, rewards[index], true).setOnClick(true);
  list.numItems = rewards.length;
  part.getChild('btn_go').text = goText(levelOf(row));
  const now = CharData.time;
  // The column `jump` is 1 for events that can be opened at any time.
  const isAlwaysOpen = row.jump === 1 || span.tStar === ENDLESS;
  const isRunning = now >= span.tStar && now < span.tEnd;
  part.setPage('c_btn', isAlwaysOpen || isRunning ? EventButton.ENABLED : EventButton.GREY);
}

function partsOf(hasText: boolean, hasRewards: boolean): Parts {
  if (hasText) return hasRewards ? Parts.BOTH : Parts.TEXT;
  return hasRewards ? Parts.REWARDS : Parts.NONE;
}

/** First and last day of an event. An event on fixed weekdays has none: the calendar shows its days. */
function timeText({ tStar, tEnd }: TimeAxisItemData): string {
  if (tStar === ENDLESS) return TemplateReader.getLanguageById(ALL_WEEK_TEXT);
  if (!(tStar > 0 && tEnd > 0)) return '';
  return [tStar, tEnd].map((time) => TimeUtil.getDateTimeStr(time, 'ymd').replace(/[.-]/g, '/')).join('——');
}

/** Hours of an event, such as "20:00–21:00". An event on fixed weekdays has none: its bar shows the days. */
export function hoursText({ tStar: start, tEnd: lastSecond }: TimeAxisItemData): string {
  if (start === ENDLESS) return TemplateReader.getLanguageById(ALL_WEEK_TEXT);
  if (!(start > 0 && lastSecond > 0)) return '';
  return [start, lastSecond + 1].map((time) => TimeUtil.getDateTimeStr(time, 'hm')).join('–');
}

/** Opens the event. If the player's level is too low, shows where he can gain experience. */
export function goToEvent(row: Row): void {
  const { PanelManage } = ManageBasis;
  PanelManage.hidePanel(PanelManageIdx.TIME_AXIS_INFO);
  const level = levelOf(row);
  if (level > CharData.lv) {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
      itemID: GameDataConfig.RESOURCE_ID_EXP,
      memo: TemplateReader.getLanguageById2(Text.LEVEL_UNLOCKS, level, row.name),
    });
    return;
  }
  PanelManage.hidePanel(PanelManageIdx.TIME_AXIS);
  PanelManage.Jump(row.pl_id, row.pl_param);
}

import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';

const ROW_HEIGHT = 28;

const scrollByRow = (list: UiList) => list.scrollPane!.scrollDown(1, true);

/**
 * Lists recorded prizes. If there are more than `fit`, the list scrolls one row every few seconds until the timers of
 * `owner` are cleared.
 */
export function rollRecords(owner: object, list: UiList, records: readonly string[], fit: number): void {
  const needsScrolling = records.length > fit;
  if (needsScrolling) list.setVirtualAndLoop();
  else list.setVirtual();
  list.itemRenderer = (index: number, line: UiOf<'RecruitLimitedTime/record'>) =>
    void (line.getChild('text_des').text = records[index]);
  list.numItems = records.length;
  const seconds = numberSetting(Setting.RECORDS_ROLL_EVERY);
  if (!needsScrolling || seconds <= 0) {
    timer.clear(owner, scrollByRow);
    return;
  }
  list.scrollPane!.scrollStep = ROW_HEIGHT;
  // An update of the records must not restart the interval.
  if (!timer.isPending(owner, scrollByRow)) timer.loop(1000 * seconds, owner, scrollByRow, [list]);
}

import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';

const LINE = 28;

const rollOn = (list: UiList) => list.scrollPane!.scrollDown(1, true);

/**
 * Lists recorded prizes. If there are more than `fit`, the list scrolls one row every few seconds until the timers of
 * `owner` are cleared.
 */
export function rollRecords(owner: object, list: UiList, records: readonly string[], fit: number): void {
  const scrolls = records.length > fit;
  if (scrolls) list.setVirtualAndLoop();
  else list.setVirtual();
  list.itemRenderer = (index: number, line: UiOf<'RecruitLimitedTime/record'>) =>
    void (line.getChild('text_des').text = records[index]);
  list.numItems = records.length;
  const seconds = numberSetting(Setting.RECORDS_ROLL_EVERY);
  if (!scrolls || seconds <= 0) {
    timer.clear(owner, rollOn);
    return;
  }
  list.scrollPane!.scrollStep = LINE;
  // An update of the records must not restart the interval.
  if (!timer.isPending(owner, rollOn)) timer.loop(1000 * seconds, owner, rollOn, [list]);
}

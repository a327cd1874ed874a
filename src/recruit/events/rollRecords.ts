import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';

const LINE = 28;

const rollOn = (list: UiList) => list.scrollPane!.scrollDown(1, true);

/** Shows what others have won. More lines than fit go round, one every few seconds, until the owner's timers end. */
export function rollRecords(owner: object, list: UiList, records: readonly string[], fit: number): void {
  const goesRound = records.length > fit;
  if (goesRound) list.setVirtualAndLoop();
  else list.setVirtual();
  list.itemRenderer = (index: number, line: UiOf<'RecruitLimitedTime/record'>) =>
    void (line.getChild('text_des').text = records[index]);
  list.numItems = records.length;
  const seconds = numberSetting(Setting.RECORDS_ROLL_EVERY);
  if (!goesRound || seconds <= 0) {
    timer.clear(owner, rollOn);
    return;
  }
  list.scrollPane!.scrollStep = LINE;
  // However often they are drawn anew, the next one has its turn.
  if (!timer.isPending(owner, rollOn)) timer.loop(1000 * seconds, owner, rollOn, [list]);
}

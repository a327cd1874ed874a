/*
 * Shows the court's log in a virtual list and records how far the player has read it. The
 * constructor only sets up the row renderer, which looks up its entry by index in `lines`.
 * `onDisplay` fills `lines` first and then sets the row count, so the renderer finds its entries.
 */
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { kingsLegion } from '../kingsLegion';
import { PalaceData } from '../PalaceData';
import { timeOfLogEntry } from '../courtNews';
import { logText } from './posts';

/** The court's log: appointments and favours, the latest first. */
export class PalaceVisitCommand extends QF_Window<'Palace/win_info'> {
  private lines: string[] = [];

  constructor() {
    super('Palace/win_info');
    const list = this.view.getChild('lst_zl_log');
    list.setVirtual();
    list.setRenderer(this, (index: number, row: UiOf<'Palace/win_info.lst_zl_log_item'>) => {
      const line = this.lines[index];
      const time = timeOfLogEntry(line);
      row.getChild('title').text = logText(
        line,
        TimeUtil.getDateTimeStr(time, TimeUtil.isToday(time) ? TimeUtil.hms : TimeUtil.ymd),
      );
    });
  }

  /** Shows the log. Its entries then count as seen. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    // A copy keeps rows that are drawn later, while scrolling, in step with the row count even if
    // the log's array changes meanwhile.
    this.lines = [...PalaceData.inst.jobDesc];
    const isThroneVacant = !kingsLegion();
    this.view.setPage('c_state', isThroneVacant);
    this.view.getChild('lst_zl_log').numItems = this.lines.length;
    if (this.lines.length) {
      // Entry 0 is the latest, so its time covers all the others. It is stored before the event,
      // so that listeners can read the new value. An empty log leaves the stored time alone.
      GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_PALACE_COMMAND_VIEW_TIME, timeOfLogEntry(this.lines[0]));
      GameEventManager.event(GameEventType.PALACE_VISIT_COMMAND_UPDATE);
    }
    return true;
  }
}

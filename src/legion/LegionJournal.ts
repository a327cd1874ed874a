/*
 * Lists the legion's log entries in a scrolling window. Opening it sets the row count from the log
 * in `LegionData`; the renderer then fetches each entry by index when its row is drawn, and splits
 * it into the two arguments of the line's text.
 */
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData } from './LegionData';

const LINE_TEXT = 601281;

/** Splits an entry "milliseconds&text". Entries of today show the time, older ones the date. */
function journalLine(entry: string, now: number): [time: string, text: string] {
  // Only the first "&" separates, so the text may contain more: "5000&A&B" gives 5 seconds and
  // "A&B".
  const separator = entry.indexOf('&');
  const seconds = Number(entry.slice(0, separator)) / 1000;
  const time = TimeUtil.isSameDay(seconds, now)
    ? TimeUtil.getDateTimeStr(seconds, TimeUtil.hms)
    : `${TimeUtil.getTimeMonth(seconds)}-${TimeUtil.getTimeDate(seconds)}`;
  return [time, entry.slice(separator + 1)];
}

/** What has happened in the legion lately. */
export class LegionJournal extends QF_Window<'Legion/LegionJournal'> {
  constructor() {
    super('Legion/LegionJournal');
    const list = this.view.getChild('lst_Interior');
    list.setVirtual();
    list.setRenderer(this, (index: number, item: UiOf<'Legion/LegionJournal.lst_Interior_item'>) => {
      const entry = LegionData.inst.m_sLegionInteriorData.m_aryLog[index];
      item.getChild('text_message').text = TemplateReader.getLanguageById2(
        LINE_TEXT,
        ...journalLine(entry, CharData.time),
      );
    });
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const list = this.view.getChild('lst_Interior');
    // The renderer indexes the log without a check, so the row count must not exceed the log's
    // length.
    list.numItems = LegionData.inst.m_sLegionInteriorData.m_aryLog.length;
    list.scrollToView(0);
    return true;
  }
}

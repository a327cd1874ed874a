import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';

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

// Texts about the prizes that players have won, made from the server's records.

const WON_TEXT = 108516;
export const ALSO_WON_TEXT = 108523;
const CONGRATULATIONS_TEXT = 110141;

/**
 * Parses the record of a prize: "name,item,count", and perhaps a fourth field. "1" there selects `ALSO_WON_TEXT`. Reads
 * from the end, because names may contain commas.
 */
function readRecord(record: string): { name: string; item: string; count: string; isMarked: boolean } {
  const fields = record.split(',');
  const hasMark = fields.length > 3 && /^[01]$/.test(fields.at(-1)!);
  const mark = hasMark ? fields.pop() : '0';
  const count = fields.pop()!;
  const item = fields.pop()!;
  return { name: fields.join(','), item, count, isMarked: mark === '1' };
}

/**
 * Texts that name winners and their prizes, the latest first. Without `text`, the fourth field of each record selects
 * the text. Records with unknown items are left out.
 */
export function recordTexts(records: readonly string[], text?: TextId): string[] {
  const oldestFirst = records.flatMap((record) => {
    const { name, item, count, isMarked } = readRecord(record);
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, item);
    if (!row) return [];
    const color = ResConfig.getTxtQulityColor(row.quality);
    const recordText = text ?? (isMarked ? ALSO_WON_TEXT : WON_TEXT);
    return TemplateReader.getLanguageById2(recordText, name, `[color=${color}]${row.name} x${count}[/color]`);
  });
  return oldestFirst.reverse();
}

/**
 * Splits the records into texts about the main prize (`m_aryRecord1`) and about all other prizes (`m_aryRecord2`), the
 * latest first. `greatest` is the main prize as "type:item:count".
 */
export function splitRecords(
  records: readonly string[],
  greatest: string,
): { m_aryRecord1: string[]; m_aryRecord2: string[] } {
  const mainPrize = greatest.split(':').slice(1).join(':');
  const isMainPrize = (record: string) => {
    const { item, count } = readRecord(record);
    return `${item}:${count}` === mainPrize;
  };
  const mainTexts = recordTexts(records.filter(isMainPrize));
  return {
    m_aryRecord1: mainTexts.map((text) => TemplateReader.getLanguageById2(CONGRATULATIONS_TEXT, text)),
    m_aryRecord2: recordTexts(records.filter((record) => !isMainPrize(record))),
  };
}

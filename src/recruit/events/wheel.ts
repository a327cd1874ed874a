import { ResConfig } from '../../core/ResConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';

export type WheelRow = RowOf<'Recruit'>;

export const MAX_NUMBER = 16;
const STEP = 2;
const GROUP = 5;
const WON_TEXT = 108516;
export const ALSO_WON_TEXT = 108523;
const CONGRATULATIONS_TEXT = 110141;
/** Widths of the five sections of the progress bar, in percent. Each section ends at a reward. */
const WIDTHS = [14, 20, 20, 20, 26];

/** Table rows of the 16 prizes in their order on the wheel. The first one is the main prize. */
export const prizes = (): WheelRow[] =>
  Array.from({ length: MAX_NUMBER }, (_, i) => rows().find(({ sort, type }) => type !== STEP && sort === i + 1)!);

/** Rows of the rewards for reaching a number of draws. */
export const steps = (): WheelRow[] => rows().filter(({ type }) => type === STEP);

const rows = () => TemplateReader.getTemplateArray('Recruit');

/**
 * The player gets rewards for reaching certain numbers of draws, and five of them are visible. Returns the index of the
 * first visible one: the five with the first unclaimed reward, or the last five if all are claimed.
 */
export function firstStep(count: number, isTaken: (index: number) => boolean): number {
  const next = Array.from({ length: count }, (_, i) => i).findIndex((i) => !isTaken(i));
  const group = next < 0 ? Infinity : Math.floor(next / GROUP);
  return Math.max(0, Math.min(group * GROUP, count - GROUP));
}

/** Value of the progress bar above the visible rewards, in percent. */
export function stepProgress(targets: readonly number[], first: number, draws: number): number {
  let from = first ? targets[first - 1] : 0;
  let sum = 0;
  for (const [i, width] of WIDTHS.entries()) {
    const target = targets[first + i];
    if (target === undefined) break;
    if (draws < target) return sum + (width * Math.max(draws - from, 0)) / (target - from);
    sum += width;
    from = target;
  }
  return sum;
}

interface Turn {
  /** Places on the wheel that the frame passes. `at` is the time since the start of the turn, in milliseconds. */
  visits: { place: number; at: number }[];
  /** Milliseconds from the start of this turn until the next turn may begin. */
  end: number;
}

/**
 * Route of the frame that marks the drawn prize: from place `from` one full turn, then on to `place`. `pace` is the
 * time for each place in milliseconds.
 */
export function turnTo(from: number, place: number, pace: number): Turn {
  const way = place > from ? place - from : MAX_NUMBER - from + place;
  const last = MAX_NUMBER + way;
  let end = 0;
  const visits = Array.from({ length: last + 1 }, (_, i) => {
    const visit = { place: (from + i) % MAX_NUMBER, at: end };
    // The frame stays longer on the last places, so that it slows down before it stops.
    end += pace + Math.max(0, i - (last - GROUP)) * 50;
    return visit;
  });
  return { visits, end };
}

/**
 * Parses the record of a prize: "name,item,count", and perhaps a fourth field. "1" there selects `ALSO_WON_TEXT`. Reads
 * from the end, because names may contain commas.
 */
function readRecord(record: string): { name: string; item: string; count: string; mark: boolean } {
  const fields = record.split(',');
  const marks = fields.length > 3 && /^[01]$/.test(fields.at(-1)!) ? 1 : 0;
  const [item, count] = fields.slice(fields.length - 2 - marks, fields.length - marks);
  const name = fields.slice(0, fields.length - 2 - marks).join(',');
  return { name, item, count, mark: marks > 0 && fields.at(-1) === '1' };
}

/**
 * Texts that name winners and their prizes, the latest first. Without `text`, the fourth field of each record selects
 * the text. Records with unknown items are left out.
 */
export function recordTexts(records: readonly string[], text?: TextId): string[] {
  const lines = records.flatMap((record) => {
    const { name, item, count, mark } = readRecord(record);
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, item);
    if (!row) return [];
    const color = ResConfig.getTxtQulityColor(row.quality);
    const words = text ?? (mark ? ALSO_WON_TEXT : WON_TEXT);
    return TemplateReader.getLanguageById2(words, name, `[color=${color}]${row.name} x${count}[/color]`);
  });
  return lines.reverse();
}

/**
 * Splits the records into texts about the main prize (`m_aryRecord1`) and about all other prizes (`m_aryRecord2`), the
 * latest first. `greatest` is the main prize as "type:item:count".
 */
export function splitRecords(
  records: readonly string[],
  greatest: string,
): { m_aryRecord1: string[]; m_aryRecord2: string[] } {
  const isGreatest = (record: string) => {
    const { item, count } = readRecord(record);
    return greatest.split(':').slice(1).join(':') === `${item}:${count}`;
  };
  return {
    m_aryRecord1: recordTexts(records.filter(isGreatest)).map((text) =>
      TemplateReader.getLanguageById2(CONGRATULATIONS_TEXT, text),
    ),
    m_aryRecord2: recordTexts(records.filter((record) => !isGreatest(record))),
  };
}

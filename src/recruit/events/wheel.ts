import type { ActivityInfo } from '../../activity/ActivityInfo';
import { ResConfig } from '../../core/ResConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';

export type WheelRow = RowOf<'Recruit'>;

export const MAX_NUMBER = 16;
/** Value of the column `type` for rewards that the player gets for a number of draws. Other rows are prizes. */
const DRAW_REWARD = 2;
/** Number of rewards for draws that are visible at the same time. */
const VISIBLE_STEPS = 5;
/** Number of places over which the frame slows down. */
const SLOW_PLACES = 5;
const MS_SLOWER_PER_PLACE = 50;
const WON_TEXT = 108516;
export const ALSO_WON_TEXT = 108523;
const CONGRATULATIONS_TEXT = 110141;
/** Widths of the five sections of the progress bar, in percent. Each section ends at a reward. */
const SECTION_WIDTHS = [14, 20, 20, 20, 26];

/** Table rows of the 16 prizes in their order on the wheel. The first one is the main prize. */
export const prizes = (): WheelRow[] =>
  Array.from({ length: MAX_NUMBER }, (_, i) =>
    rows().find(({ sort, type }) => type !== DRAW_REWARD && sort === i + 1)!,
  );

/** Table rows of the rewards for reaching a number of draws. */
export const steps = (): WheelRow[] => rows().filter(({ type }) => type === DRAW_REWARD);

const rows = () => TemplateReader.getTemplateArray('Recruit');

/** Rewards "type:id:count" of a row. Empty until the server has sent the featured hero or troop type. */
export function rewardsOf(activity: ActivityInfo | null, { rewards }: WheelRow): string {
  const text = activity?.filled(rewards) ?? '';
  const isFilled = !!text.split(':')[1];
  return isFilled ? text : '';
}

/**
 * The player gets rewards for reaching certain numbers of draws, and five of them are visible. Returns the index of the
 * first visible one: the five with the first unclaimed reward, or the last five if all are claimed.
 */
export function firstStep(count: number, isTaken: (index: number) => boolean): number {
  const firstUnclaimed = Array.from({ length: count }, (_, i) => i).findIndex((i) => !isTaken(i));
  const lastStart = Math.max(0, count - VISIBLE_STEPS);
  if (firstUnclaimed < 0) return lastStart;
  const startOfGroup = Math.floor(firstUnclaimed / VISIBLE_STEPS) * VISIBLE_STEPS;
  return Math.min(startOfGroup, lastStart);
}

/**
 * Value of the progress bar above the visible rewards, in percent. `targets` are the numbers of draws for all rewards,
 * and `first` is the index of the first visible one.
 */
export function stepProgress(targets: readonly number[], first: number, draws: number): number {
  let sectionStart = first ? targets[first - 1] : 0;
  let filledWidth = 0;
  for (const [i, width] of SECTION_WIDTHS.entries()) {
    const sectionEnd = targets[first + i];
    if (sectionEnd === undefined) break;
    if (draws < sectionEnd)
      return filledWidth + (width * Math.max(draws - sectionStart, 0)) / (sectionEnd - sectionStart);
    filledWidth += width;
    sectionStart = sectionEnd;
  }
  return filledWidth;
}

interface Turn {
  /** Places on the wheel that the frame passes. `at` is the time since the start of the turn, in milliseconds. */
  visits: { place: number; at: number }[];
  /** Milliseconds from the start of this turn until the next turn may begin. */
  duration: number;
}

/**
 * Route of the frame that marks the drawn prize: from place `from` one full turn, then on to `place` (0 to 15). The
 * frame stays on each place for `msPerPlace`, and longer on the last ones, so that it slows down before it stops.
 */
export function turnTo(from: number, place: number, msPerPlace: number): Turn {
  const isAhead = place > from;
  const placesAfterTurn = isAhead ? place - from : place - from + MAX_NUMBER;
  const placesToPass = MAX_NUMBER + placesAfterTurn;
  const visits: Turn['visits'] = [];
  let time = 0;
  for (let passed = 0; passed <= placesToPass; passed++) {
    visits.push({ place: (from + passed) % MAX_NUMBER, at: time });
    const placesLeft = placesToPass - passed;
    const slowPlaces = Math.max(0, SLOW_PLACES - placesLeft);
    time += msPerPlace + slowPlaces * MS_SLOWER_PER_PLACE;
  }
  return { visits, duration: time };
}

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

import { ResConfig } from '../../core/ResConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';

export type WheelRow = RowOf<'Recruit'>;

export const MAX_NUMBER = 16;
const STEP = 2;
const GROUP = 5;
const WON: TextId = 108516;
/** Shares of the bar that the five shown steps take. */
const WIDTHS = [14, 20, 20, 20, 26];

/** The row of each place, the featured one first. */
export const prizes = (): WheelRow[] =>
  Array.from({ length: MAX_NUMBER }, (_, i) => rows().find(({ sort, type }) => type !== STEP && sort === i + 1)!);

/** Rewards for the number of draws. */
export const steps = (): WheelRow[] => rows().filter(({ type }) => type === STEP);

const rows = () => TemplateReader.getTemplateArray('Recruit');

/** The first of the five steps that show: those with the next one to take, or the last. */
export function firstStep(count: number, isTaken: (index: number) => boolean): number {
  const next = Array.from({ length: count }, (_, i) => i).findIndex((i) => !isTaken(i));
  const group = next < 0 ? Infinity : Math.floor(next / GROUP);
  return Math.max(0, Math.min(group * GROUP, count - GROUP));
}

/** How full the bar above the shown steps is, in per cent. */
export function stepProgress(targets: readonly number[], first: number, draws: number): number {
  let [from, sum] = [first ? targets[first - 1] : 0, 0];
  for (const [i, width] of WIDTHS.entries()) {
    const target = targets[first + i];
    if (target === undefined) break;
    if (draws < target) return sum + (width * Math.max(draws - from, 0)) / (target - from);
    sum += width;
    from = target;
  }
  return sum;
}

/** The places that the frame visits: a whole turn, then on to the prize. Each with the time at which it gets there. */
export function turnTo(from: number, place: number, pace: number): { place: number; at: number }[] {
  const way = place > from ? place - from : MAX_NUMBER - from + place;
  const last = MAX_NUMBER + way;
  let at = 0;
  return Array.from({ length: last + 1 }, (_, i) => {
    const visit = { place: (from + i) % MAX_NUMBER, at };
    // It slows down before it stops.
    at += pace + Math.max(0, i - (last - GROUP)) * 50;
    return visit;
  });
}

/** "name,item,count", read from its end: names may hold anything. */
export function recordText(record: string): string {
  const fields = record.split(',');
  const flag = fields.length > 3 && /^[01]$/.test(fields.at(-1)!) ? 1 : 0;
  const [item, count] = fields.slice(fields.length - 2 - flag, fields.length - flag);
  const row = TemplateReader.getTemplateById(TemplateReader.ITEM, item);
  if (!row) return '';
  const name = fields.slice(0, fields.length - 2 - flag).join(',');
  const color = ResConfig.getTxtQulityColor(row.quality);
  return TemplateReader.getLanguageById2(WON, name, `[color=${color}]${row.name} x${count}[/color]`);
}

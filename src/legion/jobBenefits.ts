import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { hasId } from '../core/hasId';
import { ManageBasis } from '../core/ManageBasis';
import { itemName } from '../core/names';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';

type Fame = TableRows['FACTION_FAME'];

const LEVY_TEXT = 601802;
const LINE_WIDTH = 456;
const LETTER_WIDTH = 12;

const percent = (share: number) => `[color=${GameDataConfig.RGB_C_Yellow}]${Math.floor(share / 100)}%[/color]`;

/** Pay of a post at a reputation level: its wage, and its bonuses on the levies from cities and buildings. */
export function jobBenefits(fame: Fame, job: 1 | 2 | 3 | 4, end: '\n' | '|' = '\n') {
  const season = ManageBasis.CrossServerLogic.isCrossService();
  const leftOut = season ? '' : TemplateReader.getGameConfig(Setting.NOT_LEVIED);
  const peace = fame[`LegionLevyPeace${job}`];
  const wages = splitList(fame[`wages${job}`]).map((entry) => {
    const [, id, count] = entry.split(':');
    return `${itemName(id)}*${count}`;
  });
  return {
    wages: wages.join(','),
    levy: season
      ? inColumns(fame[`LegionLevy${job}`], '', end)
      : peace
        ? TemplateReader.getLanguageById2(LEVY_TEXT, percent(peace))
        : '',
    buildings: inColumns(fame[`BuildingLevy${job}`], leftOut, end),
  };
}

/** Rights and pay of a post at a reputation level, one text for each line. */
export function benefitLines(job: TableRows['FACTION_JOB'], fame: Fame): string[] {
  const season = ManageBasis.CrossServerLogic.isCrossService();
  const ofNow = (text: string) => text.split(';')[season ? 1 : 0] ?? text.split(';')[0];
  const { wages, levy, buildings } = jobBenefits(fame, job.id as 1, '|');
  const text = `${ComFunConfig.formate2(ofNow(job.power), [levy, buildings].filter(Boolean))}\n${ComFunConfig.formate2(ofNow(job.desc), [wages])}`;
  return text
    .split('\n')
    .filter(Boolean)
    .map((line) => line.replaceAll('|', '\n'));
}

/** Formats "item:share,…" as item names with percentages, two in a line. */
function inColumns(pairs: string, leftOut: string, end: string): string {
  return splitList(pairs)
    .map((pair) => pair.split(':'))
    .flatMap(([id, share]) => {
      const item = hasId(leftOut, id) ? undefined : TemplateReader.getTemplateById(TemplateReader.ITEM, id);
      return item ? `${item.name} +${percent(Number(share))}` : [];
    })
    .map((piece, i) => {
      const gap = Math.max(
        0,
        Math.floor((LINE_WIDTH - LETTER_WIDTH * ComFunConfig.getStrLen(piece)) / (2 * LETTER_WIDTH)),
      );
      return piece + '  '.repeat(gap) + (i % 2 ? end : '');
    })
    .join('');
}

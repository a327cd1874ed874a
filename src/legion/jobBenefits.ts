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
/** Width of a text line and of one of its letters, in pixels. */
const LINE_WIDTH = 456;
const LETTER_WIDTH = 12;

/** A share of ten-thousandths as percentage in yellow. */
const percent = (share: number) => `[color=${GameDataConfig.RGB_C_Yellow}]${Math.floor(share / 100)}%[/color]`;

/**
 * Pay of a post at a reputation level: its wage, and its bonuses on the levies from cities and buildings. `job` is 1
 * for the leader to 4 for a member without a post. `lineEnd` separates the lines of the bonuses.
 */
export function jobBenefits(fame: Fame, job: 1 | 2 | 3 | 4, lineEnd: '\n' | '|' = '\n') {
  // "type:item:count,…"
  const wages = splitList(fame[`wages${job}`]).map((wage) => {
    const [, item, count] = wage.split(':');
    return `${itemName(item)}*${count}`;
  });
  return {
    wages: wages.join(','),
    levy: bonusesOnCities(fame, job, lineEnd),
    buildings: inColumns(fame[`BuildingLevy${job}`], lineEnd),
  };
}

/** In a season, a post has a bonus for each item that the legion's cities yield; otherwise one bonus for all of them. */
function bonusesOnCities(fame: Fame, job: 1 | 2 | 3 | 4, lineEnd: '\n' | '|'): string {
  if (ManageBasis.CrossServerLogic.isCrossService()) return inColumns(fame[`LegionLevy${job}`], lineEnd);
  const bonus = fame[`LegionLevyPeace${job}`];
  return bonus ? TemplateReader.getLanguageById2(LEVY_TEXT, percent(bonus)) : '';
}

/** Rights and pay of a post at a reputation level, as a list of texts. */
export function benefitLines(job: TableRows['FACTION_JOB'], fame: Fame): string[] {
  const isSeason = ManageBasis.CrossServerLogic.isCrossService();
  // "text outside a season;text in a season", or one text for both.
  const forNow = (texts: string) => {
    const [outsideSeason, inSeason = outsideSeason] = texts.split(';');
    return isSeason ? inSeason : outsideSeason;
  };
  const { wages, levy, buildings } = jobBenefits(fame, job.id as 1, '|');
  const rights = ComFunConfig.formate2(forNow(job.power), [levy, buildings].filter(Boolean));
  const pay = ComFunConfig.formate2(forNow(job.desc), [wages]);
  return splitBenefits(`${rights}\n${pay}`);
}

/** A text for each line. A list of bonuses, whose lines are separated by "|", stays one text with several lines. */
function splitBenefits(benefits: string): string[] {
  return benefits
    .split('\n')
    .filter(Boolean)
    .map((benefit) => benefit.replaceAll('|', '\n'));
}

/** Formats bonuses "item:share,…" as item names with percentages, two in a line. */
function inColumns(bonuses: string, lineEnd: string): string {
  const isSeason = ManageBasis.CrossServerLogic.isCrossService();
  // Some items are levied only in a season. Otherwise their bonuses are left out.
  const itemsWithoutLevy = isSeason ? '' : TemplateReader.getGameConfig(Setting.NOT_LEVIED);
  const texts = splitList(bonuses).flatMap((bonus) => {
    const [id, share] = bonus.split(':');
    const item = hasId(itemsWithoutLevy, id) ? undefined : TemplateReader.getTemplateById(TemplateReader.ITEM, id);
    return item ? [`${item.name} +${percent(Number(share))}`] : [];
  });
  const isSecondInLine = (index: number) => index % 2 === 1;
  return texts.map((text, i) => fillColumn(text) + (isSecondInLine(i) ? lineEnd : '')).join('');
}

/** Adds spaces to a text up to the width of a column. */
function fillColumn(text: string): string {
  const freeWidth = LINE_WIDTH - LETTER_WIDTH * ComFunConfig.getStrLen(text);
  const doubleSpaces = Math.max(0, Math.floor(freeWidth / (2 * LETTER_WIDTH)));
  return text + '  '.repeat(doubleSpaces);
}

import { Setting } from '../core/settings';
import { splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';

/** First page of the icons for each kind of condition: the hero's job, his country or his sex. */
const FIRST_PAGE: Record<string, number> = { job: 1, country: 6, sex: 9 };

/** Returns which icon (controller page) shows a condition on heroes, such as "job:1". */
export function pageOfCondition(condition: string): number {
  const [kind, value] = condition.split(':');
  return FIRST_PAGE[kind] ? FIRST_PAGE[kind] + Number(value) - 1 : 0;
}

/**
 * Returns which icon (controller page) shows the condition that heroes of a tower team must meet; teams count from 1.
 */
export function conditionPage(team: number): number {
  const teams = splitPlaces(TemplateReader.getGameConfig(Setting.TOWER_TEAMS));
  // "level_condition", for example "40_job:1".
  const [, condition = ''] = teams[team - 1]?.split('_') ?? [];
  return pageOfCondition(condition);
}

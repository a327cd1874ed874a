import { Setting } from '../core/settings';
import { splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';

const FIRST_PAGE: Record<string, number> = { job: 1, country: 6, sex: 9 };

/** Returns which icon (controller page) shows a condition on heroes, such as "job:1". */
export function pageOfCondition(condition: string): number {
  const [kind, value] = condition.split(':');
  return FIRST_PAGE[kind] ? FIRST_PAGE[kind] + Number(value) - 1 : 0;
}

/**
 * Returns which icon (controller page) shows the condition that heroes of a tower team must meet; teams count from 1.
 */
export const conditionPage = (team: number): number =>
  pageOfCondition(splitPlaces(TemplateReader.getGameConfig(Setting.TOWER_TEAMS))[team - 1]?.split('_')[1] ?? '');

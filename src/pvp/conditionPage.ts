import { Setting } from '../core/settings';
import { splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';

const FIRST_PAGE: Record<string, number> = { job: 1, country: 6, sex: 9 };

/** The picture of a sign such as "job:1". */
export function pageOfCondition(condition: string): number {
  const [kind, value] = condition.split(':');
  return FIRST_PAGE[kind] ? FIRST_PAGE[kind] + Number(value) - 1 : 0;
}

/** The picture of the sign that a team of the tower carries, from 1 on. */
export const conditionPage = (team: number): number =>
  pageOfCondition(splitPlaces(TemplateReader.getGameConfig(Setting.TOWER_TEAMS))[team - 1]?.split('_')[1] ?? '');

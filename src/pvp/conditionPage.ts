import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';

const FIRST_PAGE: Record<string, number> = { job: 1, country: 6, sex: 9 };

/** The picture of what a team of the tower, from 1 on, asks of its heroes. */
export function conditionPage(team: number): number {
  const condition = splitList(TemplateReader.getGameConfig(Setting.TOWER_TEAMS))[team - 1]?.split('_')[1] ?? '';
  const [kind, value] = condition.split(':');
  return FIRST_PAGE[kind] ? FIRST_PAGE[kind] + Number(value) - 1 : 0;
}

import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { ArmyClassData } from '../../ArmyClassData';
import { CampData } from '../../CampData';

const ANYBODY = 'all';

/** Whom a troop type suits: the kind of each condition with the value that it asks for. */
export function conditions(troop: ArmyClassData): string[][] {
  return splitList(troop.armyData.addition).map((entry) => entry.split(':'));
}

/** One of them, lit when support is open and the hero who leads the troops meets it. */
export function showCondition(row: UiOf<'Hero3/troop_addition'>, troop: ArmyClassData, index: number, stars = 0): void {
  const [key, value] = conditions(troop)[index];
  const leader = troop.ithero ? TemplateReader.getTemplateById(TemplateReader.HERO, troop.ithero) : undefined;
  const suits = !!leader && (key === ANYBODY || Number(leader[key as 'job']) === Number(value));
  row.getChild('star').setPage('c_star', stars);
  row.setPage('c_icon', index);
  row.setPage('c_type', key === ANYBODY ? 1 : 0);
  row.setPage('c_open', suits && troop.star >= CampData.JCStar ? 1 : 0);
  row.getChild('text_quest').text = key === ANYBODY ? '' : CampData.inst.getNumByLgID(key, value);
}

import { heroName } from '../../../core/names';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroLogic } from '../../heroes/HeroLogic';
import { press } from './press';

export const ANYBODY = 'all';

/** Whom a troop type suits: the kind of each condition with the value that it asks for, and what it adds to the match. */
export function conditions(troop: ArmyClassData): string[][] {
  return splitList(troop.armyData.addition).map((entry) => entry.split(':'));
}

/** Whether the hero who leads the troops meets one of their conditions. */
export function leaderMeets(troop: ArmyClassData, [key, value]: readonly string[]): boolean {
  const leader = troop.ithero ? TemplateReader.getTemplateById(TemplateReader.HERO, troop.ithero) : undefined;
  return !!leader && (key === ANYBODY || leader[key as 'job'] === Number(value));
}

/** How many conditions are met, and the match in per cent; both count from the star on that opens support. */
export function matchWithLeader(troop: ArmyClassData): { count: number; percent: number } {
  const met =
    troop.star >= CampData.JCStar ? conditions(troop).filter((condition) => leaderMeets(troop, condition)) : [];
  return { count: met.length, percent: met.reduce((sum, [, , percent]) => sum + Number(percent), 0) };
}

/** What a condition asks for; nothing when every hero will do. */
export function conditionText([key, value]: readonly string[]): string {
  return key === ANYBODY ? '' : CampData.inst.getNumByLgID(key, value);
}

/** One of them, lit when support is open and the hero who leads the troops meets it. */
export function showCondition(row: UiOf<'Hero3/troop_addition'>, troop: ArmyClassData, index: number, stars = 0): void {
  const condition = conditions(troop)[index];
  row.getChild('star').setPage('c_star', stars);
  row.setPage('c_icon', index);
  row.setPage('c_type', condition[0] === ANYBODY ? 1 : 0);
  row.setPage('c_open', leaderMeets(troop, condition) && troop.star >= CampData.JCStar ? 1 : 0);
  row.getChild('text_quest').text = conditionText(condition);
}

/** A button that names the first hero whom conditions ask for and who is not to be had yet; hidden when there is none. */
export function showHeroToCome(button: UiComponent, of: readonly (readonly string[])[]): void {
  const hero = of.find(([key, id]) => key === 'id' && !HeroLogic.getIsShowHero(Number(id)))?.[1];
  button.visible = !!hero;
  if (!hero) return;
  const str = TemplateReader.getLanguageById(Text.HERO_TO_COME, heroName(hero));
  press(button, button, () => openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { str, button }));
}

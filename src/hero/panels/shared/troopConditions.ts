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

const ANY_HERO = 'all';

/**
 * The conditions that a hero should meet to lead a troop type. Each is [kind, value, percent]: a hero who meets it
 * suits the troops by `percent` more.
 */
export function conditions(troop: ArmyClassData): string[][] {
  return splitList(troop.armyData.addition).map((entry) => entry.split(':'));
}

export const isForAnyHero = ([kind]: readonly string[]): boolean => kind === ANY_HERO;

/** Whether the hero who leads the troops meets one of their conditions. */
export function leaderMeets(troop: ArmyClassData, [key, value]: readonly string[]): boolean {
  const leader = troop.ithero ? TemplateReader.getTemplateById(TemplateReader.HERO, troop.ithero) : undefined;
  return !!leader && (isForAnyHero([key]) || leader[key as 'job'] === Number(value));
}

/**
 * Number of conditions that the leader meets, and how well he suits the troops in percent. Both are 0 below the star
 * that unlocks support.
 */
export function matchWithLeader(troop: ArmyClassData): { count: number; percent: number } {
  const met =
    troop.star >= CampData.JCStar ? conditions(troop).filter((condition) => leaderMeets(troop, condition)) : [];
  return { count: met.length, percent: met.reduce((sum, [, , percent]) => sum + Number(percent), 0) };
}

/** Text of a condition; empty if every hero meets it. */
export function conditionText([key, value]: readonly string[]): string {
  return key === ANY_HERO ? '' : CampData.inst.getNumByLgID(key, value);
}

/** Draws a condition, highlighted if support is open and the hero who leads the troops meets the condition. */
export function showCondition(row: UiOf<'Hero3/troop_addition'>, troop: ArmyClassData, index: number, stars = 0): void {
  const condition = conditions(troop)[index];
  row.getChild('star').setPage('c_star', stars);
  row.setPage('c_icon', index);
  row.setPage('c_type', isForAnyHero(condition));
  row.setPage('c_open', leaderMeets(troop, condition) && troop.star >= CampData.JCStar);
  row.getChild('text_quest').text = conditionText(condition);
}

/**
 * A button that names the first hero in the conditions who is not available in the game yet. The button is hidden if
 * there is none.
 */
export function showHeroToCome(button: UiComponent, required: readonly (readonly string[])[]): void {
  const hero = required.find(([key, id]) => key === 'id' && !HeroLogic.getIsShowHero(Number(id)))?.[1];
  button.visible = !!hero;
  if (!hero) return;
  const str = TemplateReader.getLanguageById(Text.HERO_TO_COME, heroName(hero));
  press(button, button, () => openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { str, button }));
}

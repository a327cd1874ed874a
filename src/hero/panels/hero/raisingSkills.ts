import { affordableSteps } from '../../../core/costs';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { CharData } from '../../../player/CharData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { skillSteps } from '../../heroes/skillLevels';
import { playerExperience } from '../shared/LevelPage';
import { canFillRank } from './training';
import { learnsByTraining, SkillKind } from '../../heroes/skillOpenings';

// What raising a hero's battle skills costs, and what the hero needs before they can rise.

const AT_LIMIT_TEXT = 209016;
const STAR_FIRST_TEXT = 212126;

/** Whether a battle skill is below the highest level that the hero's level allows. */
export function canRise(hero: HeroDataClass, place: number): boolean {
  const level = hero.FSkLv[place];
  return level > 0 && level < Math.min(HeroData.HeroSkillLv, HeroData.getDataLv(hero.lv));
}

/**
 * Whether all learned skills are at the highest level, so that the hero must first unlock another skill: with a star,
 * or in some editions of the game by training.
 */
export const areLearnedSkillsAtTop = ({ FSkLv }: HeroDataClass): boolean =>
  FSkLv.every((level) => level < 1 || level >= HeroData.HeroSkillLv);

export function nextCost(hero: HeroDataClass, place: number): string {
  return HeroData.getCostAry(hero.FSkLv[place] + 1, SkillKind.BATTLE, hero.potential, hero.OldFSkLv[place]);
}

/** Whether the player has too few books for a cost. Despite its name, `setIsCanUp` returns this. */
export const isTooExpensive = (cost: string): boolean => HeroData.setIsCanUp(cost);

/**
 * Number of levels and total cost of one tap that raises these skills as far as the books and the hero's level allow.
 */
export function affordableLevels(hero: HeroDataClass, places: readonly number[]): { count: number; cost: string } {
  const costOf = (shownLevel: number, serverLevel: number) =>
    HeroData.getCostAry(shownLevel, SkillKind.BATTLE, hero.potential, serverLevel);
  return affordableSteps(...places.map((place) => skillSteps(hero.OldFSkLv[place], hero.lv, costOf)));
}

/** Text that says why a battle skill cannot rise now; empty if it can. */
export function reasonNotToRise(hero: HeroDataClass, place: number): string {
  const level = hero.FSkLv[place];
  if (level < 1) return HeroData.getSkillStarTip(place, hero.id, SkillKind.BATTLE);
  if (level >= HeroData.HeroSkillLv) return TemplateReader.getLanguageById(Text.HIGHEST_LEVEL);
  const isAtHerosLimit = level >= HeroData.getDataLv(hero.lv);
  return isAtHerosLimit ? TemplateReader.getLanguageById(AT_LIMIT_TEXT) : '';
}

/** Text that says what the hero needs before a skill can rise: a new skill or a higher level. */
export function requirementOf(hero: HeroDataClass): string {
  if (areLearnedSkillsAtTop(hero))
    return TemplateReader.getLanguageById(learnsByTraining() ? Text.TRAIN_TO_LEARN : STAR_FIRST_TEXT);
  const levelsForNext = hero.FSkLv.map((level) => HeroData.getTMLv(level + 1));
  const levelForAllSkills = Math.min(SysGameConfig.HERO_LV_MAX, Math.max(...levelsForNext));
  return TemplateReader.getLanguageById(Text.RAISE_HERO, [hero.lv, levelForAllSkills]);
}

/** Called when no skill of the hero can rise. Leads the player to what the hero needs: a new skill or a higher level. */
export function leadToRequirement(hero: HeroDataClass): void {
  const learnsInTraining = learnsByTraining();
  if (areLearnedSkillsAtTop(hero)) {
    const page = learnsInTraining ? FunctionManageIdx.HERO_TRAINGING : FunctionManageIdx.HERO_ASCEND_STAR;
    GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, page);
    return;
  }
  // No hero can exceed the player's level, but the player may be able to unlock another skill.
  const isAtPlayersLevel = hero.lv >= CharData.lv;
  const hasLockedSkill = hero.FSkLv.some((level) => level < 1);
  const canUnlockSkill = () =>
    learnsInTraining ? canFillRank(hero) : HeroData.HeroGetRed(FunctionManageIdx.HERO_ASCEND_STAR, hero);
  if (isAtPlayersLevel && hasLockedSkill && canUnlockSkill())
    prompt(learnsInTraining ? Text.TRAIN_TO_LEARN : STAR_FIRST_TEXT);
  // The hero needs a higher level, for which the player may first have to rise himself.
  else cometoLvPage(hero);
}

/** Opens the hero's level page. If he has reached the player's level, shows how the player gains levels instead. */
function cometoLvPage(hero: HeroDataClass): void {
  if (hero.lv < CharData.lv) GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, FunctionManageIdx.HERO_LV);
  else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, playerExperience());
}

import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { press } from '../shared/press';
import { learnsByTraining, SkillKind } from '../../heroes/skillOpenings';
import { Look, LevelBadge } from '../shared/skillCell';
import type { UiOf } from '../../../engine/ui/UiComponent';

// The skill that the next training ranks of a hero unlock.

const NEXT_SKILL_TEXT = 201196;
const OPENS_AT_RANK_TEXT = 201209;
const SKILLS_OF_A_KIND = 4;

/** In some editions of the game, training ranks unlock skills. Shows the skill that is unlocked next. */
export function showNextSkill(view: UiOf<'Hero3/HeroInfoUI_Training'>, hero: HeroDataClass): void {
  const next = learnsByTraining() ? nextSkill(hero) : undefined;
  view.setPage('c_skill', !!next);
  if (!next) return;
  const { type, skill, place, neededRank } = next;
  const cell = view.getChild('com_skill1');
  ComSlot.setComSlot(cell, `${type}:${skill}:1`).setOnClick(false);
  cell.setPage('c_active', Look.locked);
  cell.setPage('c_lv', LevelBadge.HIDDEN);
  cell.getChild('txt_mask').text = TemplateReader.getLanguageById(OPENS_AT_RANK_TEXT, neededRank);
  // From the present rank to the one that unlocks the skill, both included.
  const rankCount = neededRank - hero.rank + 1;
  view.getChild('text_skill').text = TemplateReader.getLanguageById(NEXT_SKILL_TEXT, rankCount);
  press(cell, view, () => {
    const [level, isLocked] = [1, 1];
    const str = [type, skill, level, isLocked, place, hero.id].join(':');
    openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str });
  });
}

interface LockedSkill {
  /** Kind of the skill as a reward type. */
  type: number;
  skill: number;
  place: number;
  neededRank: number;
}

/** The locked skill that needs the lowest training rank; undefined if the hero has unlocked all skills. */
function nextSkill(hero: HeroDataClass): LockedSkill | undefined {
  const { FSkLv: battleLevels, ASkLv: stationedLevels } = hero;
  const hasAllSkills = battleLevels[SKILLS_OF_A_KIND - 1] && stationedLevels[SKILLS_OF_A_KIND - 1];
  if (hasAllSkills) return undefined;
  const lockedSkills = [firstLockedSkill(hero, SkillKind.BATTLE), firstLockedSkill(hero, SkillKind.STATIONED)];
  const [next] = lockedSkills.filter((skill) => !!skill).sort((a, b) => a.neededRank - b.neededRank);
  return next;
}

/** The hero's first locked skill of a kind; undefined if there is none, or if no training rank unlocks it. */
function firstLockedSkill(hero: HeroDataClass, kind: SkillKind): LockedSkill | undefined {
  const isBattle = kind === SkillKind.BATTLE;
  const levels = isBattle ? hero.FSkLv : hero.ASkLv;
  const place = levels.slice(0, SKILLS_OF_A_KIND).findIndex((level) => !level);
  if (place < 0) return undefined;
  const neededRank = HeroData.getLockRank(place, hero.id, kind);
  if (neededRank < 0) return undefined;
  const skill = (isBattle ? hero.FSkId : hero.ASkId)[place];
  return { type: isBattle ? ComSlot.SKILL : ComSlot.SKILLS, skill, place, neededRank };
}

import { GameDataConfig } from '../../../core/GameDataConfig';
import { skillName } from '../../../core/names';
import { SysGameConfig } from '../../../core/SysGameConfig';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { awakenedForm, baseForm } from '../shared/awakening';
import { showSkill } from '../shared/skillCell';
import type { HeroUpBothSkillData } from './skillRecords';

/** Pages of "c_state", which says how the hero can awaken the selected skill. */
enum State {
  ASLEEP,
  AWAKENED,
  /** The hero has the highest star, so that all his skills are awakened. */
  TOP_STAR,
}
const LISTS = ['lst_skill', 'lst_newSkill'] as const;

/** Shows all combat skills of a hero next to their awakened forms. */
export class HeroUpBothSkill extends QF_Window<'Hero3/com_changeskillWake'> {
  private hero: HeroDataClass | undefined;

  constructor() {
    super('Hero3/com_changeskillWake');
    for (const name of LISTS) {
      const list = this.view.getChild(name);
      list.itemRenderer = (index: number, cell: UiOf<'Hero3/skill_choice'>) =>
        this.draw(cell, index, name === 'lst_newSkill');
      list.on('clickitem', this, () => this.select(list.selectedIndex));
    }
  }

  /** Lists the hero's skills in one list, their awakened forms in another, and selects the skill that awakens next. */
  override onDisplay(record: HeroUpBothSkillData): boolean {
    const hero = HeroData.getHeroById(record.id);
    if (!hero) return false;
    super.onDisplay(record);
    this.hero = hero;
    for (const name of LISTS) this.view.getChild(name).numItems = hero.FSkId.length;
    const nextToAwaken = GameDataConfig.HERO_UPSKILL_STAR.findIndex((star) => star > hero.star);
    this.select(Math.max(0, nextToAwaken));
    return true;
  }

  private draw(cell: UiOf<'Hero3/skill_choice'>, index: number, isAwakened: boolean): void {
    const skill = this.hero!.FSkId[index];
    showSkill(cell.getChild('comSlot'), isAwakened ? awakenedForm(skill) : baseForm(skill), 0);
  }

  /** Describes both forms of a skill, and shows the star that awakens it. */
  private select(index: number): void {
    const { view } = this;
    const { id, FSkId, FSkLv } = this.hero!;
    const [skill, level] = [FSkId[index], FSkLv[index]];
    const base = baseForm(skill);
    const awakened = awakenedForm(skill);
    for (const name of LISTS) view.getChild(name).selectedIndex = index;
    view.getChild('text_skillname').text = skillName(base);
    view.getChild('text_skilldesc').text = HeroData.getSkillDesc(base, level, id);
    view.getChild('text_skillname_new').text = skillName(awakened);
    view.getChild('text_skilldesc_new').text = HeroData.getSkillDesc(awakened, level, id);
    view.setPage('c_state', this.stateOf(skill));
    view.getChild('com_star').setPage('c_star', GameDataConfig.HERO_UPSKILL_STAR[index]);
  }

  private stateOf(skill: number): State {
    if (this.hero!.star >= SysGameConfig.HERO_MAX_STAR) return State.TOP_STAR;
    return HeroData.isJXSkill(skill) ? State.AWAKENED : State.ASLEEP;
  }
}

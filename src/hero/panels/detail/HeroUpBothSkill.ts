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

/**
 * Page numbers of the UI controller "c_state": the selected skill is not awakened, it is awakened, or the hero has the
 * highest star.
 */
const State = { asleep: 0, awakened: 1, topStar: 2 };

/** Shows all combat skills of a hero next to their awakened forms. */
export class HeroUpBothSkill extends QF_Window<'Hero3/com_changeskillWake'> {
  private hero: HeroDataClass | undefined;

  constructor() {
    super('Hero3/com_changeskillWake');
    for (const name of ['lst_skill', 'lst_newSkill'] as const) {
      const list = this.view.getChild(name);
      list.itemRenderer = (index: number, cell: UiOf<'Hero3/skill_choice'>) =>
        this.draw(cell, index, name === 'lst_newSkill');
      list.on('clickitem', this, () => this.select(list.selectedIndex));
    }
  }

  override onDisplay(record: HeroUpBothSkillData): boolean {
    const hero = HeroData.getHeroById(record.id);
    if (!hero) return false;
    super.onDisplay(record);
    this.hero = hero;
    for (const name of ['lst_skill', 'lst_newSkill'] as const) this.view.getChild(name).numItems = hero.FSkId.length;
    this.select(
      Math.max(
        0,
        GameDataConfig.HERO_UPSKILL_STAR.findIndex((star) => star > hero.star),
      ),
    );
    return true;
  }

  private draw(cell: UiOf<'Hero3/skill_choice'>, index: number, awakened: boolean): void {
    const skill = this.hero!.FSkId[index];
    showSkill(cell.getChild('comSlot'), awakened ? awakenedForm(skill) : baseForm(skill), 0);
  }

  private select(index: number): void {
    const { view } = this;
    const { id, star, FSkId, FSkLv } = this.hero!;
    const base = baseForm(FSkId[index]);
    const awakened = awakenedForm(FSkId[index]);
    for (const name of ['lst_skill', 'lst_newSkill'] as const) view.getChild(name).selectedIndex = index;
    view.getChild('text_skillname').text = skillName(base);
    view.getChild('text_skilldesc').text = HeroData.getSkillDesc(base, FSkLv[index], id);
    view.getChild('text_skillname_new').text = skillName(awakened);
    view.getChild('text_skilldesc_new').text = HeroData.getSkillDesc(awakened, FSkLv[index], id);
    view.setPage(
      'c_state',
      star >= SysGameConfig.HERO_MAX_STAR
        ? State.topStar
        : HeroData.isJXSkill(FSkId[index])
          ? State.awakened
          : State.asleep,
    );
    view.getChild('com_star').setPage('c_star', GameDataConfig.HERO_UPSKILL_STAR[index]);
  }
}

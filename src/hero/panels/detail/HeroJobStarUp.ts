import { Celebration } from '../shared/Celebration';
import { skillDesc } from '../shared/fates';
import { secondJobName, stepRow } from '../shared/jobs';
import { showSkill } from '../shared/skillCell';
import { skillRow } from '../shared/talents';
import type { HeroJobStarUpData } from './jobRecords';

/** Value of `isLast`. */
const LAST_LEVEL = 2;

/** Pages of "c_state": what the completed level has taught. */
enum Learned {
  NO_SKILL,
  SKILL,
  LAST_SKILL,
}

/** Window that opens when a hero has learned all steps of a level of his second job. */
export class HeroJobStarUp extends Celebration<'Hero3/com_lv_up'> {
  constructor() {
    super('Hero3/com_lv_up');
  }

  /** Shows the job level before and after, and the skill that the last step of the level has taught. */
  override onDisplay(record: HeroJobStarUpData): boolean {
    if (!record.heroData) return false;
    super.onDisplay(record);
    const { view } = this;
    const jobName = secondJobName(record.heroData.secondJob);
    view.getChild('text_jpb1').text = `${jobName} ${record.LV - 1}`;
    view.getChild('text_jpb2').text = `${jobName} ${record.LV}`;
    this.showLearnedSkill(record);
    // Plays the opening animation. Taps do nothing until it has ended.
    this.celebrate(view.getTransition('ani_up'));
    return true;
  }

  /** Shows the skill that the last step (`siteID`) of the completed level has taught, if it has taught one. */
  private showLearnedSkill({ siteID: lastStep, isLast }: HeroJobStarUpData): void {
    const { view } = this;
    const skillId = Number(stepRow(lastStep)?.skill);
    const skill = skillRow(skillId);
    if (!skill) {
      view.setPage('c_state', Learned.NO_SKILL);
      return;
    }
    const isLastLevel = isLast === LAST_LEVEL;
    view.setPage('c_state', isLastLevel ? Learned.LAST_SKILL : Learned.SKILL);
    // Job skills have only one level: 0 hides the number.
    showSkill(view.getChild('com_skill0'), skillId, 0);
    view.getChild('text_skillname').text = skill.name;
    view.getChild('text_skilldesc').text = skillDesc(skillId);
  }
}

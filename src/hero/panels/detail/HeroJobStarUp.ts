import { Celebration } from '../shared/Celebration';
import { skillDesc } from '../shared/fates';
import { secondJobName, stepRow } from '../shared/jobs';
import { showSkill } from '../shared/skillCell';
import { skillRow } from '../shared/talents';
import type { HeroJobStarUpData } from './jobRecords';

const LAST_LEVEL = 2;

/** Window that opens when a hero has learned all steps of a level of his second job. */
export class HeroJobStarUp extends Celebration<'Hero3/com_lv_up'> {
  constructor() {
    super('Hero3/com_lv_up');
  }

  override onDisplay(record: HeroJobStarUpData): boolean {
    if (!record.heroData) return false;
    super.onDisplay(record);
    const { view } = this;
    const name = secondJobName(record.heroData.secondJob);
    view.getChild('text_jpb1').text = `${name} ${record.LV - 1}`;
    view.getChild('text_jpb2').text = `${name} ${record.LV}`;
    const skill = Number(stepRow(record.siteID)?.skill);
    const row = skillRow(skill);
    view.setPage('c_state', row ? (record.isLast === LAST_LEVEL ? 2 : 1) : 0);
    if (row) {
      showSkill(view.getChild('com_skill0'), skill, 0);
      view.getChild('text_skillname').text = row.name;
      view.getChild('text_skilldesc').text = skillDesc(skill);
    }
    this.celebrate(view.getTransition('ani_up'));
    return true;
  }
}

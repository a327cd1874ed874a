import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { HeroData } from '../../heroes/HeroData';
import { Celebration } from '../shared/Celebration';
import { showTag, skillRow } from '../shared/talents';
import type { HeroTalentSkillShowData } from './talentRecords';

/** Window that opens when a hero has learned his talent skill or its next level. */
export class HeroTalentSkillShow extends Celebration<'Hero3/com_upgrade_talent'> {
  constructor() {
    super('Hero3/com_upgrade_talent');
  }

  /** Shows the new talent skill. If it has risen to a higher level, the previous level is shown beside the new one. */
  override onDisplay(record: HeroTalentSkillShowData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { ID: heroId, skillIDs: newSkills, preskillIDs: previousSkills, skillLv: previousLevel } = record;
    const newLevel = previousLevel + 1;
    const isRaised = previousSkills.length > 0;
    view.setPage('c_lvup', isRaised);
    // A skill that the hero has just learned is shown on the left side alone.
    const [leftSkills, leftLevel] = isRaised ? [previousSkills, previousLevel] : [newSkills, newLevel];
    view.getChild('text_skillname').text = nameOf(leftSkills);
    view.getChild('text_skilldesc').text = HeroData.getSkillDescs(leftSkills, heroId);
    showTag(view.getChild('com_tips1'), leftSkills[0]);
    view.getChild('com_tips2').title = levelText(leftLevel);
    if (isRaised) this.showRaisedLevel(record, newLevel);
    // Plays the opening animation. Taps do nothing until it has ended.
    this.celebrate(view.getTransition(isRaised ? 'ani_up2' : 'ani_up'), view.getChild('ani_flash'));
    return true;
  }

  /** Shows the new level on the right side, with the same tag as the previous one. */
  private showRaisedLevel(record: HeroTalentSkillShowData, newLevel: number): void {
    const { view } = this;
    const { ID: heroId, skillIDs: newSkills, preskillIDs: previousSkills } = record;
    view.getChild('text_skillname2').text = nameOf(newSkills);
    view.getChild('text_skilldesc2').text = HeroData.getSkillDescs(newSkills, heroId);
    showTag(view.getChild('com_tips3'), previousSkills[0]);
    view.getChild('com_tips4').title = levelText(newLevel);
  }
}

const nameOf = ([skill]: number[]): string => skillRow(skill)?.name ?? '';

const levelText = (level: number): string => TemplateReader.getLanguageById(Text.HERO_LEVEL, level);

/*
 * Fills a list with one row for each skill of the record that the window is opened with.
 * `onDisplay` keeps the record and sets the number of rows, and `draw` joins a skill with the
 * player's level in it. That level is read from `CharData.mount` at drawing time, so a row shows
 * the state of its last drawing.
 */
import { skillName } from '../../core/names';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { drawSkill } from './lines';
import type { GodBeastSkillsData } from './records';

const OPENS_AT_TIER_TEXT = 302010;

/** All skills of the god beasts. A locked skill is described at its highest level. */
export class GodBeastSkillPopup extends QF_Window<'Temple/GodBeastSkill'> {
  private record!: GodBeastSkillsData;

  constructor() {
    super('Temple/GodBeastSkill');
    this.view.getChild('lst_skill').setRenderer(this, this.draw);
  }

  override onDisplay(record: GodBeastSkillsData): boolean {
    super.onDisplay(record);
    // `draw` reads this field, so it is set before the list gets its rows.
    this.record = record;
    this.view.getChild('lst_skill').numItems = record.arySkill.length;
    return true;
  }

  /** Draws a skill with its level, or with the tier that unlocks it. */
  private draw(position: number, row: UiOf<'Temple/GodBeastSkill.lst_skill_item'>): void {
    const { arySkill, actLv: unlockingTiers, maxLv: highestLevel } = this.record;
    const skill = Number(arySkill[position]);
    // Levels are matched to skills by position; a missing entry counts as 0, which means locked.
    const level = CharData.mount.SkillAry[position] ?? 0;
    const isLocked = !level;
    row.setPage('c_lock', isLocked);
    // The tiers are read one place further on: the skill at position 0 takes `unlockingTiers[1]`.
    row.getChild('text_lv_now').text = isLocked
      ? TemplateReader.getLanguageById2(OPENS_AT_TIER_TEXT, unlockingTiers[position + 1])
      : TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, level);
    row.getChild('title_Rank').text = skillName(skill);
    const describedLevel = isLocked ? highestLevel : level;
    row.getChild('com_SkillDesc1').title = HeroData.getSkillCommonDesc(skill, describedLevel);
    drawSkill(row.getChild('com_skill').getChild('comSlot'), skill, describedLevel);
  }
}

import { ComFunConfig, type HorseSkill } from '../../core/ComFunConfig';
import { skillName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { beastRow } from './beasts';
import type { GodBeastExSkillData } from './records';

/** Page of the stars' controller `c_weapon` in this list. */
const IN_LIST = 1;

/** The skills that a god beast gains with its stars. */
export class GodBeastExSkillPopup extends QF_Window<'Temple/win_MainSkill_info'> {
  /** All skills except the first one, which the window describes at the top. */
  private laterSkills: HorseSkill[] = [];
  private star = 0;

  constructor() {
    super('Temple/win_MainSkill_info');
    this.view.getChild('lst_skill').setRenderer(this, this.draw);
  }

  /** Describes the beast's first skill at the top, and lists the later ones. */
  override onDisplay(record: GodBeastExSkillData): boolean {
    const beast = beastRow(record.horseId);
    const [firstSkill, ...laterSkills] = ComFunConfig.getHorseExtraskill(record.horseId) ?? [];
    if (!beast || !firstSkill) return false;
    super.onDisplay(record);
    const { view } = this;
    this.star = record.star;
    this.laterSkills = laterSkills;
    const tier = TemplateReader.getTemplateById(TemplateReader.HORSELV, CharData.mount.Idx)?.lv ?? 1;
    view.getChild('com_star').setPage('c_star', this.star);
    view.getChild('text_beast_name').text = TemplateReader.getLanguageById2(Text.NAME_AND_TIER, beast.name, tier);
    view.getChild('lod_beast').url = ResConfig.getIconHorseHeadUrl(beast.id, 'btd');
    view.getChild('text_skill0').text = HeroData.getSkillCommonDesc(firstSkill.skId, 1);
    view.getChild('text_star').text = skillName(firstSkill.skId);
    view.getChild('lst_skill').numItems = laterSkills.length;
    view.getChild('lst_skill').scrollToView(0);
    return true;
  }

  /** Draws a later skill: which star brings it, and whether it is new or replaces an earlier one. */
  private draw(index: number, row: UiOf<'Temple/win_MainSkill_info.lst_skill_item'>): void {
    const { skId: skill, star, addtype: replacedSkill } = this.laterSkills[index];
    const isReached = star <= this.star;
    row.setPage('c_uptype', !!replacedSkill);
    row.setPage('c_state', isReached);
    // The skills of a beast without a star have level 1.
    const skillLevel = star + 1;
    row.getChild('text_skill_new').text = HeroData.getSkillCommonDesc(skill, skillLevel);
    row.getChild('com_star').setPage('c_star', star);
    row.getChild('com_star').setPage('c_weapon', IN_LIST);
  }
}

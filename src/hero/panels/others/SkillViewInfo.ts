import { ComFunConfig } from '../../../core/ComFunConfig';
import { skillName } from '../../../core/names';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import type { SkillViewInfoData } from './playerDetails';

const BELONGS_TO_TEXT = 110163;
const NEW_AT_TEXT = 110164;
const BETTER_AT_TEXT = 110170;

type ImprovementRow = UiOf<'Common/Com_main_skill.list_skill_item'>;
type Improvement = NonNullable<ReturnType<typeof ComFunConfig.getHorseExtraskill>>[number];

/** Describes the extra skill of a god beast, and how stars improve it. */
export class SkillViewInfo extends QF_Window<'Common/Com_main_skill'> {
  constructor() {
    super('Common/Com_main_skill');
  }

  /** Shows the extra skill that a god beast has from the start, and below it what more stars of the beast add to it. */
  override onDisplay(record: SkillViewInfoData): boolean {
    const { horseId, star: beastStar } = record;
    const [firstSkill, ...improvements] = ComFunConfig.getHorseExtraskill(horseId) ?? [];
    if (!firstSkill) return false;
    super.onDisplay(record);
    const { view } = this;
    const beast = TemplateReader.getTemplateById(TemplateReader.HORSE, horseId);
    const { skId: firstId } = firstSkill;
    view.getChild('text_belong').text = TemplateReader.getLanguageById2(BELONGS_TO_TEXT, beast?.name);
    view.getChild('title').text = HeroData.getSkillCommonDesc(firstId);
    view.getChild('text_name').text = skillName(firstId);
    // The stars of the beast are the level of the skill.
    ComSlot.setComSlot(view.getChild('com_icon').getChild('comSlot'), `${ComSlot.SKILL}:${firstId}:${beastStar}`);
    const list = view.getChild('list_skill');
    list.itemRenderer = (index: number, row: ImprovementRow) => showImprovement(row, improvements[index], beastStar);
    list.numItems = improvements.length;
    return true;
  }
}

/** Shows what a star adds to the extra skill: a stronger effect or a new one. */
function showImprovement(row: ImprovementRow, improvement: Improvement, beastStar: number): void {
  const { star: neededStar, addtype: isBetterSkill, skId } = improvement;
  const isReached = neededStar <= beastStar;
  const starText = isBetterSkill ? BETTER_AT_TEXT : NEW_AT_TEXT;
  const skillLevel = neededStar + 1;
  row.setPage('c_state', isReached);
  row.getChild('text_prop').text = TemplateReader.getLanguageById2(starText, neededStar);
  row.getChild('text_valuePercent').text = HeroData.getSkillCommonDesc(skId, skillLevel);
}

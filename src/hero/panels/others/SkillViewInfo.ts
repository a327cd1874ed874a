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

/** Describes the extra skill of a god beast, and how stars improve it. */
export class SkillViewInfo extends QF_Window<'Common/Com_main_skill'> {
  constructor() {
    super('Common/Com_main_skill');
  }

  override onDisplay(record: SkillViewInfoData): boolean {
    const { horseId, star: reached } = record;
    const [first, ...steps] = ComFunConfig.getHorseExtraskill(horseId) ?? [];
    if (!first) return false;
    super.onDisplay(record);
    const { view } = this;
    const beast = TemplateReader.getTemplateById(TemplateReader.HORSE, horseId);
    view.getChild('text_belong').text = TemplateReader.getLanguageById2(BELONGS_TO_TEXT, beast?.name);
    view.getChild('title').text = HeroData.getSkillCommonDesc(first.skId, 1, 0);
    view.getChild('text_name').text = skillName(first.skId);
    ComSlot.setComSlot(view.getChild('com_icon').getChild('comSlot'), `${ComSlot.SKILL}:${first.skId}:${reached}`);
    const list = view.getChild('list_skill');
    list.itemRenderer = (index: number, row: UiOf<'Common/Com_main_skill.list_skill_item'>) => {
      const { star, addtype, skId } = steps[index];
      row.setPage('c_state', star <= reached);
      row.getChild('text_prop').text = TemplateReader.getLanguageById2(addtype ? BETTER_AT_TEXT : NEW_AT_TEXT, star);
      row.getChild('text_valuePercent').text = HeroData.getSkillCommonDesc(skId, star + 1, 0);
    };
    list.numItems = steps.length;
    return true;
  }
}

import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { report } from '../../../engine/report';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { awakenedForm, awakeningStage, baseForm } from '../shared/awakening';
import type { HeroSkillTipsData } from './skillRecords';

const STAGE_TEXT = 212113;
const NOT_YET_TEXT = 212114;
const OWN = 0;

/** Describes a skill. If a hero's skill can still awaken, its awakened form is described as well. */
export class HeroSkillTips extends QF_Window<'Hero3/Com_SkillTips'> {
  constructor() {
    super('Hero3/Com_SkillTips');
  }

  override onDisplay(record: HeroSkillTipsData): boolean {
    const [type, id, level, , place, heroId] = record.str.split(':').map(Number);
    const table = TemplateReader.getTemplateByRewardType(type);
    const row = table ? TemplateReader.getTemplateById(table, id) : undefined;
    if (!row) {
      report(`no skill ${id} of kind ${type}`);
      return false;
    }
    super.onDisplay(record);
    const { view } = this;
    ComSlot.createEx(view.getChild('com_icon'), { type, itemID: id })?.setNum('');
    view.getChild('text_name').text = String(row.name);
    const awakens =
      type === ComSlot.SKILL && HeroData.isHaveJXSkill(id) && (record.type !== OWN || !HeroData.isJXSkill(id));
    view.setPage('c_type', awakens ? 0 : 1);
    view.getChild('text_notes').text = record.desc || describe(type, awakens ? baseForm(id) : id, level, heroId);
    if (!awakens) return true;
    const { HeroSkillLv } = HeroData;
    view.getChild('title').title = awakeningStage(place, STAGE_TEXT);
    view.getChild('text_notes1').text =
      TemplateReader.getLanguageById(Text.AT_LEVEL, HeroSkillLv) +
      HeroData.getSkillDesc(awakenedForm(id), HeroSkillLv, heroId, '', 1) +
      (record.type === OWN ? TemplateReader.getLanguageById(NOT_YET_TEXT) : '');
    return true;
  }
}

function describe(type: number, id: number, level: number, heroId: number): string {
  switch (type) {
    case ComSlot.A_SKILLS:
      return CampData.inst.getactParam(id, '', 1);
    case ComSlot.T_SKILLS:
      return HeroData.getTempleDesc(id, level, '');
    case ComSlot.SKILLS:
      return HeroData.getSkillSDesc(id, level, heroId, 1);
    default:
      return HeroData.getSkillDesc(id, level, heroId, '', 1);
  }
}

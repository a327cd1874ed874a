import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { report } from '../../../engine/report';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { awakenedForm, awakeningStage, baseForm } from '../shared/awakening';
import { type HeroSkillTipsData, SkillOf } from './skillRecords';

const STAGE_TEXT = 212113;
const NOT_YET_TEXT = 212114;
/** `flag` of descriptions: leaves out values that are 0. */
const WITHOUT_ZEROS = 1;

/** Pages of "c_type": whether the window also describes the awakened form of the skill. */
enum Described {
  BOTH_FORMS,
  ONE_FORM,
}

/** Describes a skill. If a hero's skill can still awaken, its awakened form is described as well. */
export class HeroSkillTips extends QF_Window<'Hero3/Com_SkillTips'> {
  constructor() {
    super('Hero3/Com_SkillTips');
  }

  /** Describes the skill `record.str`. If a hero's skill can still awaken, describes its awakened form as well. */
  override onDisplay(record: HeroSkillTipsData): boolean {
    const skill = readSkill(record.str);
    const { kind, id } = skill;
    const table = TemplateReader.getTemplateByRewardType(kind);
    const row = table ? TemplateReader.getTemplateById(table, id) : undefined;
    if (!row) {
      report(`no skill ${id} of kind ${kind}`);
      return false;
    }
    super.onDisplay(record);
    const { view } = this;
    ComSlot.createEx(view.getChild('com_icon'), { type: kind, itemID: id })?.setNum('');
    view.getChild('text_name').text = String(row.name);
    const canStillAwaken = kind === ComSlot.SKILL && canAwaken(id, record.type);
    // The skill of an offered hero may be given in its awakened form.
    const ordinaryForm = canStillAwaken ? { ...skill, id: baseForm(id) } : skill;
    view.setPage('c_type', canStillAwaken ? Described.BOTH_FORMS : Described.ONE_FORM);
    view.getChild('text_notes').text = record.desc || describe(ordinaryForm);
    if (canStillAwaken) this.describeAwakenedForm(skill, record.type);
    return true;
  }

  /** Describes the awakened form at the highest level, and the stage at which the skill awakens. */
  private describeAwakenedForm({ id, place, heroId }: ShownSkill, skillOf: SkillOf): void {
    const { HeroSkillLv: topLevel } = HeroData;
    this.view.getChild('title').title = awakeningStage(place, STAGE_TEXT);
    this.view.getChild('text_notes1').text =
      TemplateReader.getLanguageById(Text.AT_LEVEL, topLevel) +
      HeroData.getSkillDesc(awakenedForm(id), topLevel, heroId, '', WITHOUT_ZEROS) +
      (skillOf === SkillOf.OWNED_HERO ? TemplateReader.getLanguageById(NOT_YET_TEXT) : '');
  }
}

type ShownSkill = ReturnType<typeof readSkill>;

/** Reads "kind:skill:level:whether it is locked:place:hero". */
function readSkill(text: string) {
  const [kind, id, level, , place, heroId] = text.split(':').map(Number);
  return { kind, id, level, place, heroId };
}

/**
 * Whether a hero's skill has an awakened form that he has not reached yet. For a hero whom the player is only offered,
 * every skill with an awakened form counts.
 */
function canAwaken(skill: number, skillOf: SkillOf): boolean {
  const isAwakened = skillOf === SkillOf.OWNED_HERO && HeroData.isJXSkill(skill);
  return HeroData.isHaveJXSkill(skill) && !isAwakened;
}

/** Description of a skill. `kind` says whether heroes, stationed heroes, troops or beasts of the temple use it. */
function describe({ kind, id, level, heroId }: ShownSkill): string {
  switch (kind) {
    case ComSlot.A_SKILLS:
      // `A_SKILLS` are the skills of troops.
      return CampData.inst.getactParam(id, '', WITHOUT_ZEROS);
    case ComSlot.T_SKILLS:
      // `T_SKILLS` are the skills of beasts.
      return HeroData.getTempleDesc(id, level, '');
    case ComSlot.SKILLS:
      // `SKILLS` work while a hero is stationed.
      return HeroData.getSkillSDesc(id, level, heroId, WITHOUT_ZEROS);
    default:
      // Heroes use all others in battle.
      return HeroData.getSkillDesc(id, level, heroId, '', WITHOUT_ZEROS);
  }
}

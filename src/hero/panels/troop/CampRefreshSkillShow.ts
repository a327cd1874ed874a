import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { press } from '../shared/press';
import { Look } from '../shared/skillCell';
import { showTroopSkill, skillBase, ordinarySkill } from '../shared/troopSkills';
import type { CampRefreshSkillShowData } from './troopRecords';

const TWO_TIERS_TEXT = 212128;
const THREE_TIERS_TEXT = 212127;

/**
 * All skills that refinement can bring to a troop type: first those that it has, then the others from the best tier
 * down. `counts` has a text for each tier, such as "1/2": the troops have one skill of this tier and can have two.
 */
export function refinableSkills(troop: ArmyClassData): { skills: number[]; counts: string[] } {
  const tiers = skillTiers(troop);
  const [_normalAttack, ...refinedSkills] = troop.skills;
  const learnedSkills = refinedSkills.filter(Boolean).sort((a, b) => b - a);
  // An awakened skill has another id, but the same base.
  const learnedBases = troop.skills.map(skillBase);
  const missingSkills = tiers
    .flatMap(({ bases }) => bases)
    .filter((base) => !learnedBases.includes(base))
    .map(ordinarySkill);
  const learnedCount = (bases: number[]) => learnedBases.filter((base) => bases.includes(base)).length;
  const counts = tiers.map(({ bases, limit }) => `${learnedCount(bases)}/${limit}`);
  return { skills: [...learnedSkills, ...missingSkills], counts };
}

/**
 * The tiers of skills, the best one first. The table has them in reverse order, separated by "|": the skills in `sk1`,
 * and in `SkNum` how many of each tier the troops can have.
 */
function skillTiers({ armyData }: ArmyClassData): { bases: number[]; limit: string }[] {
  const limits = (armyData.SkNum ?? '').split('|');
  return (armyData.sk1 ?? '')
    .split('|')
    .map((tier, i) => ({ bases: splitList(tier).map(Number), limit: limits[i] }))
    .reverse();
}

/** Lists the skills that refinement can bring to a troop type. */
export class CampRefreshSkillShow extends QF_Window<'Hero3/win_skill_list'> {
  private allSkillShow: number[] = [];
  private learnedSkills = new Set<number>();

  constructor() {
    super('Hero3/win_skill_list');
    this.view.getChild('lst_skill').itemRenderer = (index: number, row: UiOf<'Hero3/win_skill_list.lst_skill_item'>) =>
      this.skillRender(index, row);
  }

  /** Shows all skills that refinement can bring to a troop type, and how many skills of each tier the troops have. */
  override onDisplay(record: CampRefreshSkillShowData): boolean {
    const troop = CampData.inst.getCamp(record.ID);
    if (!troop) return false;
    super.onDisplay(record);
    const { skills, counts } = refinableSkills(troop);
    this.allSkillShow = skills;
    this.learnedSkills = new Set(troop.skills);
    const countsText = counts.length === 2 ? TWO_TIERS_TEXT : THREE_TIERS_TEXT;
    this.view.getChild('text_num').text = TemplateReader.getLanguageById(countsText, counts);
    this.view.getChild('lst_skill').numItems = skills.length;
    return true;
  }

  private skillRender(index: number, row: UiOf<'Hero3/win_skill_list.lst_skill_item'>): void {
    const skill = this.allSkillShow[index];
    const look = this.learnedSkills.has(skill) ? Look.learned : Look.notOwned;
    const str = showTroopSkill(row.getChild('comSlot'), skill, look);
    press(row, this, () => openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str }));
  }
}

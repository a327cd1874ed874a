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
import { showTroopSkill, skillBase } from '../shared/troopSkills';
import type { CampRefreshSkillShowData } from './troopRecords';

const TWO_TIERS_TEXT = 212128;
const THREE_TIERS_TEXT = 212127;

/**
 * All skills that refinement can bring to a troop type: first those that it has, then the others from the best tier
 * down.
 */
export function refinableSkills(troop: ArmyClassData): { skills: number[]; counts: string[] } {
  const limits = (troop.armyData.SkNum ?? '').split('|');
  const tiers = (troop.armyData.sk1 ?? '')
    .split('|')
    .map((tier, i) => ({ bases: splitList(tier).map(Number), figure: limits[i] }))
    .reverse();
  const learnedBases = troop.skills.map(skillBase);
  const learned = troop.skills
    .slice(1)
    .filter(Boolean)
    .sort((a, b) => b - a);
  const missing = tiers.flatMap(({ bases }) =>
    bases.filter((base) => !learnedBases.includes(base)).map((base) => 100 * base + 1),
  );
  return {
    skills: [...learned, ...missing],
    counts: tiers.map(({ bases, figure }) => `${learnedBases.filter((base) => bases.includes(base)).length}/${figure}`),
  };
}

export class CampRefreshSkillShow extends QF_Window<'Hero3/win_skill_list'> {
  private allSkillShow: number[] = [];
  private learnedSkills = new Set<number>();

  constructor() {
    super('Hero3/win_skill_list');
    this.view.getChild('lst_skill').itemRenderer = (index: number, row: UiOf<'Hero3/win_skill_list.lst_skill_item'>) =>
      this.skillRender(index, row);
  }

  override onDisplay(record: CampRefreshSkillShowData): boolean {
    const troop = CampData.inst.getCamp(record.ID);
    if (!troop) return false;
    super.onDisplay(record);
    const { skills, counts } = refinableSkills(troop);
    this.allSkillShow = skills;
    this.learnedSkills = new Set(troop.skills);
    this.view.getChild('text_num').text = TemplateReader.getLanguageById(
      counts.length === 2 ? TWO_TIERS_TEXT : THREE_TIERS_TEXT,
      counts,
    );
    this.view.getChild('lst_skill').numItems = skills.length;
    return true;
  }

  private skillRender(index: number, row: UiOf<'Hero3/win_skill_list.lst_skill_item'>): void {
    const skill = this.allSkillShow[index];
    const str = showTroopSkill(
      row.getChild('comSlot'),
      skill,
      this.learnedSkills.has(skill) ? Look.learned : Look.notOwned,
    );
    press(row, this, () => openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str }));
  }
}

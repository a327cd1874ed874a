import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { Celebration } from '../shared/Celebration';
import { conditions, matchWithLeader, showCondition } from '../shared/troopConditions';
import type { CampBindSucessData } from './troopRecords';

/** Window that opens when a hero has taken over troops. It shows how well he suits them. */
export class CampBindSucess extends Celebration<'Hero3/com_army_binding'> {
  constructor() {
    super('Hero3/com_army_binding');
  }

  override onDisplay(record: CampBindSucessData): boolean {
    if (!record.armyData) return false;
    super.onDisplay(record);
    this.setData(record.armyData);
    this.celebrate(this.view.getTransition('ani_binding'));
    return true;
  }

  /** Shows the conditions that a hero should meet to lead the troops, and how many the new leader meets. */
  setData(troop: ArmyClassData): void {
    const { view } = this;
    const allConditions = conditions(troop);
    allConditions.forEach((_condition, i) => {
      // Each condition belongs to one of the four supports, which are counted from 1.
      const support = (i + 1) as 1 | 2 | 3 | 4;
      const supportStar = CampData.inst.getRealStar(troop.talentSite[support]);
      showCondition(view.getChild(`btn_item${support}`), troop, i, supportStar);
    });
    const { count, percent } = matchWithLeader(troop);
    view.getChild('text_lidu').text = TemplateReader.getLanguageById(
      Text.CONDITIONS_MET,
      `${count}/${allConditions.length}`,
    );
    view.getChild('text_pipei').text = TemplateReader.getLanguageById(Text.MATCH, `${percent}%`);
  }
}

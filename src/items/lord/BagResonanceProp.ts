import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import { drawAttributes } from '../attributeLines';
import { EquipData } from '../EquipData';
import { resonanceRowId } from '../equipRules';
import type { BagResonancePropData } from './lordRecords';

const NEEDS_TEXT = 4001082;

/**
 * Window with the attributes from the resonance of a suit, at its current and at its next level. Resonance is a bonus
 * for the sum of the levels of all places.
 */
export class BagResonanceProp extends QF_Window<'Bag/com_relation_tips'> {
  constructor() {
    super('Bag/com_relation_tips');
  }

  /**
   * Shows the current resonance level (a bonus for the levels of all places of a suit), the next one, and the sum of
   * place levels that the next one needs.
   */
  override onDisplay(record: BagResonancePropData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { suitId, oldlv: level } = record;
    const nextLevel = level + 1;
    const nextAttributes = EquipData.inst.getResonanceProp(suitId, nextLevel);
    view.getChild('text_lv1').text = String(level);
    // "+0" is shown for attributes that only have a percentage.
    drawAttributes(view.getChild('list_prop2'), EquipData.inst.getResonanceProp(suitId, level) ?? [], '+0');
    drawAttributes(view.getChild('list_prop3'), nextAttributes ?? [], '+0');
    const isHighest = !nextAttributes;
    view.setPage('c_state', isHighest);
    if (isHighest) return true;
    view.getChild('text_lv2').text = String(nextLevel);
    const row = TemplateReader.getTemplateById(TemplateReader.EQUIPRELATION, resonanceRowId(suitId, nextLevel));
    const neededLevels = numberSetting(Setting.RESONANCE_FACTOR) * Number(row?.lv);
    view.getChild('text_quest').text = TemplateReader.getLanguageById(NEEDS_TEXT, [neededLevels]);
    return true;
  }
}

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

  override onDisplay(record: BagResonancePropData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { suitId, oldlv } = record;
    const next = EquipData.inst.getResonanceProp(suitId, oldlv + 1);
    view.getChild('text_lv1').text = String(oldlv);
    drawAttributes(view.getChild('list_prop2'), EquipData.inst.getResonanceProp(suitId, oldlv) ?? [], '+0');
    drawAttributes(view.getChild('list_prop3'), next ?? [], '+0');
    view.setPage('c_state', next ? 0 : 1);
    if (!next) return true;
    view.getChild('text_lv2').text = String(oldlv + 1);
    const row = TemplateReader.getTemplateById(TemplateReader.EQUIPRELATION, resonanceRowId(suitId, oldlv + 1));
    view.getChild('text_quest').text = TemplateReader.getLanguageById(NEEDS_TEXT, [
      numberSetting(Setting.RESONANCE_FACTOR) * Number(row?.lv),
    ]);
    return true;
  }
}

import { QF_Window } from '../../ui/framework/QF_Window';
import { drawAttributes } from '../attributeLines';
import { EquipData } from '../EquipData';
import type { BagResonanceSuccessData } from './lordRecords';

/** Window that announces a new resonance level of a suit. Resonance is a bonus for the levels of all its places. */
export class BagResonanceSuccess extends QF_Window<'Bag/com_resonanceup'> {
  constructor() {
    super('Bag/com_resonanceup', { mode: 'full' });
    // The background is a part of `view`, so that a tap on it closes the window only once.
    this.view.onClick(this, this.closeInterfaceAndRestore);
  }

  /**
   * Announces the resonance level `record.Rsonlv` of a suit (a bonus for the levels of all its places), with its
   * attributes.
   */
  override onDisplay(record: BagResonanceSuccessData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { suitId, Rsonlv } = record;
    view.getChild('text_lv').text = String(Rsonlv);
    // "+0" is shown for attributes that only have a percentage.
    drawAttributes(view.getChild('lst_propPosition'), EquipData.inst.getResonanceProp(suitId, Rsonlv) ?? [], '+0');
    const isHighest = !EquipData.inst.getResonanceProp(suitId, Rsonlv + 1);
    view.setPage('c_type', isHighest);
    view.getChild('btn_suit').setPage('c_type', suitId - 1);
    view.getTransition('ani_up').play();
    return true;
  }
}

/*
 * Shows one piece of equipment in one quality at a time, with the ranges of its random attributes.
 * Opening the window stores the piece's id and starts with the piece's own quality; a quality
 * button runs the same drawing step again with another quality.
 */
import { propName } from '../../core/attr';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { EquipData } from '../EquipData';
import { itemRow } from '../itemRow';
import { pieceOf, QUALITIES } from './forging';
import type { SmithyRandPropData } from './smithyRecords';

/** Window with the random attributes that a piece can have, and their ranges. */
export class SmithyRandProp extends QF_Window<'Smithy/RandomProp'> {
  /** Id of the piece in any quality. */
  private itemId = 0;

  constructor() {
    super('Smithy/RandomProp');
    for (const quality of QUALITIES) this.view.getChild(`btn_quality${quality}`).onClick(this, this.show, [quality]);
  }

  override onDisplay(record: SmithyRandPropData): boolean {
    const row = itemRow(record.itemId);
    // Without a row there is no quality to start with, so the stored piece stays as it was.
    if (!row) return false;
    super.onDisplay(record);
    // Must be set before the call below, which derives the shown id from it.
    this.itemId = record.itemId;
    this.show(row.quality);
    return true;
  }

  /** Shows the piece in this quality, with the range of each random attribute, such as "+1.5%~8%". */
  private show(quality: number): void {
    const { view } = this;
    const piece = pieceOf(this.itemId, quality);
    ComSlot.setComSlot(view.getChild('com_item'), `${ComSlot.ITEM}:${piece}:1`, false);
    const ranges = Object.values(EquipData.inst.parseRandeProp(piece));
    // Cuts to two decimals: 150 becomes 1.5%, 800 becomes 8%.
    const percentText = (per10000: number) => `${Math.floor(per10000) / 100}%`;
    const list = view.getChild('lst_prop1');
    // Replaced on each call, so that the lines read the ranges of the chosen quality.
    list.itemRenderer = (index: number, line: UiOf<'Smithy/RandomProp.lst_prop1_item'>) => {
      const { prop, type, min, max } = ranges[index];
      line.getChild('text_prop').text = propName(prop, type);
      line.getChild('text_value').text = `+${percentText(min)}~${percentText(max)}`;
    };
    list.numItems = ranges.length;
    for (const each of QUALITIES) view.getChild(`btn_quality${each}`).selected = each === quality;
  }
}

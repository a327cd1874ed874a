/*
 * Fills the window from two sources: the template row found by `elementId` gives name, level,
 * amount and picture, while the area's name comes ready-made in the record.
 */
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { PalaceTreasureTipsData } from './records';

/** Details of one kind of chest in the treasure. */
export class PalaceTreasureTips extends QF_Window<'Palace/com_tips'> {
  constructor() {
    super('Palace/com_tips');
  }

  /** Shows the chest's name, level, area and contents. */
  override onDisplay(record: PalaceTreasureTipsData): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, record.elementId);
    // An unknown id ends here, before the view changes.
    if (!row) return false;
    super.onDisplay(record);
    const { view } = this;
    view.getChild('Text_Title').text = row.name;
    view.getChild('text_lv').text = `Lv.${row.lv}`;
    view.getChild('Text_AreaName').text = record.areaName;
    // The third part is the amount: "1:20:300" shows "300", and a value with fewer parts shows an
    // empty text.
    const [, , amount = ''] = row.data.split(':');
    view.getChild('Text_SurplusNum').text = amount;
    view.getChild('lod_Icon').url = ResConfig.getResouResTe(row.pic);
    return true;
  }
}

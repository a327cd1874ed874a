import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { PalaceTreasureTipsData } from './records';

/** Details of one kind of chest in the treasure. */
export class PalaceTreasureTips extends QF_Window<'Palace/com_tips'> {
  constructor() {
    super('Palace/com_tips');
  }

  override onDisplay(record: PalaceTreasureTipsData): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, record.elementId);
    if (!row) return false;
    super.onDisplay(record);
    const { view } = this;
    view.getChild('Text_Title').text = row.name;
    view.getChild('text_lv').text = `Lv.${row.lv}`;
    view.getChild('Text_AreaName').text = record.areaName;
    view.getChild('Text_SurplusNum').text = row.data.split(':')[2] ?? '';
    view.getChild('lod_Icon').url = ResConfig.getResouResTe(row.pic);
    return true;
  }
}

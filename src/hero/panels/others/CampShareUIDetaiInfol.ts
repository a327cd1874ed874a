import { ComFunConfig } from '../../../core/ComFunConfig';
import { num } from '../../../core/num';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { CampDetailsProp } from './CampDetailsProp';
import { DetailList } from './DetailList';
import type { CampShareUIDetailInfo } from './playerDetails';

const SECTIONS_SETTING = 915085;

/** Details of another player's troop type, with everything that strengthens it. */
export class CampShareUIDetaiInfol extends QF_Window<'Hero3/CampInfoPopup'> {
  private readonly details = new DetailList(this.view.getChild('list_info'), SECTIONS_SETTING);
  private readonly head = new CampDetailsProp();

  constructor() {
    super('Hero3/CampInfoPopup');
  }

  override onDisplay(record: CampShareUIDetailInfo): boolean {
    const { resp } = record;
    const row = resp && TemplateReader.getTemplateById(TemplateReader.ARMY, resp.soldierId);
    if (!row) return false;
    super.onDisplay(record);
    this.setTitle({ strTitle: row.name });
    this.view.getChild('lod_camp').url = ResConfig.getArmyAllBodyUrl(row.id);
    this.view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(num(resp.power));
    const head = { page: this.head, fill: () => (this.head.show(record), true) };
    this.details.show([head], record, resp.phantomBodyInfo, 2, row);
    return true;
  }
}

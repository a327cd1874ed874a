/*
 * Fills a window with the troop type in a record: name, images and power directly, the rest
 * through a `DetailList`. The record passes through twice, once to the page for the troops and
 * once to the list, which takes the player's level from it. Both helpers are made once per window
 * and refilled on each display.
 */
import { ComFunConfig } from '../../../core/ComFunConfig';
import { num } from '../../../core/num';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { CampDetailsProp } from './CampDetailsProp';
import { DetailList } from './DetailList';
import type { CampShareUIDetailInfo } from './playerDetails';
import { UnitKind } from './sections';

const SECTIONS_SETTING = 915085;

/** Details of another player's troop type, with everything that strengthens it. */
export class CampShareUIDetaiInfol extends QF_Window<'Hero3/CampInfoPopup'> {
  /**
   * Field initializers run after `super()` returns, so `this.view` can be used here.
   */
  private readonly details = new DetailList(this.view.getChild('list_info'), SECTIONS_SETTING);
  private readonly basics = new CampDetailsProp();

  constructor() {
    super('Hero3/CampInfoPopup');
  }

  /** Opens the details. The first section describes the troops, all others the player's bonuses for them. */
  override onDisplay(record: CampShareUIDetailInfo): boolean {
    const { resp } = record;
    const row = resp && TemplateReader.getTemplateById(TemplateReader.ARMY, resp.soldierId);
    // `CampDetailsProp.show` relies on both `resp` and its table row, so this check must come
    // first.
    if (!row) return false;
    super.onDisplay(record);
    this.setTitle({ strTitle: row.name });
    this.view.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(row.quality);
    this.view.getChild('lod_camp').url = ResConfig.getArmyAllBodyUrl(row.id);
    this.view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(num(resp.power));
    // Without an `entry` the section has no level requirement and gets no title from the setting.
    const basics = { page: this.basics, fill: () => this.basics.show(record) };
    this.details.show([basics], record, { kind: UnitKind.TROOPS, phantoms: resp.phantomBodyInfo, traits: row });
    return true;
  }
}

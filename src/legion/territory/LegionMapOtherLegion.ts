import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';

const [OWN_CITIES, NO_CITIES, CITIES] = [601196, 601197, 105070] as const;
const medal = (place: number) => (place > 0 && place <= 3 ? place : 0);

/** The legions by the cities that they hold. */
export class LegionMapOtherLegion extends QF_Window<'Legion/LegionZone'> {
  private legions: ReturnType<typeof LegionLogic.getLegionCityInfo> = [];

  constructor() {
    super('Legion/LegionZone');
    this.view.getChild('list_content').setRenderer(this, this.drawLegion);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const { legionID, legionName, legionFlagName, m_strFlagInfo } = LegionData.inst;
    this.legions = LegionLogic.getLegionCityInfo();
    view.setPage('c_state', this.legions.length ? 0 : 1);
    view.getChild('list_content').numItems = this.legions.length;
    const place = this.legions.findIndex((legion) => legion.legionID === legionID) + 1;
    view.setPage('c_count', medal(place));
    view.getChild('text_id').text = place > 3 ? String(place) : place ? '' : '-';
    view.getChild('text_name').text = LegionLogic.formatLegionFlagName(legionName, legionFlagName);
    view.getChild('text_mineCity').text = place
      ? TemplateReader.getLanguageById2(OWN_CITIES, this.legions[place - 1].value)
      : TemplateReader.getLanguageById(NO_CITIES);
    LegionLogic.updateLeginFlag(view.getChild('com_flag'), m_strFlagInfo, false, legionID);
    GameEventManager.on(GameEventType.LEGION_EXIT, this, this.closeInterface);
    return true;
  }

  private drawLegion(index: number, item: UiOf<'Legion/LegionZone.list_content_item'>): void {
    const { legionID, legionName, legionFlagName, strFlagInfo, value } = this.legions[index];
    const place = index + 1;
    item.setPage('c_Parity', index % 2);
    item.setPage('c_count', medal(place));
    item.getChild('text_id').text = place > 3 ? String(place) : '';
    LegionLogic.updateLeginFlag(item.getChild('com_flag'), strFlagInfo, false, legionID);
    item.getChild('text_name').text = LegionLogic.formatLegionFlagName(legionName, legionFlagName);
    item.getChild('text_value').text = TemplateReader.getLanguageById2(CITIES, value);
    item.getChild('lod_city').url = ResConfig.getCityIcon(1, 3, 'neutral');
  }
}

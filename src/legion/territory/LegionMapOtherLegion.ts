import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { serverPowers } from './serverPowers';

const OWN_CITIES_TEXT = 601196;
const NO_CITIES_TEXT = 601197;
const CITIES_TEXT = 105070;
const medal = (place: number) => (place > 0 && place <= 3 ? place : 0);

interface Holder {
  name: string;
  flag: string;
  /** Uid of the legion; 0 for a server. */
  legionID: number;
  cities: number;
}

const legions = (): Holder[] =>
  LegionLogic.getLegionCityInfo().map(({ legionID, legionName, legionFlagName, strFlagInfo, value }) => ({
    name: LegionLogic.formatLegionFlagName(legionName, legionFlagName),
    flag: strFlagInfo,
    legionID,
    cities: value,
  }));

function servers(): Holder[] {
  const seasons = ManageBasis.CrossServerLogic;
  return serverPowers()
    .sort((a, b) => b.cityValue - a.cityValue)
    .map(({ serviceID, cityValue }) => ({
      name: seasons.getServiceName(serviceID),
      flag: seasons.getServiceFlatInfo(serviceID),
      legionID: 0,
      cities: cityValue,
    }));
}

/** Ranking of the legions by their number of cities; in a season (contest between servers) also of the servers. */
export class LegionMapOtherLegion extends QF_Window<'Legion/LegionZone'> {
  private holders: Holder[] = [];

  constructor() {
    super('Legion/LegionZone');
    this.view.getChild('list_content').setRenderer(this, this.drawHolder);
    this.view.getController('c_tab').on('change', this, () => {
      this.update();
      this.view.getChild('list_content').scrollToView(0);
    });
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const season = Number(ManageBasis.CrossServerLogic.isCrossService());
    view.setPage('scope', season);
    view.setPage('c_tab', season);
    this.update();
    for (const event of [GameEventType.CITY_UPDATE, GameEventType.CITY_UPDATE_ALL])
      GameEventManager.on(event, this, this.update);
    return true;
  }

  private update(): void {
    const { view } = this;
    this.holders = view.getController('c_tab').selectedIndex ? servers() : legions();
    view.setPage('c_state', this.holders.length ? 0 : 1);
    view.getChild('list_content').numItems = this.holders.length;
    this.drawOwn();
  }

  private drawOwn(): void {
    const { view } = this;
    const { legionID, legionName, legionFlagName, m_strFlagInfo } = LegionData.inst;
    const ranking = legions();
    const place = ranking.findIndex((one) => one.legionID === legionID) + 1;
    view.setPage('c_count', medal(place));
    view.getChild('text_id').text = place > 3 ? String(place) : place ? '' : '-';
    view.getChild('text_name').text = LegionLogic.formatLegionFlagName(legionName, legionFlagName);
    view.getChild('text_mineCity').text = place
      ? TemplateReader.getLanguageById2(OWN_CITIES_TEXT, ranking[place - 1].cities)
      : TemplateReader.getLanguageById(NO_CITIES_TEXT);
    LegionLogic.updateLeginFlag(view.getChild('com_flag'), m_strFlagInfo, false, legionID);
  }

  private drawHolder(index: number, item: UiOf<'Legion/LegionZone.list_content_item'>): void {
    const { name, flag, legionID, cities } = this.holders[index];
    const place = index + 1;
    item.setPage('c_Parity', index % 2);
    item.setPage('c_count', medal(place));
    item.getChild('text_id').text = place > 3 ? String(place) : '';
    LegionLogic.updateLeginFlag(item.getChild('com_flag'), flag, false, legionID);
    item.getChild('text_name').text = name;
    item.getChild('text_value').text = TemplateReader.getLanguageById2(CITIES_TEXT, cities);
    item.getChild('lod_city').url = ResConfig.getCityIcon(1, 3, 'neutral');
  }
}

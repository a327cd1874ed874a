import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { placeNumber } from '../../ui/widgets/medals';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { IN_WINDOW } from '../legionNames';
import { serverPowers } from './serverPowers';

const OWN_CITIES_TEXT = 601196;
const NO_CITIES_TEXT = 601197;
const CITIES_TEXT = 105070;
/** Pages of the controller "c_tab". */
const LEGIONS_TAB = 0;
const SERVERS_TAB = 1;
const PLACES_WITH_MEDAL = 3;

/** Page of the controller "c_count" with the medal for the first three places; 0 for none. */
const medalOf = (place: number) => (place > 0 && place <= PLACES_WITH_MEDAL ? place : 0);

/** An entry of the ranking: a legion or, in a season, a server. */
interface Holder {
  name: string;
  flag: string;
  /** Uid of the legion; 0 for a server. */
  legionID: number;
  cities: number;
}

const legionRanking = (): Holder[] =>
  LegionLogic.getLegionCityInfo().map(({ legionID, legionName, legionFlagName, strFlagInfo, value: cities }) => ({
    name: LegionLogic.formatLegionFlagName(legionName, legionFlagName),
    flag: strFlagInfo,
    legionID,
    cities,
  }));

/** The servers of the season, sorted by the number of cities that their legions hold. */
function serverRanking(): Holder[] {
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

  /** Shows the ranking of the legions. In a season it shows that of the servers first, and has tabs for both. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const isSeason = ManageBasis.CrossServerLogic.isCrossService();
    view.setPage('scope', isSeason);
    view.setPage('c_tab', isSeason ? SERVERS_TAB : LEGIONS_TAB);
    this.update();
    for (const event of [GameEventType.CITY_UPDATE, GameEventType.CITY_UPDATE_ALL])
      GameEventManager.on(event, this, this.update);
    return true;
  }

  private update(): void {
    const { view } = this;
    const tab = view.getController('c_tab').selectedIndex;
    this.holders = tab === LEGIONS_TAB ? legionRanking() : serverRanking();
    view.setPage('c_state', !this.holders.length);
    view.getChild('list_content').numItems = this.holders.length;
    this.drawOwn();
  }

  /** Shows the place of the player's legion below the ranking. A medal replaces the number of the first three places. */
  private drawOwn(): void {
    const { view } = this;
    const { legionID, legionName, legionFlagName, m_strFlagInfo } = LegionData.inst;
    const ranking = legionRanking();
    // 0 if the legion holds no city.
    const place = ranking.findIndex((legion) => legion.legionID === legionID) + 1;
    view.setPage('c_count', medalOf(place));
    view.getChild('text_id').text = place ? placeNumber(place) : '-';
    view.getChild('text_name').text = LegionLogic.formatLegionFlagName(legionName, legionFlagName);
    view.getChild('text_mineCity').text = place
      ? TemplateReader.getLanguageById2(OWN_CITIES_TEXT, ranking[place - 1].cities)
      : TemplateReader.getLanguageById(NO_CITIES_TEXT);
    LegionLogic.updateLeginFlag(view.getChild('com_flag'), m_strFlagInfo, IN_WINDOW, legionID);
  }

  /** Shows a legion or a server with its place and its number of cities. */
  private drawHolder(index: number, item: UiOf<'Legion/LegionZone.list_content_item'>): void {
    const { name, flag, legionID, cities } = this.holders[index];
    const place = index + 1;
    item.setPage('c_Parity', index % 2);
    item.setPage('c_count', medalOf(place));
    item.getChild('text_id').text = placeNumber(place);
    LegionLogic.updateLeginFlag(item.getChild('com_flag'), flag, IN_WINDOW, legionID);
    item.getChild('text_name').text = name;
    item.getChild('text_value').text = TemplateReader.getLanguageById2(CITIES_TEXT, cities);
    // All rows have the same picture of a city.
    const [picture, grade] = [1, 3];
    item.getChild('lod_city').url = ResConfig.getCityIcon(picture, grade, 'neutral');
  }
}

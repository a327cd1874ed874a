import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { text } from '../../core/languageText';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { goToCity } from '../../worldmap/goToCity';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { castlePicture } from '../legionNames';
import { giveUp } from './cityActions';
import { showSpecialties } from './territoryYield';
import type { LegionMapHarvestInfoData } from './territoryRecords';
import { Reach, type Row, canHarvest, harvestPageOf, reachOf, rowOf, sortKey, stockPageOf } from './harvestRows';

const HARVEST_TEXT = 601718;
const NOTHING_YET_TEXT = 601746;
const NEXT_IN_TEXT = 601725;
const CITY_TYPE_TEXTS = [601313, 601314, 601315, 601727] as const;
/** Texts of the filter: own cities, cities that the legion can conquer, all cities. */
const FILTER_TEXTS = [601728, 601729, 105051] as const;
const OWN_FILTER = 0;
const CONQUERABLE_FILTER = 1;
const ALL_FILTER = 2;
/** First tab of the page. The others are numbered by the grades of the cities. */
const ALL_GRADES = 0;
/** Lowest stock in percent for each colour. The index is the colour's number in the UI controller "c_color". */
const COLOUR_LIMITS = [81, 51, 31, 1, 0];

/** Pages of the controller "c_win". Both look the same at present. */
enum Layout {
  OTHER,
  USUAL,
}

/** Value of `param` in place of a city's id. */
const OTHER_LAYOUT = '-1';

/**
 * Harvests in a season (contest between servers). Each city then has its own stock of resources, which harvests use up.
 * The page lists the cities: a tab selects their grade (city, fortress and so on), and a filter the legion's own cities
 * or those that it can conquer. The player harvests one of his legion's cities or all, and officers can give up a city
 * that is nearly empty.
 */
export class LegionMapCrossHarvest extends Page<'Legion/com_collection_cross'> {
  private rows: Row[] = [];
  /** City that was requested when the page opened; 0 for none. Its button is pointed out. */
  private m_nSelectCityID = 0;

  constructor() {
    super('Legion/com_collection_cross');
    const { view } = this;
    const filters = view.getChild('list_state');
    filters.itemRenderer = (index: number, item: UiButton) =>
      void (item.title = TemplateReader.getLanguageById(FILTER_TEXTS[index]));
    filters.numItems = FILTER_TEXTS.length;
    filters.selectedIndex = ALL_FILTER;
    filters.on('clickitem', this, this.showFromTop);
    view.getController('c_tab').on('change', this, this.showFromTop);

    const cities = view.getChild('list_city');
    cities.setVirtual();
    cities.setRenderer(this, this.onRenderCityItem);
    view.getChild('btn_get').onClick(this, () => LegionLogic.sendHarvest());
    view.getChild('btn_techan').onClick(this, () => LegionLogic.sendGetSpecialtyBox());
  }

  /** Lists the cities. `record.param` may be the id of a city, to which the list then scrolls. */
  override onDisplay(record: LegionMapHarvestInfoData | null = null): boolean {
    super.onDisplay(record);
    const { view } = this;
    const cityOrLayout = record?.param;
    this.m_nSelectCityID = Math.max(0, Number(cityOrLayout) || 0);
    view.setPage('c_win', cityOrLayout === OTHER_LAYOUT ? Layout.OTHER : Layout.USUAL);

    const isCityRequested = this.m_nSelectCityID > 0;
    if (isCityRequested) {
      view.setPage('c_tab', ALL_GRADES);
      view.getChild('list_state').selectedIndex = ALL_FILTER;
    }
    this.update();
    // Scrolls to the requested city, or to the top if none is requested.
    const row = this.rows.findIndex(({ city }) => city.m_nCityID === this.m_nSelectCityID);
    if (this.rows.length) view.getChild('list_city').scrollToView(Math.max(0, row));

    for (const event of [E.LEGION_HARVEST_UPDATE, E.LEGION_SPECIALTY_BOX_UPDATE, E.CITY_RESOURCE_UPDATE, E.CITY_UPDATE])
      GameEventManager.on(event, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, () => view.getChild('list_city').refreshVirtualList());
    return true;
  }

  /** Called when another tab or filter is chosen. */
  private showFromTop(): void {
    this.update();
    if (this.rows.length) this.view.getChild('list_city').scrollToView(0);
  }

  /** Lists the cities that the chosen tab and filter allow, and shows whether any of them can be harvested. */
  private update(): void {
    const { view } = this;
    // Own cities with a harvest come first (`sortKey`), then those that the legion can conquer most easily.
    this.rows = this.visibleCities()
      .map((city) => rowOf(city))
      .filter((row) => this.passesFilter(row))
      .sort(
        (a, b) =>
          sortKey(a) - sortKey(b) ||
          b.stockPercent - a.stockPercent ||
          b.city.m_temCity!.cityType - a.city.m_temCity!.cityType ||
          a.city.m_nCityID - b.city.m_nCityID,
      );

    const canHarvestAny = this.rows.some(canHarvest);
    view.setPage('c_collect', canHarvestAny);
    view.getChild('btn_get').enabled = canHarvestAny;
    showSpecialties(view.getChild('btn_techan'));
    const isListEmpty = !this.rows.length;
    view.setPage('c_none', isListEmpty);
    view.getChild('list_city').numItems = this.rows.length;
  }

  /** Cities of the grade whose tab is chosen, up to the farthest one that a member of the legion has reached. */
  private visibleCities(): CityCellData[] {
    const grade = this.view.getController('c_tab').selectedIndex;
    const farthestCity = LegionData.getShowMaxCityID();
    return [...CityData.inst.getAllCity().values()]
      .filter(({ m_nCityID: id }) => CityData.isNormalCity(id))
      .filter(({ m_temCity }) => grade === ALL_GRADES || m_temCity?.cityType === grade)
      .filter((city) => city.isMyLegion() || city.m_nCityID <= farthestCity);
  }

  private passesFilter(row: Row): boolean {
    const filter = this.view.getChild('list_state').selectedIndex;
    if (filter === OWN_FILTER) return row.isOwn;
    return filter !== CONQUERABLE_FILTER || reachOf(row) === Reach.CONQUERABLE;
  }

  /** Shows a city with what is left of its stock, and whether the player can harvest it or his legion conquer it. */
  private onRenderCityItem(index: number, item: UiOf<'Legion/com_collection_cross.list_city_item'>): void {
    const row = this.rows[index];
    const { city, stockPercent } = row;
    const { m_nCityID: id, m_temCity } = city;
    item.name = `city_${id}`;
    item.setPage('c_own', harvestPageOf(row));
    const colourPage = COLOUR_LIMITS.findIndex((lowestPercent) => stockPercent >= lowestPercent);
    item.setPage('c_color', colourPage);
    item.setPage('c_power', stockPageOf(row));
    item.setPage('c_line', reachOf(row));
    item.getChild('lod_city').url = castlePicture(city);
    item.getChild('text_num1').text = `${stockPercent}%`;

    const gradeText = CITY_TYPE_TEXTS[(m_temCity?.cityType ?? 1) - 1];
    item.getChild('text_level').text = text(gradeText) + (m_temCity?.name ?? '');
    fillRewards(item.getChild('lis_reward'), city.stock);
    this.drawButtons(row, item);
  }

  /** Draws the buttons of a city, for example "Harvest (2)", and the time until the next harvest. */
  private drawButtons(row: Row, item: UiOf<'Legion/com_collection_cross.list_city_item'>): void {
    const { city, isOwn, harvests } = row;
    const { m_nCityID: id } = city;
    const secondsToWait = (LegionData.inst.m_mapLegionHarvest[id]?.getCrossNextHarvestTime() ?? 0) - CharData.time;
    item.getChild('text_time').text =
      isOwn && secondsToWait > 0 ? text(NEXT_IN_TEXT, ComFunConfig.frameTime(secondsToWait)) : '';

    const harvestButton = item.getChild('btn_get');
    const isReady = canHarvest(row);
    harvestButton.title = isReady ? text(HARVEST_TEXT, harvests) : text(NOTHING_YET_TEXT);
    harvestButton.enabled = isReady;
    // The button of the city from which the player came is pointed out.
    harvestButton.setPage('c_ani', isReady && id === this.m_nSelectCityID);

    const goButton = item.getChild('btn_go');
    const giveUpButton = item.getChild('btn_giveup');
    for (const button of [harvestButton, goButton, giveUpButton]) button.offAll(this);
    harvestButton.onClick(this, () => LegionLogic.sendHarvest(id));
    goButton.onClick(this, () => goToCity(id));
    giveUpButton.onClick(this, () => giveUp(city, () => {}));
  }
}

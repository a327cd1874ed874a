import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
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
import { giveUp } from './cityActions';
import { showSpecialties } from './LegionMapHarvest';
import type { LegionMapHarvestInfoData } from './territoryRecords';

const HARVEST_TEXT = 601718;
const NOTHING_YET_TEXT = 601746;
const NEXT_IN_TEXT = 601725;
const CITY_TYPE_TEXTS = [601313, 601314, 601315, 601727] as const;
/** Texts of the filter: own cities, cities that the legion can conquer, all cities. */
const FILTER_TEXTS = [601728, 601729, 105051] as const;
const OWN_FILTER = 0;
const CONQUERABLE_FILTER = 1;
const ALL_FILTER = 2;
const NEARLY_EMPTY_SETTING = 1022059;
/** Lowest stock in percent for each colour. The index is the colour's number in the UI controller "c_color". */
const COLOUR_LIMITS = [81, 51, 31, 1, 0];

interface Row {
  city: CityCellData;
  isOwn: boolean;
  charges: number;
  share: number;
  isRoute: boolean;
  isDominate: boolean;
}

/**
 * Sort key: own cities with a harvest first, then other own cities, then those that the legion can conquer, then all
 * others.
 */
const sortKey = ({ isOwn, charges, isRoute, isDominate }: Row): number =>
  isOwn ? (charges ? 0 : 1) : !isRoute ? 5 : isDominate ? 3 : 4;

/** Harvests in a season (contest between servers), when each city has its own stock. */
export class LegionMapCrossHarvest extends Page<'Legion/com_collection_cross'> {
  private rows: Row[] = [];
  private m_nSelectCityID = 0;

  constructor() {
    super('Legion/com_collection_cross');
    const { view } = this;
    const filters = view.getChild('list_state');
    filters.itemRenderer = (index: number, item: UiButton) =>
      void (item.title = TemplateReader.getLanguageById(FILTER_TEXTS[index]));
    filters.numItems = FILTER_TEXTS.length;
    filters.selectedIndex = ALL_FILTER;
    filters.on('clickitem', this, this.choose);
    view.getController('c_tab').on('change', this, this.choose);
    const cities = view.getChild('list_city');
    cities.setVirtual();
    cities.setRenderer(this, this.onRenderCityItem);
    view.getChild('btn_get').onClick(this, () => LegionLogic.sendHarvest());
    view.getChild('btn_techan').onClick(this, () => LegionLogic.sendGetSpecialtyBox());
  }

  override onDisplay(record: LegionMapHarvestInfoData | null = null): boolean {
    super.onDisplay(record);
    const { view } = this;
    this.m_nSelectCityID = Math.max(0, Number(record?.param) || 0);
    view.setPage('c_win', record?.param === '-1' ? 0 : 1);
    if (this.m_nSelectCityID) {
      view.setPage('c_tab', 0);
      view.getChild('list_state').selectedIndex = ALL_FILTER;
    }
    this.update();
    const at = this.rows.findIndex(({ city }) => city.m_nCityID === this.m_nSelectCityID);
    if (this.rows.length) view.getChild('list_city').scrollToView(Math.max(0, at));
    for (const event of [E.LEGION_HARVEST_UPDATE, E.LEGION_SPECIALTY_BOX_UPDATE, E.CITY_RESOURCE_UPDATE, E.CITY_UPDATE])
      GameEventManager.on(event, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, () => view.getChild('list_city').refreshVirtualList());
    return true;
  }

  private choose(): void {
    this.update();
    if (this.rows.length) this.view.getChild('list_city').scrollToView(0);
  }

  private update(): void {
    const { view } = this;
    const type = view.getController('c_tab').selectedIndex;
    const filter = view.getChild('list_state').selectedIndex;
    const farthest = LegionData.getShowMaxCityID();
    const isWanted = ({ isOwn, isRoute, isDominate }: Row) =>
      filter === OWN_FILTER ? isOwn : filter !== CONQUERABLE_FILTER || (!isOwn && isRoute && isDominate);
    this.rows = [...CityData.inst.getAllCity().values()]
      .filter(({ m_nCityID: id, m_temCity }) => CityData.isNormalCity(id) && (!type || m_temCity?.cityType === type))
      .filter((city) => city.isMyLegion() || city.m_nCityID <= farthest)
      .map((city) => ({
        city,
        isOwn: city.isMyLegion(),
        charges: LegionData.inst.m_mapLegionHarvest[city.m_nCityID]?.getCrossHarvestValue() ?? 0,
        share: city.resourcePercentageValue(),
        isRoute: CityData.inst.isCityRoute(city.m_nCityID),
        isDominate: CityData.inst.isDominate(city.m_nCityID),
      }))
      .filter(isWanted)
      .sort(
        (a, b) =>
          sortKey(a) - sortKey(b) ||
          b.share - a.share ||
          b.city.m_temCity!.cityType - a.city.m_temCity!.cityType ||
          a.city.m_nCityID - b.city.m_nCityID,
      );
    const canHarvest = this.rows.some(({ isOwn, charges, share }) => isOwn && charges && share);
    view.setPage('c_collect', canHarvest);
    view.getChild('btn_get').enabled = canHarvest;
    showSpecialties(view.getChild('btn_techan'));
    view.setPage('c_none', this.rows.length ? 0 : 1);
    view.getChild('list_city').numItems = this.rows.length;
  }

  private onRenderCityItem(index: number, item: UiOf<'Legion/com_collection_cross.list_city_item'>): void {
    const { city, isOwn, charges, share, isRoute, isDominate } = this.rows[index];
    const { m_nCityID: id, m_temCity: row } = city;
    const text = TemplateReader.getLanguageById2;
    const canHarvest = isOwn && charges > 0 && share > 0;
    const isNearlyEmpty = isOwn && share <= numberSetting(NEARLY_EMPTY_SETTING);
    item.name = `city_${id}`;
    item.setPage('c_own', canHarvest ? 1 : isOwn ? 2 : 0);
    item.setPage(
      'c_color',
      COLOUR_LIMITS.findIndex((least) => share >= least),
    );
    item.setPage('c_power', !isNearlyEmpty ? 2 : LegionData.inst.factionJudge('drop') ? 1 : 0);
    item.setPage('c_line', isOwn ? 0 : !isRoute ? 1 : isDominate ? 3 : 2);
    item.getChild('lod_city').url = ResConfig.getCityIconByID(id, isOwn ? 'own' : 'neutral');
    item.getChild('text_num1').text = `${share}%`;
    item.getChild('text_level').text = text(CITY_TYPE_TEXTS[(row?.cityType ?? 1) - 1]) + (row?.name ?? '');
    fillRewards(item.getChild('lis_reward'), city.stock);
    const next = LegionData.inst.m_mapLegionHarvest[id]?.getCrossNextHarvestTime() ?? 0;
    const secondsToWait = next - CharData.time;
    item.getChild('text_time').text =
      isOwn && secondsToWait > 0 ? text(NEXT_IN_TEXT, ComFunConfig.frameTime(secondsToWait)) : '';
    const harvest = item.getChild('btn_get');
    harvest.title = canHarvest ? text(HARVEST_TEXT, charges) : text(NOTHING_YET_TEXT);
    harvest.enabled = canHarvest;
    harvest.setPage('c_ani', canHarvest && id === this.m_nSelectCityID);
    const goButton = item.getChild('btn_go');
    const giveUpButton = item.getChild('btn_giveup');
    for (const button of [harvest, goButton, giveUpButton]) button.offAll(this);
    harvest.onClick(this, () => LegionLogic.sendHarvest(id));
    goButton.onClick(this, () => goToCity(id));
    giveUpButton.onClick(this, () => giveUp(city, () => {}));
  }
}

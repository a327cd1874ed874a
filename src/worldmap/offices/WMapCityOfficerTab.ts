import type { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { clamp } from '../../engine/clamp';

import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { nameTabs } from '../../ui/widgets/nameTabs';
import { CityData } from '../CityData';
import { WorldMapData } from '../WorldMapData';
import { drawCity } from './cityRow';
import { ALL_CITIES, groupCities } from './cityGroups';

const COUNTRIES = 3;
const ALL_TEXT = 110277;
/** Post of the first type and lowest grade. The posts of the other types have the ids after it. */
const FIRST_TYPE = 101;
/** Link to the world map, which shows a city that the player can attack. */
const MAP_PANEL = '3:0';
const JUMP_PARAMETERS = 'city:-2,closeOthers:1';

/** Window that finds cities by the offices in them, their country or their owner. */
export class WMapCityOfficerTab extends QF_Window<'WolrdMap/WMapCityOfficerTab'> {
  private cities: number[] = [];

  constructor() {
    super('WolrdMap/WMapCityOfficerTab');
    const { view } = this;
    const slider = view.getChild('bar_city');
    slider.min = 0;
    slider.max = ALL_CITIES;
    slider.value = ALL_CITIES;
    slider.on('change', this, this.UpData);
    view.getChild('btn_lessen').onClick(this, this.step, [-1]);
    view.getChild('btn_add').onClick(this, this.step, [1]);

    const countries = view.getChild('lst_tab3');
    nameTabs(
      countries,
      TemplateReader.getLanguageById(ALL_TEXT),
      COUNTRIES,
      (country) => HeroData.getCountry(country).text,
    );
    countries.selectedIndex = 0;
    countries.on('clickitem', this, this.UpData);
    view.getChild('btn_legion').onClick(this, this.UpData);

    const list = view.getChild('lst_city');
    list.setVirtual();
    list.setRenderer(this, (index: number, item: UiOf<'WolrdMap/row_office_city'>) => {
      drawCity(this.cities[index], item);
      item.offClick(this, this.choose).onClick(this, this.choose, [this.cities[index]]);
    });
    view.getChild('btn_jump').onClick(this, () => ManageBasis.PanelManage.Jump(MAP_PANEL, JUMP_PARAMETERS, this));
  }

  /** With `tab` in the record, lists all cities of the player's legion, without filters. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const showsOnlyLegion = !!record?.tab;
    if (!record?.isBack()) this.view.setPage('c_legion', showsOnlyLegion);
    this.UpData();
    return true;
  }

  /** Moves the slider that chooses a type of office. */
  private step(by: number): void {
    const slider = this.view.getChild('bar_city');
    slider.value = clamp(slider.value + by, 0, ALL_CITIES);
    this.UpData();
  }

  private get showsOnlyLegion(): boolean {
    return this.view.getController('c_legion').selectedIndex === 1;
  }

  /** Lists the cities that fit the filters. */
  private UpData(): void {
    const { view } = this;
    // The slider chooses a type of office, or `ALL_CITIES`.
    const chosenType = view.getChild('bar_city').value;
    this.showType(chosenType);
    // Cities that pay their officers more come first.
    const paysMore = (cityId: number) => !!CityData.inst.CitySimpleInfos[cityId - 1]?.grace;
    const citiesByType = groupCities(this.fittingCities(), paysMore);
    // The list of the legion's cities has no slider.
    this.cities = citiesByType.get(this.showsOnlyLegion ? ALL_CITIES : chosenType) ?? [];
    const isEmpty = !this.cities.length;
    view.setPage('c_date', isEmpty);
    const list = view.getChild('lst_city');
    list.numItems = this.cities.length;
    if (isEmpty) return;
    list.selectedIndex = 0;
    list.scrollToView(0);
  }

  /** Shows the type of office that the player has chosen with the slider. */
  private showType(group: number): void {
    const { view } = this;
    const hasAllTypes = group === ALL_CITIES;
    const post = TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, FIRST_TYPE + group);
    view.getChild('bar_city').getChild('grip').getChild('title').text = hasAllTypes
      ? TemplateReader.getLanguageById(ALL_TEXT)
      : String(group + 1);
    view.getChild('text_post').text = hasAllTypes ? '' : (post?.name ?? '');
  }

  /** Cleared cities with offices that fit the filters for country and legion. */
  private fittingCities(): RowOf<typeof TemplateReader.CITY>[] {
    const { view, showsOnlyLegion } = this;
    // 0 for cities of all countries.
    const country = showsOnlyLegion ? 0 : view.getChild('lst_tab3').selectedIndex;
    const needsLegion = showsOnlyLegion || view.getChild('btn_legion').selected;
    const isOwn = (id: number) => !!CityData.inst.getCityInfo(id)?.isMyLegion();
    return TemplateReader.getTemplateArray(TemplateReader.CITY).filter(
      ({ id, officerid, cid }) =>
        officerid &&
        WorldMapData.getCityIsClearance(id) &&
        (!country || cid === country) &&
        (!needsLegion || isOwn(id)),
    );
  }

  /** Shows the chosen city in the window of offices, from which this window was opened. */
  private choose(cityId: number): void {
    ManageBasis.PanelManage.getPanelById(P.MAP_CITY_OFFICER)?.setTabItem(cityId);
    this.closeInterface();
  }
}

import type { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';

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
const FIRST_TYPE = 101;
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

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    if (!record?.isBack()) this.view.setPage('c_legion', record?.tab ? 1 : 0);
    this.UpData();
    return true;
  }

  private step(by: number): void {
    const slider = this.view.getChild('bar_city');
    slider.value = Math.max(0, Math.min(ALL_CITIES, slider.value + by));
    this.UpData();
  }

  private UpData(): void {
    const { view } = this;
    const ofLegion = view.getController('c_legion').selectedIndex === 1;
    const kind = view.getChild('bar_city').value;
    const country = view.getChild('lst_tab3').selectedIndex;
    const grip = view.getChild('bar_city').getChild('grip');
    grip.getChild('title').text = kind === ALL_CITIES ? TemplateReader.getLanguageById(ALL_TEXT) : String(kind + 1);
    view.getChild('text_post').text =
      kind === ALL_CITIES
        ? ''
        : (TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, FIRST_TYPE + kind)?.name ?? '');
    const isOwn = (id: number) => !!CityData.inst.getCityInfo(id)?.isMyLegion();
    const fitting = TemplateReader.getTemplateArray(TemplateReader.CITY).filter(
      ({ id, officerid, cid }) =>
        officerid &&
        WorldMapData.getCityIsClearance(id) &&
        (ofLegion || !country || cid === country) &&
        ((!ofLegion && !view.getChild('btn_legion').selected) || isOwn(id)),
    );
    const groups = groupCities(fitting, (id) => !!CityData.inst.CitySimpleInfos[id - 1]?.grace);
    this.cities = groups.get(ofLegion ? ALL_CITIES : kind) ?? [];
    view.setPage('c_date', this.cities.length ? 0 : 1);
    const list = view.getChild('lst_city');
    list.numItems = this.cities.length;
    if (!this.cities.length) return;
    list.selectedIndex = 0;
    list.scrollToView(0);
  }

  private choose(cityId: number): void {
    ManageBasis.PanelManage.getPanelById(P.MAP_CITY_OFFICER)?.setTabItem(cityId);
    this.closeInterface();
  }
}

import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { cityName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import { QF_Window } from '../../ui/framework/QF_Window';
import { type CityCellData, CrusadePlan } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';

/** Selection of the city that a crusade (planned attack) is to conquer. */
export class LegionTFSelectCity extends QF_Window<'Legion/win_CrusadeCity'> {
  private cities: CityCellData[] = [];
  /** Id of the chosen city; 0 if the legion can attack none. */
  private chosen = 0;

  constructor() {
    super('Legion/win_CrusadeCity');
    const { view } = this;
    view.getChild('list_city').setRenderer(this, this.drawCity);
    view.getChild('btn_release').onClick(this, () => {
      if (this.chosen) GameEventManager.event(GameEventType.LEGION_TF_SELECT_CITY_ID, [this.chosen]);
      this.closeInterface();
    });
  }

  /**
   * Lists the cities for crusades. Normal cities are conquered in declared wars. Chooses the city `record.tab` if the
   * legion can attack it now, otherwise the first such city.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.cities = [...CityData.inst.getAllCity().values()].filter(({ m_nCityID }) => !CityData.isNormalCity(m_nCityID));
    const possibleCities = this.cities.filter((city) => city.getTFState() === CrusadePlan.POSSIBLE);
    const wantedCity = possibleCities.find(({ m_nCityID }) => m_nCityID === record?.tab);
    this.chosen = (wantedCity ?? possibleCities[0])?.m_nCityID ?? 0;
    this.update();
    GameEventManager.on(GameEventType.CITY_UPDATE, this, this.update);
    return true;
  }

  private update(): void {
    const list = this.view.getChild('list_city');
    list.numItems = this.cities.length;
    list.selectedIndex = this.cities.findIndex(({ m_nCityID }) => m_nCityID === this.chosen);
    this.view.getChild('btn_release').enabled = this.chosen > 0;
  }

  /** Text below a city: its garrison or, if the legion cannot plan a crusade against it, the reason. */
  private descriptionOf(city: CityCellData): string {
    const text = (id: TextId, ...values: unknown[]) => TemplateReader.getLanguageById2(id, ...values);
    const row = city.m_temCity;
    switch (city.getTFState()) {
      case CrusadePlan.POSSIBLE:
        return text(Text.GARRISON, row?.defNum);
      case CrusadePlan.CITY_BEFORE:
        return text(Text.CLEAR_NAMED_CITY_FIRST, cityName(row?.preCity));
      case CrusadePlan.LEGION_LEVEL:
        return text(Text.NEEDS_LEGION_LEVEL, row?.factionlv);
      case CrusadePlan.PLANNED:
        return text(Text.CRUSADE_AGAINST, row?.name);
      default:
        return text(Text.EVERY_HOUR_TAKEN);
    }
  }

  /** Draws a city of the list. The player can choose it only if his legion can plan a crusade against it. */
  private drawCity(index: number, item: UiButton<'Legion/win_CrusadeCity.list_city_item'>): void {
    const city = this.cities[index];
    const canBeAttacked = city.getTFState() === CrusadePlan.POSSIBLE;
    item.name = `city_${city.m_nCityID}`;
    item.setPage('c_state', !canBeAttacked);
    item.touchable = canBeAttacked;
    item.getChild('lod_city').url = ResConfig.getCityIconByID(city.m_nCityID, 'neutral');
    item.getChild('text_name').text = city.m_temCity?.name ?? '';
    item.getChild('text_desc').text = this.descriptionOf(city);
    item.offAll(this);
    item.onClick(this, () => {
      this.chosen = city.m_nCityID;
      this.update();
    });
  }
}

import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { dailyVisits } from '../hero/heroes/dailyVisits';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { CityRow } from './WMapCityClass';
import type { WMapHeroFragmentDropParam } from './WMapHeroFragmentDropParam';
import { WorldMapData } from './WorldMapData';

const SOULS_TEXT = 108240;
const TOP_STAR_TEXT = 108241;
const VISITS_TEXT = 108242;
const CITIES_LEFT_TEXT = 108243;
const CITY_TEXT = 108298;

/** Window with the cities where the player can get the souls of a hero. */
export class WMapHeroFragmentDrop extends QF_Window<'WolrdMap/HeroFragmentDrop'> {
  private hero!: RowOf<typeof TemplateReader.HERO>;
  private cities: CityRow[] = [];
  private hunt: WMapHeroFragmentDropParam['hunt'] = {};

  constructor() {
    super('WolrdMap/HeroFragmentDrop');
    const list = this.view.getChild('lst_item');
    list.setVirtual();
    list.setRenderer(this, this.renderCity);
  }

  override onDisplay(record: WMapHeroFragmentDropParam): boolean {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, record.heroID);
    if (!hero) return false;
    super.onDisplay(record);
    const { view } = this;
    const name = view.getChild('text_heroname');
    name.text = hero.name;
    name.color = ResConfig.getTxtQulityColor(hero.potential + 1);
    this.setGrade(TemplateReader.getTemplateById(TemplateReader.ITEM, hero.needSoul)?.quality ?? 1);
    ComSlot.setComSlot(view.getChild('com_slot_hero'), `${ComSlot.HERO}:${hero.id}:-1`);
    this.hero = hero;
    this.hunt = record.hunt;
    this.belongingsChanged();
    this.cities = TemplateReader.getTemplateArray(TemplateReader.CITY).filter((row) => row.heroId === hero.id);
    this.showCities();
    GameEventManager.onMsg(Proto.API.ProtoInstance_InstanceGetInstInfoReq, this, this.showCities);
    return true;
  }

  protected override belongingsChanged(): void {
    this.view.getChild('text_herofragment').text = this.soulsText(this.hero.id, this.hero.needSoul);
  }

  private showCities(): void {
    this.view.getChild('lst_item').numItems = this.cities.length;
  }

  private soulsText(heroId: number, soul: number): string {
    const heroes = ManageBasis.classes.HeroData;
    const star = heroes?.getHeroById(heroId)?.star ?? -1;
    if (star >= GameDataConfig.HERO_STAR) return TemplateReader.getLanguageById(TOP_STAR_TEXT);
    const owned = ComFunConfig.getOwned(soul);
    const needed = heroes?.getNeedSoulNum(heroId) ?? 0;
    const counts =
      star >= GameDataConfig.HERO_WITHOUT_UPSKILL
        ? String(owned)
        : ComFunConfig.frameAbridgeColorCurrAndNeed(owned, needed);
    return TemplateReader.getLanguageById(SOULS_TEXT) + counts;
  }

  private renderCity(index: number, row: UiOf<'WolrdMap/HeroFragmentDrop.lst_item_item'>): void {
    const city = this.cities[index];
    const id = city.id;
    const name = row.getChild('text_city');
    const { RGB_C_WHITE, RGB_C_BLUE, RGB_C_PURPLE, RGB_C_ORANGE, RGB_C_RED } = GameDataConfig;
    name.text = TemplateReader.getLanguageById(CITY_TEXT, [city.name]);
    name.color = [RGB_C_WHITE, RGB_C_BLUE, RGB_C_PURPLE, RGB_C_ORANGE, RGB_C_RED][city.cityType - 1] ?? RGB_C_WHITE;
    const progress = WorldMapData.WCityDataS.get(id);
    const countsText = ComFunConfig.frameAbridgeColorCurrNoZero;
    if (!progress?.passValid) {
      row.setPage('cState', 1);
      row.getChild('text_tips').text = TemplateReader.getLanguageById(CITIES_LEFT_TEXT, [
        Math.max(city.preCity, 0) - WorldMapData.getMaxCityPid() + 1,
      ]);
    } else if (progress.baifangFreeTimes > 0) {
      row.setPage('cState', 2);
      row.getChild('text_free').text = TemplateReader.getLanguageById(Text.FREE_VISITS, [
        countsText(progress.baifangFreeTimes, city.freetime),
      ]);
    } else {
      row.setPage('cState', 0);
      row.getChild('text_num').text =
        TemplateReader.getLanguageById(VISITS_TEXT) + countsText(progress.baifangTimes, dailyVisits());
    }
    const jump = row.getChild('btn_jump');
    jump.offAll(this);
    jump.onClick(this, this.jump, [id]);
  }

  private jump(cityId: number): void {
    this.closeInterface();
    openPanel(PanelManageIdx.MAP_HEROFIGHTING, { ...this.hunt, cityId });
  }
}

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
/** Colours of city names, by grade. */
const GRADE_COLORS: Record<number, string> = {
  1: GameDataConfig.RGB_C_WHITE,
  2: GameDataConfig.RGB_C_BLUE,
  3: GameDataConfig.RGB_C_PURPLE,
  4: GameDataConfig.RGB_C_ORANGE,
  5: GameDataConfig.RGB_C_RED,
};

/** Pages of the controller `cState` of a city in the list: how the player can visit its hero. */
enum Visits {
  PAID,
  /** The player has not cleared the city yet. */
  LOCKED,
  FREE,
}

type CityItem = UiOf<'WolrdMap/HeroFragmentDrop.lst_item_item'>;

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

  /** Shows the hero, his souls and the cities where the player can visit him. */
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
    // Shows the hero's souls that the player has.
    this.belongingsChanged();
    this.cities = TemplateReader.getTemplateArray(TemplateReader.CITY).filter((row) => row.heroId === hero.id);
    this.showCities();
    GameEventManager.onMsg(Proto.API.ProtoInstance_InstanceGetInstInfoReq, this, this.showCities);
    return true;
  }

  /**
   * Shows the souls that the player has and needs for the hero's next star. For an awakening hero, whose stars also cost
   * an item, shows only the souls that the player has.
   */
  protected override belongingsChanged(): void {
    const { HERO_STAR: highestStar, HERO_WITHOUT_UPSKILL: firstAwakeningStar } = GameDataConfig;
    const { id: heroId, needSoul: soul } = this.hero;
    const heroes = ManageBasis.classes.HeroData;
    const star = heroes?.getHeroById(heroId)?.star ?? -1;
    const souls = this.view.getChild('text_herofragment');
    if (star >= highestStar) {
      souls.text = TemplateReader.getLanguageById(TOP_STAR_TEXT);
      return;
    }
    const owned = ComFunConfig.getOwned(soul);
    const needed = heroes?.getNeedSoulNum(heroId) ?? 0;
    const counts = star >= firstAwakeningStar ? owned : ComFunConfig.frameAbridgeColorCurrAndNeed(owned, needed);
    souls.text = TemplateReader.getLanguageById(SOULS_TEXT) + counts;
  }

  private showCities(): void {
    this.view.getChild('lst_item').numItems = this.cities.length;
  }

  /** Draws a city, with a button to the window in which the player visits its hero. */
  private renderCity(index: number, row: CityItem): void {
    const city = this.cities[index];
    const name = row.getChild('text_city');
    name.text = TemplateReader.getLanguageById(CITY_TEXT, [city.name]);
    name.color = GRADE_COLORS[city.cityType] ?? GameDataConfig.RGB_C_WHITE;

    // How often the player can still visit the city's hero today, or how many cities he must clear first.
    const progress = WorldMapData.WCityDataS.get(city.id);
    const countsText = ComFunConfig.frameAbridgeColorCurrNoZero;
    if (!progress?.passValid) {
      row.setPage('cState', Visits.LOCKED);
      // Cities are numbered in the order of the campaign. The first one has `preCity` -1.
      const citiesBefore = Math.max(city.preCity, 0);
      const citiesToClear = citiesBefore - WorldMapData.getMaxCityPid() + 1;
      row.getChild('text_tips').text = TemplateReader.getLanguageById(CITIES_LEFT_TEXT, [citiesToClear]);
    } else if (progress.baifangFreeTimes > 0) {
      row.setPage('cState', Visits.FREE);
      const freeVisits = countsText(progress.baifangFreeTimes, city.freetime);
      row.getChild('text_free').text = TemplateReader.getLanguageById(Text.FREE_VISITS, [freeVisits]);
    } else {
      row.setPage('cState', Visits.PAID);
      row.getChild('text_num').text =
        TemplateReader.getLanguageById(VISITS_TEXT) + countsText(progress.baifangTimes, dailyVisits());
    }

    const goButton = row.getChild('btn_jump');
    goButton.offAll(this);
    goButton.onClick(this, this.openHeroOf, [city.id]);
  }

  private openHeroOf(cityId: number): void {
    this.closeInterface();
    openPanel(PanelManageIdx.MAP_HEROFIGHTING, { ...this.hunt, cityId });
  }
}

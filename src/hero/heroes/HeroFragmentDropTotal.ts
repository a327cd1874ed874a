import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { dailyVisits } from './dailyVisits';
import { HeroData } from './HeroData';

const { API } = Proto;
const { RESOURCE_ID_VISIT } = GameDataConfig;
const VISIT_TEXT = 502007;
const VISITS_TEXT = 201221;
/** Quality of the heroes in the first tab after "all". */
const FIRST_GRADE = 5;
const GRADES = ['btn_ss', 'btn_s', 'btn_a', 'Btn_b'] as const;

const progressOf = (cityId: number) => ManageBasis.classes.WorldMapData.WCityDataS.get(cityId);
const isCleared = (cityId: number): boolean => !!ManageBasis.classes.WorldMapData.getCityIsClearance(cityId);

/** Whether the player can fight the city's hero for the first time, or visit him for free. */
function hasFreeAction(cityId: number): boolean {
  const city = progressOf(cityId);
  return !!city && (!city.passHeroValid || city.baifangFreeTimes > 0);
}

function hasVisits(cityId: number): boolean {
  const city = progressOf(cityId);
  return !!city && (!city.passHeroValid || city.baifangTimes > 0);
}

/**
 * Lists the cities where the player can get souls of heroes (items that raise a hero's star), and highlights the heroes
 * whom he can challenge or visit for free now.
 */
export class HeroFragmentDropTotal extends QF_Window<'Hero3/Com_visit'> {
  /** Ids of the cities by the hero who lives there. */
  static HeorMap = new Map<number, number[]>();

  HeorIDArr: number[] = [];

  constructor() {
    super('Hero3/Com_visit');
    const { view } = this;
    const list = view.getChild('list_hero');
    list.setVirtual();
    list.setRenderer(this, this.HeroRenderer);
    view.getChild('btn_no').selected = true;
    for (const name of ['btn_own', 'btn_no', 'btn_all', ...GRADES] as const)
      view.getChild(name).onClick(this, this.applyFilter);
    const living = TemplateReader.getTemplateArray(TemplateReader.CITY).map(
      ({ heroId }) => TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.potential,
    );
    GRADES.forEach((name, i) => (view.getChild(name).visible = living.includes(FIRST_GRADE - i)));
    const tokens = view.getChild('btn_res');
    tokens.icon = ResConfig.getUItemIconUrl(RESOURCE_ID_VISIT);
    tokens.getChild('img_add').onClick(this, this.AddVisit);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    GameEventManager.on(GameEventType.WORLDMAP_FRAGMENT_UP, this, this.UpData);
    // The server resets all visits to heroes when a new day begins, and the client then requests the campaign's stages
    // (battles) again: redraw the list after this reply.
    for (const code of [API.ProtoHero_HeroUpStarReq, API.ProtoInstance_InstanceGetInstInfoReq])
      GameEventManager.onMsg(code, this, this.UpData);
    this.UpData();
    return true;
  }

  protected override belongingsChanged(): void {
    this.UpData();
  }

  private applyFilter(): void {
    this.UpData();
    this.view.getChild('list_hero').scrollToView(0);
  }

  UpData(): void {
    const { view } = this;
    view.getChild('btn_res').getChild('text_value').text = ComFunConfig.frameValue(
      CharData.getResValue(RESOURCE_ID_VISIT),
    );
    const tab = view.getController('c_type').selectedIndex;
    const grade = tab && FIRST_GRADE + 1 - tab;
    const cities = (HeroFragmentDropTotal.HeorMap = new Map<number, number[]>());
    for (const { id, heroId } of TemplateReader.getTemplateArray(TemplateReader.CITY)) {
      const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
      if (!hero || (grade && hero.potential !== grade)) continue;
      if (view.getChild('btn_own').selected && !HeroData.getHeroAttributes(heroId)) continue;
      cities.set(heroId, [...(cities.get(heroId) ?? []), id].sort(this.CityIDSort));
    }
    if (view.getChild('btn_no').selected)
      for (const [hero, ids] of cities) if (!ids.some(isCleared)) cities.delete(hero);
    this.HeorIDArr = [...cities.keys()].sort(this.HeroIDSort);
    view.getChild('list_hero').numItems = this.HeorIDArr.length;
  }

  /** Heroes who can be challenged or visited for free come first. */
  HeroIDSort(this: void, a: number, b: number): number {
    const [first, second] = [a, b].map((hero) => HeroFragmentDropTotal.HeorMap.get(hero)!);
    return Number(second.some(hasFreeAction)) - Number(first.some(hasFreeAction)) || first[0] - second[0];
  }

  CityIDSort(this: void, a: number, b: number): number {
    return a - b;
  }

  HeroRenderer(index: number, row: UiOf<'Hero3/Com_visit.list_hero_item'>): void {
    const id = this.HeorIDArr[index];
    const cities = HeroFragmentDropTotal.HeorMap.get(id)!;
    const list = row.getChild('list_city');
    list.itemRenderer = (i: number, item: UiOf<'Hero3/Com_visit.list_hero_item.list_city_item'>) =>
      this.CityRenderer(cities[i], item);
    list.numItems = cities.length;
    row.setPage(
      'c_state',
      cities.some((city) => isCleared(city) && hasFreeAction(city)),
    );

    const soulsNeeded = HeroData.getHeroSoulNeedNum(id);
    const ownedSouls = CharData.getResValue(Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.needSoul));
    const bar = row.getChild('bar_progress');
    bar.max = soulsNeeded || 1;
    bar.value = soulsNeeded ? ownedSouls : 1;
    bar.text = soulsNeeded
      ? ComFunConfig.frameAbridgeColorCurrAndNeed(ownedSouls, soulsNeeded)
      : TemplateReader.getLanguageById(Text.HIGHEST_STAR);
    ComSlot.setComSlot(row.getChild('btn_hero'), `${ComSlot.HERO}:${id}:-1`).showAcquired(
      !!HeroData.getHeroAttributes(id),
    );

    const visit = row.getChild('btn_visit');
    visit.enabled = cities.some(isCleared);
    visit.title = TemplateReader.getLanguageById(visit.enabled ? VISIT_TEXT : Text.CITY_NOT_CLEARED);
    for (const button of [visit, row.getChild('btn_jump')]) {
      button.offAll(this);
      button.onClick(this, this.GoTo, [id]);
    }
  }

  CityRenderer(cityId: number, item: UiOf<'Hero3/Com_visit.list_hero_item.list_city_item'>): void {
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    const city = progressOf(cityId);
    item.getChild('text_city_id').text = String(cityId);
    item.getChild('text_cityname').text = row?.name ?? '';
    const colouredCount = ComFunConfig.frameAbridgeColorCurrNoZero;
    if (!isCleared(cityId) || !city) {
      item.setPage('c_state', 2);
    } else if (!city.passHeroValid) {
      item.setPage('c_state', 1);
    } else if (city.baifangFreeTimes > 0) {
      item.setPage('c_state', 3);
      item.getChild('text_free').text = TemplateReader.getLanguageById(Text.FREE_VISITS, [
        colouredCount(city.baifangFreeTimes, Number(row?.freetime)),
      ]);
    } else {
      const { baifangTimes } = city;
      const color = baifangTimes > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
      item.setPage('c_state', 0);
      item.getChild('text_des').text = TemplateReader.getLanguageById(VISITS_TEXT, [
        ComFunConfig.frameColor(String(baifangTimes), color),
        dailyVisits(),
      ]);
    }
  }

  /**
   * Opens a city where the player can get the hero's souls: one with a challenge or a free visit if possible, otherwise
   * one with paid visits left.
   */
  GoTo(heroId: number): void {
    const cities = HeroFragmentDropTotal.HeorMap.get(heroId) ?? [];
    const cityId = cities.find(hasFreeAction) ?? cities.find(hasVisits) ?? cities.find(isCleared);
    if (cityId) openPanel(PanelManageIdx.MAP_HEROFIGHTING, { cityId });
  }

  AddVisit(): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: RESOURCE_ID_VISIT });
  }
}

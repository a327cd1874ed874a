import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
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
import { HeroData } from './HeroData';
import { CityRenderer, hasFreeAction, hasVisits, isCleared } from './visitedCities';

const { API } = Proto;
const { RESOURCE_ID_VISIT } = GameDataConfig;
const VISIT_TEXT = 502007;
/** Quality of the heroes in the first tab after "all". */
const HIGHEST_GRADE = 5;
/** Buttons of the tabs after "all", from the highest quality down. */
const GRADE_TABS = ['btn_ss', 'btn_s', 'btn_a', 'Btn_b'] as const;
const ALL_GRADES = 'all';

type HeroItem = UiOf<'Hero3/Com_visit.list_hero_item'>;

/**
 * Lists the heroes whose souls (items that raise a hero's star) the player can get by visits, each with the cities where
 * he lives. The player first wins the battles of a city (then it is cleared), then a fight against its hero. After that
 * he can visit him each day: some times for free, then for visit tokens.
 *
 * `UpData` lists the heroes that match the filters, and `HeroRenderer` draws one of them with his cities. A tap on the
 * button of a hero opens one of his cities (`GoTo`).
 */
export class HeroFragmentDropTotal extends QF_Window<'Hero3/Com_visit'> {
  /** Ids of the cities where each listed hero lives, by the hero's id. `UpData` fills this map. */
  static HeorMap = new Map<number, number[]>();

  /** Ids of the listed heroes, in the order of the list. */
  HeorIDArr: number[] = [];

  constructor() {
    super('Hero3/Com_visit');
    const { view } = this;
    const list = view.getChild('list_hero');
    list.setVirtual();
    list.setRenderer(this, this.HeroRenderer);
    // The filter for heroes with a cleared city. `btn_own` is the one for heroes whom the player owns.
    view.getChild('btn_no').selected = true;
    for (const name of ['btn_own', 'btn_no', 'btn_all', ...GRADE_TABS] as const)
      view.getChild(name).onClick(this, this.applyFilter);
    const gradesInCities = TemplateReader.getTemplateArray(TemplateReader.CITY).map(
      ({ heroId }) => TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.potential,
    );
    GRADE_TABS.forEach((name, i) => (view.getChild(name).visible = gradesInCities.includes(HIGHEST_GRADE - i)));
    const tokens = view.getChild('btn_res');
    tokens.icon = ResConfig.getUItemIconUrl(RESOURCE_ID_VISIT);
    tokens.getChild('img_add').onClick(this, this.AddVisit);
  }

  /** Lists the heroes, and keeps the list up to date while the window is open. */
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

  /** Lists the heroes that match the filters with their cities, and shows how many visit tokens the player has. */
  UpData(): void {
    const { view } = this;
    const tokenCount = CharData.getResValue(RESOURCE_ID_VISIT);
    view.getChild('btn_res').getChild('text_value').text = ComFunConfig.frameValue(tokenCount);

    // The first tab shows the heroes of all grades. The others show one grade each, from the highest down.
    const tab = view.getController('c_type').selectedIndex;
    const chosenGrade = tab === 0 ? ALL_GRADES : HIGHEST_GRADE - (tab - 1);
    const showsOnlyOwned = view.getChild('btn_own').selected;
    const showsOnlyCleared = view.getChild('btn_no').selected;
    const citiesByHero = (HeroFragmentDropTotal.HeorMap = new Map<number, number[]>());
    for (const { id, heroId } of TemplateReader.getTemplateArray(TemplateReader.CITY)) {
      const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
      const isGradeShown = chosenGrade === ALL_GRADES || hero?.potential === chosenGrade;
      if (!hero || !isGradeShown) continue;
      if (showsOnlyOwned && !HeroData.getHeroAttributes(heroId)) continue;
      citiesByHero.set(heroId, [...(citiesByHero.get(heroId) ?? []), id].sort(this.CityIDSort));
    }
    if (showsOnlyCleared)
      for (const [hero, cities] of citiesByHero) if (!cities.some(isCleared)) citiesByHero.delete(hero);

    this.HeorIDArr = [...citiesByHero.keys()].sort(this.HeroIDSort);
    view.getChild('list_hero').numItems = this.HeorIDArr.length;
  }

  /** Compares two heroes of `HeorMap`: those whom the player can fight or visit for free come first. */
  HeroIDSort(this: void, a: number, b: number): number {
    const [citiesOfA, citiesOfB] = [a, b].map((hero) => HeroFragmentDropTotal.HeorMap.get(hero)!);
    return Number(citiesOfB.some(hasFreeAction)) - Number(citiesOfA.some(hasFreeAction)) || citiesOfA[0] - citiesOfB[0];
  }

  CityIDSort(this: void, a: number, b: number): number {
    return a - b;
  }

  /** Shows a hero with his cities and the souls that he needs. Highlights him if a fight or a free visit waits. */
  HeroRenderer(index: number, row: HeroItem): void {
    const hero = this.HeorIDArr[index];
    const cities = HeroFragmentDropTotal.HeorMap.get(hero)!;
    const list = row.getChild('list_city');
    list.itemRenderer = (i: number, item: UiOf<'Hero3/Com_visit.list_hero_item.list_city_item'>) =>
      CityRenderer(cities[i], item);
    list.numItems = cities.length;
    // In a city that is not cleared yet, the fight against the hero must wait.
    const isHighlighted = cities.some((city) => isCleared(city) && hasFreeAction(city));
    row.setPage('c_state', isHighlighted);
    const isOwned = !!HeroData.getHeroAttributes(hero);
    ComSlot.setComSlot(row.getChild('btn_hero'), `${ComSlot.HERO}:${hero}:-1`).showAcquired(isOwned);

    // Compares the hero's souls with the number for his next star. The bar is full at the highest star.
    const neededSouls = HeroData.getHeroSoulNeedNum(hero);
    const soul = Number(TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.needSoul);
    const ownedSouls = CharData.getResValue(soul);
    const bar = row.getChild('bar_progress');
    bar.max = neededSouls || 1;
    bar.value = neededSouls ? ownedSouls : 1;
    bar.text = neededSouls
      ? ComFunConfig.frameAbridgeColorCurrAndNeed(ownedSouls, neededSouls)
      : TemplateReader.getLanguageById(Text.HIGHEST_STAR);

    // The player must have cleared one of the hero's cities to visit him.
    const visit = row.getChild('btn_visit');
    visit.enabled = cities.some(isCleared);
    visit.title = TemplateReader.getLanguageById(visit.enabled ? VISIT_TEXT : Text.CITY_NOT_CLEARED);
    // The second button also leads to cities that are not cleared yet.
    for (const button of [visit, row.getChild('btn_jump')]) {
      button.offAll(this);
      button.onClick(this, this.GoTo, [hero]);
    }
  }

  /**
   * Opens a city where the player can get the hero's souls: one with a fight or a free visit if possible, otherwise one
   * with paid visits left.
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

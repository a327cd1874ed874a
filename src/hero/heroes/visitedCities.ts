import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { dailyVisits } from './dailyVisits';

// What the player can do in a city to get souls of its hero. In a cleared city he first fights against the hero, and can
// visit him afterwards: some times a day for free, then for visit tokens.

const VISITS_TEXT = 201221;

/** What a city offers to the player now. */
enum CityPage {
  /** Visits to the city's hero, for visit tokens. */
  PAID_VISITS,
  /** A fight against the city's hero, who can be visited afterwards. */
  CHALLENGE,
  NOT_CLEARED,
  FREE_VISITS,
}

/** Shows what the player can do in a city: clear it, challenge its hero, then visit him, first for free. */
export function CityRenderer(cityId: number, item: UiOf<'Hero3/Com_visit.list_hero_item.list_city_item'>): void {
  const row = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  item.getChild('text_city_id').text = String(cityId);
  item.getChild('text_cityname').text = row?.name ?? '';
  const progress = progressOf(cityId);
  if (!isCleared(cityId) || !progress) {
    item.setPage('c_state', CityPage.NOT_CLEARED);
    return;
  }

  const { passHeroValid: hasBeatenHero, baifangFreeTimes: freeVisits, baifangTimes: paidVisits } = progress;
  if (!hasBeatenHero) {
    item.setPage('c_state', CityPage.CHALLENGE);
    return;
  }

  if (freeVisits > 0) {
    item.setPage('c_state', CityPage.FREE_VISITS);
    const colouredCount = ComFunConfig.frameAbridgeColorCurrNoZero(freeVisits, Number(row?.freetime));
    item.getChild('text_free').text = TemplateReader.getLanguageById(Text.FREE_VISITS, [colouredCount]);
    return;
  }

  item.setPage('c_state', CityPage.PAID_VISITS);
  // Green while visits are left today, otherwise red.
  const color = paidVisits > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
  const colouredCount = ComFunConfig.frameColor(String(paidVisits), color);
  item.getChild('text_des').text = TemplateReader.getLanguageById(VISITS_TEXT, [colouredCount, dailyVisits()]);
}

const progressOf = (cityId: number) => ManageBasis.classes.WorldMapData.WCityDataS.get(cityId);

/** Whether the player has won the battles of a city. */
export const isCleared = (cityId: number): boolean => !!ManageBasis.classes.WorldMapData.getCityIsClearance(cityId);

/** Whether the player can fight the city's hero for the first time, or visit him for free. */
export function hasFreeAction(cityId: number): boolean {
  const city = progressOf(cityId);
  return !!city && (!city.passHeroValid || city.baifangFreeTimes > 0);
}

/** Whether the player can fight the city's hero for the first time, or visit him, even if he must pay for the visit. */
export function hasVisits(cityId: number): boolean {
  const city = progressOf(cityId);
  return !!city && (!city.passHeroValid || city.baifangTimes > 0);
}

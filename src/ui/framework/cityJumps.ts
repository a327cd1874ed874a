import { ADVISER_HERO } from '../../core/adviserHero';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { leftButtonAnswer } from '../../core/leftButtonAnswer';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CitySize, CityState, Side, WarType } from '../../core/cityKinds';

type City = NonNullable<ReturnType<typeof ManageBasis.CityData.getCityInfo>>;

const SECOND_CITY = 2;
const UNDER_ATTACK_TEXT = 501102;
const NO_WAR_TEXT = 501111;

const now = () => ManageBasis.CharData.time;
const citiesById = () => [...ManageBasis.CityData.m_mapCity].sort(([a], [b]) => a - b).map(([, city]) => city);
/** Whether the player has won all stages (campaign battles) of the city. */
const isCleared = (city: City) => !!ManageBasis.classes.WorldMapData.getCityIsClearance(city.m_nCityID);
/**
 * Whether an army of computer players attacks the city, or will do so within the time of the setting
 * `NPC_ATTACK_NOTICE`.
 */
const isInvadedSoon = (city: City) => city.isDemonArmy(now(), true);

/** Whether the player can attack a city now. Large cities need a declaration of war first. */
const canAttack = (city: City): boolean =>
  city.getCityType() === CitySize.SMALL &&
  city.m_nMyType !== Side.DEFENCE &&
  !isInvadedSoon(city) &&
  !city.isMyLegion();

/** Whether the player can defend the city against an army of computer players. */
const needsHelp = (city: City): boolean => {
  const isAttackedByPlayer = city.m_nMyType === Side.ATTACK;
  return isCleared(city) && city.isDemonArmy(now()) && !isAttackedByPlayer && !city.isProtection(now());
};

/** Whether legions fight for the city. */
const isLegionWar = (city: City): boolean =>
  city.m_nState === CityState.FOUGHT_FOR && city.m_nWarType === WarType.LEGION;

/** The cities that the player has reached in the campaign: those before the first one that he has not cleared. */
function conqueredCities(): City[] {
  const allCities = citiesById();
  const firstUncleared = allCities.findIndex((city) => !isCleared(city));
  return firstUncleared < 0 ? allCities : allCities.slice(0, firstUncleared);
}

/** Moves the map to a city and opens its menu. */
function moveToCity(cityId: number): void {
  ManageBasis.WorldMap.MapMoveToCity(cityId, true);
}

/** The list must not be empty. */
function moveToRandomCity(cities: City[]): void {
  moveToCity(cities[ComFunConfig.randRange(0, cities.length - 1)].m_nCityID);
}

/**
 * Moves the map to a random city that the player can attack. If there is none, moves the map to city 2, or to a city at
 * war if `fallbackToCity2` is false.
 */
export function toFreeCity(fallbackToCity2 = true): void {
  const attackable = conqueredCities().filter(canAttack);
  if (attackable.length) moveToRandomCity(attackable);
  else if (fallbackToCity2) moveToCity(SECOND_CITY);
  else toCityAtWar();
}

/**
 * Asks whether to help a city that an army of computer players attacks. Runs `otherwise` if there is no such city or
 * the player declines.
 */
export function toAttackedCity(otherwise: () => void): void {
  const citiesInNeed = citiesById().filter(needsHelp);
  const city = citiesInNeed[ComFunConfig.randRange(0, citiesInNeed.length - 1)];
  if (!city) {
    otherwise();
    return;
  }
  const name = cityName(city.m_nCityID);
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    content: TemplateReader.getLanguageById2(UNDER_ATTACK_TEXT, name),
    okHandler: Callback.of(null, () => moveToRandomCity([city])),
    ...leftButtonAnswer(Text.NO, Callback.of(null, otherwise)),
  });
}

/**
 * Moves the map to a random city for which legions fight. If there is none, an adviser says so, and the map moves to a
 * city that can be attacked.
 */
export function toCityAtWar(): void {
  // Small cities need no declaration of war. The player already attacks the excluded ones.
  const smallCities = conqueredCities().filter(
    (city) => city.getCityType() === CitySize.SMALL && city.m_nMyType !== Side.ATTACK,
  );
  const atWar = smallCities.filter(isLegionWar);
  if (atWar.length) {
    moveToRandomCity(atWar);
    return;
  }
  sayNoWar();
  const attackable = smallCities.filter((city) => !city.isProtection(now()));
  if (attackable.length) moveToRandomCity(attackable);
  else moveToCity(SECOND_CITY);
}

function sayNoWar(): void {
  const { PanelManage } = ManageBasis;
  const dialog = PanelManage.getPanelUIParam(PanelManageIdx.GUIDE_DIALOG_TALK);
  if (!dialog) return;
  Object.assign(dialog, { heroid: ADVISER_HERO, talk: TemplateReader.getLanguageById(NO_WAR_TEXT), isNeedClosk: true });
  PanelManage.showPanel(PanelManageIdx.GUIDE_DIALOG_TALK, dialog, null, false, false);
}

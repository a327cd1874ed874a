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

const FALLBACK_CITY = 2;
const UNDER_ATTACK_TEXT = 501102;
const NO_WAR_TEXT = 501111;
/** Hero who speaks in the dialog. */
const ADVISER = 1019;

const now = () => ManageBasis.CharData.time;
const cities = () => [...ManageBasis.CityData.m_mapCity].sort(([a], [b]) => a - b).map(([, city]) => city);
const isCleared = (city: City) => !!ManageBasis.classes.WorldMapData.getCityIsClearance(city.m_nCityID);

/**
 * The cities, in the order of their ids, up to the first one in which the player has not won all stages (campaign
 * battles).
 */
function clearedFirstCities(): City[] {
  const allCities = cities();
  const firstUncleared = allCities.findIndex((city) => !isCleared(city));
  return firstUncleared < 0 ? allCities : allCities.slice(0, firstUncleared);
}

function moveToRandomCity(candidates: City[]): void {
  const city = candidates.length
    ? candidates[ComFunConfig.randRange(0, candidates.length - 1)].m_nCityID
    : FALLBACK_CITY;
  ManageBasis.WorldMap.MapMoveToCity(city, true);
}

/**
 * Moves the map to a random city that the player can attack. If there is none, moves the map to city 2, or to a city at
 * war if `orSecond` is false.
 */
export function toFreeCity(orSecond = true): void {
  const attackable = clearedFirstCities().filter(
    (city) =>
      city.getCityType() === CitySize.SMALL &&
      city.m_nMyType !== Side.DEFENCE &&
      !city.isDemonArmy(now(), true) &&
      !city.isMyLegion(),
  );
  if (attackable.length || orSecond) moveToRandomCity(attackable);
  else toCityAtWar();
}

/**
 * Asks whether to help a city that is under attack. Runs `otherwise` if there is no such city or the player declines.
 */
export function toAttackedCity(otherwise: () => void): void {
  const attacked = cities().filter(
    (city) => isCleared(city) && city.isDemonArmy(now()) && city.m_nMyType !== Side.ATTACK && !city.isProtection(now()),
  );
  const city = attacked[ComFunConfig.randRange(0, attacked.length - 1)];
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

export function toCityAtWar(): void {
  const plain = clearedFirstCities().filter(
    (city) => city.getCityType() === CitySize.SMALL && city.m_nMyType !== Side.ATTACK,
  );
  const atWar = plain.filter((city) => city.m_nState === CityState.FOUGHT_FOR && city.m_nWarType === WarType.LEGION);
  if (atWar.length) {
    moveToRandomCity(atWar);
    return;
  }
  const { PanelManage } = ManageBasis;
  const talk = PanelManage.getPanelUIParam(PanelManageIdx.GUIDE_DIALOG_TALK);
  if (talk) {
    Object.assign(talk, { heroid: ADVISER, talk: TemplateReader.getLanguageById(NO_WAR_TEXT), isNeedClosk: true });
    PanelManage.showPanel(PanelManageIdx.GUIDE_DIALOG_TALK, talk, null, false, false);
  }
  moveToRandomCity(plain.filter((city) => !city.isProtection(now())));
}

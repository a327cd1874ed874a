import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { otherAnswer } from '../../core/otherAnswer';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';

type City = NonNullable<ReturnType<typeof ManageBasis.CityData.getCityInfo>>;

const FIRST_GOAL = 2;
const UNDER_ATTACK_TEXT = 501102;
const NO_WAR_TEXT = 501111;
const ADVISER = 1019;

const now = () => ManageBasis.CharData.time;
const cities = () => [...ManageBasis.CityData.m_mapCity].sort(([a], [b]) => a - b).map(([, city]) => city);
const isCleared = (city: City) => !!ManageBasis.classes.WorldMapData.getCityIsClearance(city.m_nCityID);

/** The cleared cities before the first one that is not. */
function clearedInARow(): City[] {
  const all = cities();
  const end = all.findIndex((city) => !isCleared(city));
  return end < 0 ? all : all.slice(0, end);
}

function go(candidates: City[]): void {
  const city = candidates.length ? candidates[ComFunConfig.randRange(0, candidates.length - 1)].m_nCityID : FIRST_GOAL;
  ManageBasis.WorldMap.MapMoveToCity(city, true);
}

/** A plain city to attack; else city 2, or one at war. */
export function toFreeCity(orSecond = true): void {
  const free = clearedInARow().filter(
    (city) => city.getCityType() === 1 && city.m_nMyType !== 2 && !city.isDemonArmy(now(), true) && !city.isMyLegion(),
  );
  if (free.length || orSecond) go(free);
  else toCityAtWar();
}

/** Asks whether to help a city that is attacked; without one or with a no `otherwise` runs. */
export function toAttackedCity(otherwise: () => void): void {
  const attacked = cities().filter(
    (city) => isCleared(city) && city.isDemonArmy(now()) && city.m_nMyType !== 1 && !city.isProtection(now()),
  );
  const city = attacked[ComFunConfig.randRange(0, attacked.length - 1)];
  if (!city) {
    otherwise();
    return;
  }
  const name = cityName(city.m_nCityID);
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    content: TemplateReader.getLanguageById2(UNDER_ATTACK_TEXT, name),
    okHandler: Callback.of(null, () => go([city])),
    ...otherAnswer(Text.NO, Callback.of(null, otherwise)),
  });
}

export function toCityAtWar(): void {
  const plain = clearedInARow().filter((city) => city.getCityType() === 1 && city.m_nMyType !== 1);
  const atWar = plain.filter((city) => city.m_nState === 3 && city.m_nWarType === 1);
  if (atWar.length) {
    go(atWar);
    return;
  }
  const { PanelManage } = ManageBasis;
  const talk = PanelManage.getPanelUIParam(PanelManageIdx.GUIDE_DIALOG_TALK);
  if (talk) {
    Object.assign(talk, { heroid: ADVISER, talk: TemplateReader.getLanguageById(NO_WAR_TEXT), isNeedClosk: true });
    PanelManage.showPanel(PanelManageIdx.GUIDE_DIALOG_TALK, talk, null, false, false);
  }
  go(plain.filter((city) => !city.isProtection(now())));
}

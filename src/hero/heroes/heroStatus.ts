import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { HeroState } from '../../citywar/HeroState';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { Reply } from '../../proto/Proto';
import type { HeroDataClass } from './HeroDataClass';
import { setTroopOfHero } from '../troops/heroTroops';
import { getHeroByUid, heroesById } from './ownHeroes';

type Id = number | string;

const ALL_DEFEATED_NOTICE = 1010;

/** Fields of a hero's status text. The last fields may be missing in the text. */
export type HeroStatus = Partial<Record<'heroState' | 'cityId' | 'cityStatus' | 'armyDefId' | 'armyUId', number>>;

/** Reads the status text of a hero, which has the form "state,city,cityState,troop,troopUid". */
export function formatHeroStatus(text: string, _heroId: Id = 0): HeroStatus {
  const [heroState, cityId, cityStatus, armyDefId, armyUId] = (text ? text.split(',') : []).map(
    (part) => Number(part) || 0,
  );
  return { heroState, cityId, cityStatus, armyDefId, armyUId };
}

/** Stores the city and state of a hero in a city war. Missing fields keep their value. */
export function storeStatus({ heroStateParam }: HeroDataClass, { cityId, cityStatus }: HeroStatus): void {
  heroStateParam.nCityID = cityId ?? heroStateParam.nCityID;
  heroStateParam.nCityState = cityStatus ?? heroStateParam.nCityState;
}

/**
 * Stores the changed states of heroes, by uid: in a city war, or after another hero has got their troops. Tells the
 * player when his last hero in a city has been defeated.
 */
export function upDateHeroStatus({ heroStatus }: Pick<Reply<'ProtoHero_HeroUpdateStatusReq'>, 'heroStatus'>): void {
  const citiesWithDefeat = new Set<number>();
  for (const [uid, text] of Object.entries(heroStatus)) {
    const hero = getHeroByUid(uid);
    if (!hero) continue;
    const status = formatHeroStatus(text, hero.id);
    storeStatus(hero, status);
    if (status.armyDefId !== undefined) setTroopOfHero(hero, status.armyDefId);
    if (isDefeatedInCity(hero)) citiesWithDefeat.add(hero.heroStateParam.nCityID);
  }
  announceLostCity([...citiesWithDefeat]);
  // The troop window shows where the player's groups fight.
  if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.FORCE_MAIN))
    ManageBasis.classes.CityWarLogic.getPlayerDispatchGroup();
  GameEventManager.event(GameEventType.HERO_STATUS_UPDATE);
  GameEventManager.event(GameEventType.CAMP_HERO_UPDATA);
}

function isDefeatedInCity({ heroState, heroStateParam }: HeroDataClass): boolean {
  // The states are bits.
  const isInCityWar = (heroState & HeroState.CITY_WAR) !== 0;
  return isInCityWar && heroStateParam.nCityState === HeroCityWarState.DEAD;
}

/**
 * Shows a notice if all heroes of the player in one of these cities have been defeated. Names only the first such city.
 */
function announceLostCity(cities: readonly number[]): void {
  const lostCity = cities.find((city) => !CityHerosIsCombat(city));
  if (!lostCity) return;
  openPanel(PanelManageIdx.COMMON_NOTICE, {
    noticeID: ALL_DEFEATED_NOTICE,
    noticeParam: String(lostCity),
    aryTextParam: [cityName(lostCity)],
  });
}

/** Whether the player has a hero in this city who is not defeated. */
export function CityHerosIsCombat(cityId: number): boolean {
  return Object.values(heroesById).some(
    ({ heroStateParam: { nCityID, nCityState } }) => nCityID === cityId && nCityState !== HeroCityWarState.DEAD,
  );
}

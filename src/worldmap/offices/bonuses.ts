import { CityData } from '../CityData';

/** Bonuses for officers. The values are those of the UI controller `c_buff`, which sets the icon. */
export enum Bonus {
  /** At least two officers of the city are members of the player's legion. */
  BROTHERS,
  /** The city pays all its officers more today. */
  FAVOUR,
  /** The city belongs to the player's legion. */
  OWN_CITY,
  NO_OWN_CITY,
  /** Heroes who fight in a city of their own country are stronger. */
  COUNTRY,
}

/** Bonuses that a city gives to its officers. */
export function bonusesOf(cityId: number): Bonus[] {
  const { inst } = CityData;
  const favour = inst.CitySimpleInfos[cityId - 1]?.grace ? [Bonus.FAVOUR] : [];
  const ownCity = inst.getCityInfo(cityId)?.isMyLegion() ? Bonus.OWN_CITY : Bonus.NO_OWN_CITY;
  return [ownCity, ...favour, Bonus.BROTHERS, Bonus.COUNTRY];
}

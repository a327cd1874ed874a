import { CityData } from '../CityData';

/** Bonuses for officers. The values are those of the UI controller `c_buff`, which sets the icon. */
export enum Bonus {
  BROTHERS,
  FAVOUR,
  OWN_CITY,
  NO_OWN_CITY,
  COUNTRY,
}

/** Bonuses that a city gives to its officers. */
export function bonusesOf(cityId: number): Bonus[] {
  const { inst } = CityData;
  const favour = inst.CitySimpleInfos[cityId - 1]?.grace ? [Bonus.FAVOUR] : [];
  const ownCity = inst.getCityInfo(cityId)?.isMyLegion() ? Bonus.OWN_CITY : Bonus.NO_OWN_CITY;
  return [ownCity, ...favour, Bonus.BROTHERS, Bonus.COUNTRY];
}

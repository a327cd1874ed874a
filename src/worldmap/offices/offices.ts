import { ManageBasis } from '../../core/ManageBasis';
import { Setting } from '../../core/settings';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import { isRestHour, postsOf, WATCHMAN } from '../seatRules';

// Offices are official posts in cities, which players win from each other and which pay their holders. An office is named by
// its city and its `index` there. Its table row (`OfficeTemplate`) says what it is called and what it pays, and its state
// (`OfficeState`) who holds it now.

export type OfficeTemplate = RowOf<typeof TemplateReader.CITYOFFICER>;
export type OfficeState = Messages['ProtoCityPos.CityPosUnit'];

/** An office that a player holds. */
export interface Office {
  cityId: number;
  index: number;
  /** State of the office. */
  cityPosUnit: OfficeState;
  /** The city and the office, as players read them. */
  name: string;
}

const NAME_WITH_CITY_TEXT = 503098;

const cityRow = (cityId: number) => TemplateReader.getTemplateById(TemplateReader.CITY, cityId);

export const officeTemplate = (cityId: number, index: number): OfficeTemplate | undefined =>
  TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, postsOf(cityRow(cityId))[index] ?? 0);

export const officeState = (cityId: number, index: number): OfficeState | undefined =>
  ManageBasis.CityData.CitySimpleInfos[cityId - 1]?.units[index];

/** Office that a player holds; null if he has none. */
export function getOfficerInfo(uid: number): Office | null {
  const place = ManageBasis.CityData.AllPlayerInfoMap.get(uid);
  const cityPosUnit = place && officeState(place.cityId, place.index);
  if (!cityPosUnit) return null;
  const { cityId, index } = place;
  const name = TemplateReader.getLanguageById2(
    NAME_WITH_CITY_TEXT,
    cityRow(cityId)?.name ?? '',
    officeTemplate(cityId, index)?.name ?? '',
  );
  return { cityId, index, cityPosUnit, name };
}

/** Whether the offices are closed at `time`, so that no player can take or leave one. */
export const isOfficerFreeTime = (time: number = CharData.time): boolean =>
  isRestHour(TimeUtil.getTimeHours(time), TemplateReader.getGameConfig(Setting.OFFICES_REST));

/**
 * Protection of an office: for some time after a player has taken it, his defending teams are stronger. Returns the buff
 * with its end in server seconds; null if the protection has ended.
 */
export function protectionOf(office: OfficeState | undefined): { buffId: number; end: number } | null {
  // "buff|end in milliseconds".
  const [buffId, endMs] = (office?.buffStr ?? '').split('|').map(Number);
  const end = endMs / 1000;
  return end > CharData.time ? { buffId, end } : null;
}

/** Finds an office of the lowest type that no player holds, in a city that the player has cleared. For the tutorial. */
export function findFreeOffice(): { cityId: number; index: number } | null {
  for (const { id: cityId, officerid } of TemplateReader.getTemplateArray(TemplateReader.CITY)) {
    if (!officerid || !ManageBasis.classes.WorldMapData.getCityIsClearance(cityId)) continue;
    // `fake` is 1 while no player holds the office.
    const isFree = (index: number) => officeState(cityId, index)?.fake === 1;
    const index = postsOf({ officerid }).findIndex((post, i) => post % 100 === WATCHMAN && isFree(i));
    if (index >= 0) return { cityId, index };
  }
  return null;
}

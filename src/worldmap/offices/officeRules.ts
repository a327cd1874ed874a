import { canPay } from '../../core/costs';
import { BattleType } from '../../core/BattleType';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import type { Messages } from '../../generated/proto/messages';
import { VipData } from '../../shop/VipData';
import { WATCHMAN, isRestHour, postsOf } from '../seatRules';

// Offices: official posts in cities, which players win from each other and which pay their holders. An office is named by its
// city and its `index` there. `Post` is its table row, `Seat` its present state, and `Office` an office that a player holds.

export type Seat = Messages['ProtoCityPos.CityPosUnit'];
export type Post = RowOf<typeof TemplateReader.CITYOFFICER>;

/** An office (official post in a city) that a player holds. */
export interface Office {
  cityId: number;
  index: number;
  cityPosUnit: Seat;
  name: string;
}

const { COMBAT_TYPE_OFFICER: OFFICER } = BattleType;
const LOWEST_RANK = 101;
const POST_OF_CITY_TEXT = 503098;
const RANK_MISSIONS = 'CityOfficerLevel';

const cities = () => ManageBasis.CityData;
const cityRow = (cityId: number) => TemplateReader.getTemplateById(TemplateReader.CITY, cityId);

/** Table row of an office: its name, pay and defenders. */
export const postIn = (cityId: number, index: number): Post | undefined =>
  TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, postsOf(cityRow(cityId))[index] ?? 0);
/** Current state of an office, as received from the server: its holder and its defending teams. */
export const seatIn = (cityId: number, index: number): Seat | undefined =>
  cities().CitySimpleInfos[cityId - 1]?.units[index];

/**
 * Url of the icon for an officer rank, which is the fourth field of `head` ("…:…:…:rank"). Empty if that field is
 * missing.
 */
export function rankIconOf(head: string): string {
  const rank = head.split(':')[3];
  const row =
    rank && TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, Math.max(Number(rank), LOWEST_RANK));
  return row ? ResConfig.getIconPrestige(row.image) : '';
}

/** Office that a player holds, named after its city and its post; null for a player without an office. */
export function getOfficerInfo(uid: number): Office | null {
  const place = cities().AllPlayerInfoMap.get(uid);
  const cityPosUnit = place && seatIn(place.cityId, place.index);
  if (!cityPosUnit) return null;
  const { cityId, index } = place;
  const name = TemplateReader.getLanguageById2(
    POST_OF_CITY_TEXT,
    cityRow(cityId)?.name ?? '',
    postIn(cityId, index)?.name ?? '',
  );
  return { cityId, index, cityPosUnit, name };
}

/** Whether the offices are closed at `time`, so that no player can take or leave one. */
export const isOfficerFreeTime = (time: number = CharData.time): boolean =>
  isRestHour(TimeUtil.getTimeHours(time), TemplateReader.getGameConfig(Setting.OFFICES_REST));

/**
 * Buff (temporary bonus) of the player who holds the office `seat`, with its end in server seconds; null if it has
 * ended.
 */
export function buffOf(seat: Seat | undefined): { id: number; end: number } | null {
  const [id, end] = (seat?.buffStr ?? '').split('|').map(Number);
  return end / 1000 > CharData.time ? { id, end: end / 1000 } : null;
}

export const CityOfficerIdxIsBuff = (cityId: number, index: number): boolean => !!buffOf(seatIn(cityId, index));

/** Health by hero, from "key_health,…"; 0 means that the hero has fallen. */
export const heroHpStrToInfo = (text: string): Map<number, number> =>
  new Map(splitList(text).map((entry) => entry.split('_').map(Number) as [number, number]));

/**
 * Price of the next revival of heroes who fell in fights for offices. Purchases are counted either in `PlayerPosInfo`
 * or in the list of all purchases.
 */
export const revivalPrice = (): number =>
  TemplateReader.getPurchaseCost(OFFICER, Math.max(cities().PlayerPosInfo.buyTimes, VipData.getBuyCount(OFFICER)));

/**
 * Whether the player can collect pay: `PAY_DAY` seconds after the last collection, or at once if pay from a previous
 * office is left.
 */
export function canCollect(time: number): boolean {
  const office = cities().getMyOfficerInfo();
  const isDue = !!office && time >= num(office.cityPosUnit.changeTime) / 1000 + numberSetting(Setting.PAY_DAY);
  return isDue || !!cities().PlayerPosInfo.ownReward;
}

/** Whether another player has challenged this player for his office, and the report is still unread. */
export function hasNewReport(): boolean {
  const playerUid = String(CharData.playerUid);
  // Each report begins with "attacker,name,defender,name,time".
  const timesOfAttacks = cities()
    .PlayerPosInfo.batReports.map((report) => report.split(','))
    .filter(([, , defender]) => defender === playerUid)
    .map(([, , , , time]) => Number(time));
  if (!timesOfAttacks.length) return false;
  const readReports = GameLocalStorage.getJSON<number[]>(SysGameConfig.GAME_STORAGE_OFFICERREPORT_RED_DOT) ?? [];
  return timesOfAttacks.some((time) => !readReports.includes(time));
}

/** Progress in the conditions for a rank; undefined until the server has sent it. */
export const rankProgress = (rank: number) => PlayerLogic.funcMissDt[RANK_MISSIONS]?.procs.get(rank)?.units;

/** Whether the player can rise to the next officer rank now. */
export function canRise(): boolean {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_OFFICER)) return false;
  const nextRank = TemplateReader.getCityOfficerLevelNextTemplateById(CharData.PosLv);
  const conditions = nextRank && rankProgress(nextRank.id);
  if (!conditions) return false;
  const isFulfilled = conditions.every(({ state }) => state === 1);
  return isFulfilled && (!nextRank.cost || canPay(nextRank.cost));
}

/** A watchman's office that no player holds, for the tutorial. */
export function freePost(): { cityId: number; index: number } | null {
  for (const { id: cityId, officerid } of TemplateReader.getTemplateArray(TemplateReader.CITY)) {
    if (!officerid || !ManageBasis.classes.WorldMapData.getCityIsClearance(cityId)) continue;
    const isFree = (index: number) => seatIn(cityId, index)?.fake === 1;
    const index = postsOf({ officerid }).findIndex((post, i) => post % 100 === WATCHMAN && isFree(i));
    if (index >= 0) return { cityId, index };
  }
  return null;
}

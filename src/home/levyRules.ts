import { GameDataConfig } from '../core/GameDataConfig';
import type { SettingId } from '../core/settings';

/** What can be levied, by the names that messages use. */
export const LEVIES = {
  lfood: { item: GameDataConfig.RESOURCE_ID_FOOD, paidTimes: 'buyFoodTimes' },
  lmoney: { item: GameDataConfig.RESOURCE_ID_SILVER, paidTimes: 'buyMoneyTimes' },
} as const;

export type Levy = keyof typeof LEVIES;

/** With so many points a levy is certain to be a rich one. */
export const TAXES_MAX_POINT = 400;

const SECONDS_OF_PRODUCTION = 100406;
const LEAST = 100407;

/** What one levy brings when the city makes so much a second. */
export const levyYield = (perSecond: number, setting: (id: SettingId) => number): number =>
  Math.max(Math.ceil(perSecond * setting(SECONDS_OF_PRODUCTION)), setting(LEAST));

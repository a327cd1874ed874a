import { GameDataConfig } from '../../core/GameDataConfig';
import type { SettingId } from '../../core/settings';

/** Resources that can be levied, by their names in messages. */
export const LEVIES = {
  lfood: { item: GameDataConfig.RESOURCE_ID_FOOD, paidTimes: 'buyFoodTimes' },
  lmoney: { item: GameDataConfig.RESOURCE_ID_SILVER, paidTimes: 'buyMoneyTimes' },
} as const;

export type Levy = keyof typeof LEVIES;

/**
 * With this many points, the next levy is certain to be a critical one, which yields a multiple of the normal amount.
 */
export const TAXES_MAX_POINT = 400;

const SECONDS_OF_PRODUCTION = 100406;
const LEAST_YIELD = 100407;

/** Amount of one levy when the city produces `perSecond`. */
export const levyYield = (perSecond: number, setting: (id: SettingId) => number): number =>
  Math.max(Math.ceil(perSecond * setting(SECONDS_OF_PRODUCTION)), setting(LEAST_YIELD));

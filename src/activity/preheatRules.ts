import { splitPlaces } from '../core/splitList';
import { PER_DAY } from './rowRules';

// Rules for the days before a season (contest of four servers), shared by client and server.

const DAILY_FROM = 5000;

/**
 * Rows whose number within the day (id modulo `PER_DAY`) is above `DAILY_FROM` are daily rewards, all others missions.
 */
export const isDailyReward = ({ id }: { id: number }): boolean => id % PER_DAY > DAILY_FROM;

/**
 * Id of the bonus (table `HBUFF`) that all players have on a day. `day` counts from 0. `list` has an entry "day_id" for
 * each day: "1_2011,2_2012,…".
 */
export const dayBuff = (list: string, day: number): number => Number(splitPlaces(list)[day]?.slice(2)) || 0;

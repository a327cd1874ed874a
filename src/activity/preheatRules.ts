import { splitPlaces } from '../core/splitList';
import { PER_DAY } from './rowRules';

// The days before a season, as client and server know them

const DAILY_FROM = 5000;

/** Rows above that number are given each day, those below are missions. */
export const isDailyReward = ({ id }: { id: number }): boolean => id % PER_DAY > DAILY_FROM;

/** The row of `HBUFF` that helps everybody on a day, from 0; the list reads "1_2011,2_2012,…". */
export const dayBuff = (list: string, day: number): number => Number(splitPlaces(list)[day]?.slice(2)) || 0;

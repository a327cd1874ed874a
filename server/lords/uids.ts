import { FIRST_UID } from '../core/Store';

export const FIRST_LORD = 1001;

/** A lord who lives in the world without anybody playing him. */
export const isLord = (uid: number): boolean => uid >= FIRST_LORD && uid < FIRST_UID;

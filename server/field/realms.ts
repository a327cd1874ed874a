import { RIVALS } from '../season';

/** Servers whose lords share the treasure map; this one comes first. */
export const REALMS = Object.keys(RIVALS).map(Number);
export const [OWN_REALM] = REALMS;
const FIRST_AREA = 3001;

/** The start area of a realm. */
export const homeOf = (realm: number): number => FIRST_AREA + REALMS.indexOf(realm);

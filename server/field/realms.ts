import { FIRST_START_AREA } from '../../src/fieldmap/rules';
import { RIVALS } from '../core/season';

/** Servers whose lords share the treasure map; this one comes first. */
export const REALMS = Object.keys(RIVALS).map(Number);
export const [OWN_REALM] = REALMS;

/** The start area of a realm. */
export const homeOf = (realm: number): number => FIRST_START_AREA + REALMS.indexOf(realm);

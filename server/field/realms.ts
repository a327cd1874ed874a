import { FIRST_START_AREA } from '../../src/fieldmap/rules';
import { RIVALS } from '../core/rivals';

/** Ids of the servers that share the treasure map, this server first. */
export const REALMS = Object.keys(RIVALS).map(Number);
export const [OWN_REALM] = REALMS;

/** Id of a realm's start area. */
export const homeOf = (realm: number): number => FIRST_START_AREA + REALMS.indexOf(realm);

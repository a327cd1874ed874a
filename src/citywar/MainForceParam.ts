import { ComPublicData } from '../core/ComPublicData';

/** `tab`: 1 the groups, 2 and 3 their automatic dispatch to cities and to the field map, 4 missions of the legion. */
export class MainForceParam extends ComPublicData {}

import { ComPublicData } from '../core/ComPublicData';

/** `tab`: 1 troop groups, 2 automatic city war, 3 automatic dispatch to the field map, 4 legion missions. */
export class MainForceParam extends ComPublicData {}

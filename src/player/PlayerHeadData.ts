import { ComPublicData } from '../core/ComPublicData';

/** `tab` chooses the page: 0 the player, 1 settings, 2 bonuses. */
export class PlayerHeadData extends ComPublicData {}

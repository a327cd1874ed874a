import { PanelManageIdx } from '../../core/PanelManageIdx';

/**
 * Functions that tell whether a purchase offer is worth showing now, by the id of the panel that shows it. Features add
 * theirs.
 */
export const rechargeOffers = new Map<number, () => boolean>([[PanelManageIdx.RECHARGE_DLG, () => true]]);

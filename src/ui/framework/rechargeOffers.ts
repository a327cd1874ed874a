import { PanelManageIdx } from '../../core/PanelManageIdx';

/**
 * Functions that return whether a purchase offer is worth showing now, by the id of the panel that shows the offer.
 * Each feature adds the functions of its offers.
 */
export const rechargeOffers = new Map<number, () => boolean>([[PanelManageIdx.RECHARGE_DLG, () => true]]);

import { PanelManageIdx } from '../../core/PanelManageIdx';

/** By the panel that shows an offer: whether it is worth showing now. Features add theirs. */
export const rechargeOffers = new Map<number, () => boolean>([[PanelManageIdx.RECHARGE_DLG, () => true]]);

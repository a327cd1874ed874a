/** Parameters of a purchase for money. */
export class PlayerRechargeParam {
  id = 0;
  /**
   * What the payment is for, joined by "_": activity and row, or uid of a gift pack, then the selected rewards. Empty
   * for a plain product.
   */
  ext = '';
  activityId = 0;
  rechargeId = 0;
  payGiftId = 0;
  id1 = 0;
}

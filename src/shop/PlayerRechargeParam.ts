/** Parameters of a purchase for money. */
export class PlayerRechargeParam {
  id = 0;
  /** Activity, row and selected rewards, joined by "_"; empty for a plain product. */
  ext = '';
  activityId = 0;
  rechargeId = 0;
  payGiftId = 0;
  id1 = 0;
}

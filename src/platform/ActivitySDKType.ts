/** What a platform rewards; agreed with the host pages. */
export enum ActivitySDKType {
  VIP = 1,
  PHONE,
  WEIDUAN,
  REAL_NAME,
  FOLLOW,
  BOX = 10,
  BOX_DAILY,
}

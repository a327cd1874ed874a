/**
 * Milliseconds after the login at which each feature requests its state. The features have different times, because
 * handling all replies at once would make the first seconds stutter.
 */
export const DELAY_SEND_MSG = {
  Taxes: 3000,
  Mail: 3500,
  PUB_INN: 4000,
  JJc: 4500,
  Instance_WJSL: 5000,
  Instance_YXYZ: 5500,
  Instance_DFDJ: 6000,
  Instance_GWLR: 6500,
  INSTANCE_BZLL: 7000,
  INSTANCE_XB: 7500,
  INSTANCE_INTERIOR: 8000,
};

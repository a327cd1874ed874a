/**
 * What a flying component shows. After the flight, the component is reused for flights of the same type. Components of
 * type `OTHER` are disposed.
 */
export enum SlotControllerType {
  OTHER,
  ICON,
  SCREENSHOT,
  STAR,
}

/** What a flying component shows. After the flight, it is reused for the same type; `OTHER` is disposed. */
export enum SlotControllerType {
  OTHER,
  ICON,
  SCREENSHOT,
  STAR,
}

/** What becomes of a flying component when it arrives. */
export enum SlotControllerType {
  OTHER,
  ICON,
  SCREENSHOT,
  STAR,
}

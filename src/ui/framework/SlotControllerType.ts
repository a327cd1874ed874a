/**
 * What a component shows while it flies across the screen, for example the icon of a reward on its way to a button.
 * After the flight, the component is kept for later flights of the same type. Components of type `OTHER` are disposed.
 */
export enum SlotControllerType {
  OTHER,
  ICON,
  SCREENSHOT,
  STAR,
}

/** Chains of panels that open one after another. */
export enum SuccessivelyShowPanelType {
  LOGIN_ACTIVITY = 1,
}

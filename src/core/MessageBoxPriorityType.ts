/** Which message box lies above which. */
export enum MessageBoxPriorityType {
  Normal = 1,
  Priority,
  Sticky,
}

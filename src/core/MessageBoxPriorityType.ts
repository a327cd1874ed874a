/** Priorities of message boxes. A box with a higher priority covers the others. */
export enum MessageBoxPriorityType {
  Normal = 1,
  Priority,
  Sticky,
}

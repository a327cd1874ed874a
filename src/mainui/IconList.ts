/** Places of the icons in the upper right corner: the two rows, and the folders. */
export enum IconList {
  FIRST_ROW = 1,
  SECOND_ROW,
  OFFERS = 103,
  CONTESTS,
  FESTIVALS,
  REWARDS,
}

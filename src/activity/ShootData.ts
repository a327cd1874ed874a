/** The player's state in the archery event: conditions of the next shot, points and claimed boxes. */
export class ShootData {
  activityId = 0;
  /** Indexes in the settings' lists of winds, distances and movements. */
  windType = 0;
  disType = 0;
  moveType = 0;
  score = 0;
  /** Claimed reward boxes: one decimal digit for each box, starting with the units. A digit above 0 means claimed. */
  getRwd = 0;
  /** Number of arrows left. */
  freshTime = 0;
  /**
   * Ring of the target that the last shot hit (10 is the innermost, 0 a miss), and how long the bow was held, in
   * milliseconds.
   */
  result = 0;
  useTime = 0;
  /** Position of the last hit, from the center of the target. */
  offX = 0;
  offY = 0;
}

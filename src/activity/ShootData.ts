/** The player's archery: what the next shot has to reckon with, and what he has earned. */
export class ShootData {
  activityId = 0;
  /** Places in the lists of winds, distances and movements. */
  windType = 0;
  disType = 0;
  moveType = 0;
  score = 0;
  /** A digit for each box, from the units; above 0 it is taken. */
  getRwd = 0;
  /** Arrows left. */
  freshTime = 0;
  /** The ring of the last shot, and how long the bow was held (ms). */
  result = 0;
  useTime = 0;
  /** Where it hit, from the middle. */
  offX = 0;
  offY = 0;
}

/** Rules of the war council, shared with the game server. */

/** Ids of the modes in the table `FB_INTERIOR`. */
export enum FBInteriorID {
  YXYZ = 1,
  ZSXY = 2,
  SSMJ = 3,
  SCDB = 4,
  BZLL = 5,
  JDZY = 6,
  XB = 7,
  ZDFB = 8,
  JTSL = 9,
  GWLR = 10,
}

const COUNT_ONLY: readonly number[] = [FBInteriorID.YXYZ, FBInteriorID.ZSXY, FBInteriorID.BZLL, FBInteriorID.GWLR];

/**
 * Indexes of the fields in a mode's settings that hold a number of attempts to buy. The endless trial has two such
 * fields. Other modes have one, in some of them after the id of the stage.
 */
export function countFields(id: number): number[] {
  if (COUNT_ONLY.includes(id)) return [0];
  return id === FBInteriorID.SSMJ ? [0, 1] : [1];
}

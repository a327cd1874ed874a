/** The council of war, which sweeps all modes at once; the game server keeps these rules too. */

/** Rows of its table. */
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

const NUMBER_ALONE: readonly number[] = [FBInteriorID.YXYZ, FBInteriorID.ZSXY, FBInteriorID.BZLL, FBInteriorID.GWLR];

/** Where a text names how often: alone, of both parts of the endless trial, or behind the stage. */
export function countFields(id: number): number[] {
  if (NUMBER_ALONE.includes(id)) return [0];
  return id === FBInteriorID.SSMJ ? [0, 1] : [1];
}

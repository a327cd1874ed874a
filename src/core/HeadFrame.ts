/** Ids of head frames that have their own rules. */
export enum HeadFrame {
  HOMECOMER = 42,
}

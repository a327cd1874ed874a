/** The head frames that rules name. */
export enum HeadFrame {
  HOMECOMER = 42,
}

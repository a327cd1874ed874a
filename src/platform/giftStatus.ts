/** Status of a platform gift. */
export enum GiftStatus {
  CLAIMABLE,
  NOT_YET,
  TAKEN,
}

/** Values of a gift's `status` from the server. 0 means that the gift is not reached yet. */
export const REACHED = 1;
export const TAKEN = 2;

export interface GiftRow {
  id: number | string;
  type?: number | string;
  data?: number | string;
  single?: number | string;
  channel?: string;
}

export interface GiftActivity {
  mapItem: ReadonlyMap<number, { status: number }>;
  temActivityDefine?: { id: number };
}

/** Where a gift of the platform stands: claimable, not yet reached, or taken. */
export enum GiftStatus {
  CLAIMABLE,
  NOT_YET,
  TAKEN,
}

/** What the server keeps of a gift: open, reached, taken. */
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

/** Kinds of membership with the host platform. The gift tables use the same numbers in column `power`. */
export enum Membership {
  NONE = 0,
  NORMAL = 21,
  SUPER = 22,
  YEARLY = 23,
  SUPER_YEARLY = 24,
}

/** The player's membership with the platform that hosts the game. */
export interface PlayerVipInfoData {
  isBuleVip: boolean;
  isBuleYearVip: boolean;
  isSuperBuleVip: boolean;
  buleVipLevel: number;
  power: Membership;
  /** 1000 × `power` + `buleVipLevel` as text; "0" without a membership. */
  key: string;
}

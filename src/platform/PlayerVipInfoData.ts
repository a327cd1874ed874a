/** The player's membership with the platform that hosts the game. */
export interface PlayerVipInfoData {
  isBuleVip: boolean;
  isBuleYearVip: boolean;
  isSuperBuleVip: boolean;
  buleVipLevel: number;
  /** 21 to 24 by kind, 0 without one. */
  power: number;
  /** 1000 × power and the level, as text. */
  key: string;
}

/** The player's membership with the platform that hosts the game. */
export interface PlayerVipInfoData {
  isBuleVip: boolean;
  isBuleYearVip: boolean;
  isSuperBuleVip: boolean;
  buleVipLevel: number;
  /** Kind of membership, 21 to 24; 0 without one. */
  power: number;
  /** 1000 × `power` + level, as text. */
  key: string;
}

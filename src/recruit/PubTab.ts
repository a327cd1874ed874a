/** Pools of the tavern: sets of rewards that a draw can bring. The heroes' page lists the first two in this order. */
export enum PubTab {
  Senior = 0,
  Normal = 1,
  God = 2,
  HERORECUIT = 4,
  CROSS_SERVER = 10,
  Army_Normal = 11,
  Army_Senior = 12,
}

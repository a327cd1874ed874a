/** How the client plays a battle. */
export enum PlayType {
  SANDBOX = 0,
  /** A battle whose result is reported to the server. */
  FIGHT = 1,
  TUTORIAL = 2,
  /** A recorded battle, a line-up battle (example of a recommended team) or a sparring match: no result is reported. */
  WATCH = 3,
}

/** `state` of a battle. */
export enum BattleState {
  ENDED = -1,
  NEW = 0,
  RUNNING = 1,
  /** The next wave is ready and starts after the end of the previous one has been shown. */
  BETWEEN_WAVES = 2,
}

/** `reviveState` of a unit. */
export enum ReviveState {
  NONE = 0,
  /** Dead, waiting for its rebirth. */
  WAITING = 1,
  /** Reborn and protected from damage. */
  PROTECTED = 2,
}

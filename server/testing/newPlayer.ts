import { Player } from '../core/Player';

/** Creates a player who is in no database. */
export const newPlayer = (uid: number): Player =>
  new Player({ uid, account: `player${uid}`, created: 0, slices: {} }, () => {});

import { FIRST_UID, isComputerPlayer } from '../core/uids';
import { OWN_REALM, REALMS } from '../field/realms';

/** Lords of other servers are made after those of this one, and have the same uid wherever they are met. */
const FIRST_STRANGER = 800_000;

export const strangerUid = (realm: number, like: number): number => FIRST_STRANGER + realm * FIRST_UID + like;

/** The server of a stranger, and the lord of this one whom he takes after; nothing for all others. */
export function originOf(uid: number): { realm: number; like: number } | null {
  const realm = Math.floor((uid - FIRST_STRANGER) / FIRST_UID);
  const like = (uid - FIRST_STRANGER) % FIRST_UID;
  return realm !== OWN_REALM && REALMS.includes(realm) && isComputerPlayer(like) ? { realm, like } : null;
}

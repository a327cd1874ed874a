import { FIRST_UID, isComputerPlayer } from '../core/uids';
import { OWN_REALM, REALMS } from '../field/realms';

/**
 * Players of other servers are copies of computer players of this one. Their uids begin here and are the same in all
 * features.
 */
const FIRST_STRANGER = 800_000;

export const strangerUid = (realm: number, original: number): number => FIRST_STRANGER + realm * FIRST_UID + original;

/**
 * The server to which a player of another server belongs, and the uid of the computer player whose copy he is. Null for
 * uids of this server.
 */
export function originOf(uid: number): { realm: number; like: number } | null {
  const realm = Math.floor((uid - FIRST_STRANGER) / FIRST_UID);
  const like = (uid - FIRST_STRANGER) % FIRST_UID;
  return realm !== OWN_REALM && REALMS.includes(realm) && isComputerPlayer(like) ? { realm, like } : null;
}

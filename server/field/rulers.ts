import { courtOf, KING } from '../court/court';
import type { GameServer } from '../core/GameServer';
import { legionOf } from '../legion/legions';
import { nameOf } from '../lords/names';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { strangerUid } from '../lords/strangers';
import { profileOf } from '../player/profile';
import { flagOf, RIVALS } from '../core/season';
import { OWN_REALM } from './realms';

/** The ruler and the flag of a realm. Empty while this server has no king. */
export function rulerOf(server: GameServer, realm: number) {
  if (realm !== OWN_REALM) {
    const uid = strangerUid(realm, FIRST_COMPUTER_PLAYER);
    const { name } = RIVALS[realm];
    return {
      factionUid: realm,
      factionName: name,
      factionIconStr: flagOf(realm),
      playerUid: uid,
      playerName: nameOf(uid),
    };
  }
  const king = server.playerByUid(courtOf(server).posts[KING]?.uid ?? 0);
  const legion = king && legionOf({ server, player: king });
  return legion
    ? {
        factionUid: legion.uid,
        factionName: legion.name,
        factionIconStr: legion.flag,
        playerUid: king.uid,
        playerName: profileOf(king).name,
      }
    : {};
}

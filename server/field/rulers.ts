import { KING } from '../../src/court/powerRules';
import { courtOf } from '../court/court';
import type { GameServer } from '../core/GameServer';
import { legionOf } from '../legion/legions';
import { nameOf } from '../lords/names';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { strangerUid } from '../lords/strangers';
import { profileOf } from '../player/profile';
import { flagOf, RIVALS } from '../core/rivals';
import { OWN_REALM } from './realms';

/** The ruler and the flag of a realm (server), for the map and the wars. Empty while this server has no king. */
export function rulerOf(server: GameServer, realm: number) {
  if (realm !== OWN_REALM) return strangeRuler(realm);
  const king = server.playerByUid(courtOf(server).posts[KING]?.uid ?? 0);
  const legion = king && legionOf({ server, player: king });
  if (!legion) return {};
  return {
    factionUid: legion.uid,
    factionName: legion.name,
    factionIconStr: legion.flag,
    playerUid: king.uid,
    playerName: profileOf(king).name,
  };
}

/** The other realms are simulated: a copy of the first computer player rules them. */
function strangeRuler(realm: number) {
  const uid = strangerUid(realm, FIRST_COMPUTER_PLAYER);
  return {
    factionUid: realm,
    factionName: RIVALS[realm].name,
    factionIconStr: flagOf(realm),
    playerUid: uid,
    playerName: nameOf(uid),
  };
}

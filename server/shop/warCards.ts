import { type City, cityRow } from '../cities/cities';
import { onCity } from '../cities/cityOwners';
import type { GameServer } from '../core/GameServer';
import { legionByUid } from '../legion/legions';
import { sendToLegion } from '../legion/legionMessages';

/** Notices at the top of the screen, by their ids in `NOTICE`. */
const CITY_ATTACKED = 1017;
const WAR_BEGUN = 1018;
const CITY_CONQUERED = 1020;
const CITY_LOST = 1021;
const CITY_FREED = 1024;

/**
 * Sends a notice about a city to a legion, except to the player `exceptUid`. With `opensBattlefield`, a tap on the
 * notice opens the battlefield of the city.
 */
function sendNotice(
  server: GameServer,
  legionUid: number,
  city: City,
  noticeId: number,
  { opensBattlefield = false, exceptUid = 0 } = {},
): void {
  const legion = legionByUid(server, legionUid);
  if (!legion) return;
  const notice = {
    noticeId,
    noticeParam: opensBattlefield ? String(city.id) : '',
    textParams: [cityRow(city.id).name],
  };
  sendToLegion(server, legion, (context) => {
    if (context.player.uid !== exceptUid) context.push('ProtoChat_ChatPushNoticeReq', notice);
  });
}

onCity({
  began(server, city, by) {
    // The player who has begun the war does not need the notice.
    sendNotice(server, city.attacker, city, WAR_BEGUN, { opensBattlefield: true, exceptUid: by });
    sendNotice(server, city.owner, city, CITY_ATTACKED, { opensBattlefield: true });
  },
  ended(server, city, { attacker, previousOwner, taken: isConquered }) {
    if (!isConquered) return;
    sendNotice(server, previousOwner, city, CITY_LOST);
    // A legion that already has enough cities does not keep a conquered one: the city becomes free.
    const keepsCity = city.owner === attacker;
    sendNotice(server, attacker, city, keepsCity ? CITY_CONQUERED : CITY_FREED);
  },
});

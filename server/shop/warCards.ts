import { type City, cityRow, onCity } from '../cities/cities';
import type { GameServer } from '../core/GameServer';
import { legionByUid, sendToLegion } from '../legion/legions';

/** Notices at the top of the screen, by their ids in `NOTICE`. */
const CITY_ATTACKED = 1017;
const WAR_BEGUN = 1018;
const CITY_CONQUERED = 1020;
const CITY_LOST = 1021;
const CITY_FREED = 1024;

/** Sends a notice about a city to a legion. If `leads` is set, a tap on it opens the battlefield of the city. */
function sendNotice(
  server: GameServer,
  uid: number,
  city: City,
  noticeId: number,
  opensBattlefield = false,
  exceptUid = 0,
): void {
  const legion = legionByUid(server, uid);
  if (!legion) return;
  const card = { noticeId, noticeParam: opensBattlefield ? String(city.id) : '', textParams: [cityRow(city.id).name] };
  sendToLegion(server, legion, (context) => {
    if (context.player.uid !== exceptUid) context.push('ProtoChat_ChatPushNoticeReq', card);
  });
}

onCity({
  began(server, city, by) {
    // The player who has begun the war does not need the notice.
    sendNotice(server, city.attacker, city, WAR_BEGUN, true, by);
    sendNotice(server, city.owner, city, CITY_ATTACKED, true);
  },
  ended(server, city, { attacker, before, taken }) {
    if (taken) sendNotice(server, before, city, CITY_LOST);
    // A legion that already has enough cities does not keep a conquered one: the city becomes free.
    if (taken) sendNotice(server, attacker, city, city.owner === attacker ? CITY_CONQUERED : CITY_FREED);
  },
});

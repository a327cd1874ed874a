import { type City, cityRow, onCity } from '../cities/cities';
import type { GameServer } from '../core/GameServer';
import { legionByUid, sendToLegion } from '../legion/legions';

/** Cards at the top of the screen, by their rows in `NOTICE`. */
const IS_ATTACKED = 1017;
const IS_FOUGHT_FOR = 1018;
const IS_OURS = 1020;
const HAS_FALLEN = 1021;
const IS_FREE = 1024;

/** A tap on the card leads to the field before the city while there is a war. */
function tell(server: GameServer, uid: number, city: City, noticeId: number, leads = false, except = 0): void {
  const legion = legionByUid(server, uid);
  if (!legion) return;
  const card = { noticeId, noticeParam: leads ? String(city.id) : '', textParams: [cityRow(city.id).name] };
  sendToLegion(server, legion, (context) => {
    if (context.player.uid !== except) context.push('ProtoChat_ChatPushNoticeReq', card);
  });
}

onCity({
  began(server, city, by) {
    // Nobody needs a call to the war that he has just begun.
    tell(server, city.attacker, city, IS_FOUGHT_FOR, true, by);
    tell(server, city.owner, city, IS_ATTACKED, true);
  },
  ended(server, city, { attacker, before, taken }) {
    if (taken) tell(server, before, city, HAS_FALLEN);
    // Whoever holds enough cities has only freed this one.
    if (taken) tell(server, attacker, city, city.owner === attacker ? IS_OURS : IS_FREE);
  },
});

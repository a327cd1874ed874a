import { Text } from '../../src/core/texts';
import { Side } from '../../src/worldmap/cityRules';
import { cityById } from './cities';
import { isProtectedFrom } from './cityRecords';
import { groupsOf } from '../troops/groups';
import { on } from '../core/handlers';
import { hasRight, needLegion } from '../legion/legions';
import { need } from '../core/Refusal';
import { existingPlayer } from '../core/Player';
import { barracksOf } from '../legion/legionBarracks';
import { sendGroupToCity } from './troopMoves';
import { hasFallen } from './veterans';
import { isKnownTo, isInTruce } from './warRules';
import { mayJoin } from './cityBattleRequests';

// Members keep troop groups in the barracks of their legion. From there they are sent to wars for cities, also by
// officers.

/** Which players' groups in the legion's barracks may be sent to a city, and on which side each of them fights. */
on('ProtoFaction_FactionGetDispatchInfoReq', ({ cityId }, context) => {
  const { server } = context;
  const legion = needLegion(context);
  const city = cityById(server, cityId);
  need(city);
  const owners = [...new Set(barracksOf(server, legion).armies.map(({ player }) => player))];
  const sides = [Side.ATTACK, Side.DEFENCE].filter((side) => mayJoin(server, legion, city, side));
  // If the legion may fight on one side only, offer that side. `Side.NONE` leaves the choice to the player.
  const onlySide = sides.length === 1 ? sides[0] : Side.NONE;
  const sideOfOwner = (uid: number) => city.troops.find(({ player }) => player === uid)?.side ?? onlySide;
  return {
    lvMap: Object.fromEntries(owners.map((uid) => [uid, Number(sides.length > 0)])),
    patchMap: Object.fromEntries(owners.map((uid) => [uid, sideOfOwner(uid)])),
  };
});

/**
 * Sends groups from the legion's barracks to a city. A member with the right `team` may also send those of other
 * players.
 */
on('ProtoFaction_FactionAdjustArmyReq', ({ cityId, armyUid: armyUids, patchType: side }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  const city = cityById(server, cityId);
  need(city);
  const isAttack = side === Side.ATTACK;
  need(!isAttack || !isInTruce(server, city), Text.NOT_IN_TRUCE);
  need(!isAttack || city.attacker === legion.uid || isKnownTo(server, legion, city), Text.NO_WAR_HERE);

  const sentUids: number[] = [];
  for (const uid of armyUids) {
    const army = barracksOf(server, legion).armies.find((one) => one.uid === uid);
    const maySend = army?.player === player.uid || hasRight(legion, player, 'team');
    if (!army || !maySend || !mayJoin(server, legion, city, side)) continue;
    const owner = existingPlayer(server, army.player);
    const group = groupsOf(owner).all[army.group];
    const isTurnedAway = isAttack && isProtectedFrom(server, city, legion.uid, owner.uid);
    if (isTurnedAway || hasFallen(city, owner, group)) continue;
    sendGroupToCity(server, city, legion, owner, group, side);
    sentUids.push(uid);
  }

  return { armyUid: sentUids, notAdjust: armyUids.filter((uid) => !sentUids.includes(uid)) };
});

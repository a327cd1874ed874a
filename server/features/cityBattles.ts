/*
 * Runs the wars of legions over cities. Armies leave the barracks as groups in the state
 * `CITY_WAR` and are listed in `city.troops` with their side and power; every ten seconds the
 * first of each side fight, until one side has nobody left. The list and the state of the groups
 * must agree, so troops are taken off both when a group is sent home and when it leaves for
 * another reason. When a war ends, all troops go home and the new owner may have to give the city
 * up.
 */
import { HeroState } from '../../src/citywar/HeroState';
import { Setting } from '../../src/core/settings';
import { CityState, DECLARED_FROM, mostCities, Side, Truce } from '../../src/worldmap/cityRules';
import {
  beginWar,
  citiesOf,
  type City,
  cityById,
  cityRow,
  type CityTroop,
  endWar,
  everyCity,
  handOver,
  isAtWar,
  isNormal,
  onCity,
  tellCity,
  truce,
} from '../cities';
import type { GameServer } from '../GameServer';
import { comeHome, type Group, groupsOf, membersOf, onLeaving, sendOut } from '../groups';
import { on } from '../handlers';
import { heroes, heroPower } from '../heroes';
import { hasRight, type Legion, legionByUid, levelRow, needLegion } from '../legions';
import type { Player } from '../Player';
import { need } from '../Refusal';
import { everySecond } from '../seconds';
import { numberSetting } from '../tables';
import { barracks } from './legionBarracks';
import { tellInfo } from './legion';

// Troops that legions send to cities. Until somebody watches them on their lines, power and luck decide.

const SECONDS_PER_FIGHT = 10;
/** What is left of the power of those who win a fight. */
const AFTER_A_FIGHT = 0.75;

/**
 * Adds up the power of the heroes in the group. Uids for which the player has no hero add nothing.
 */
const groupPower = (player: Player, { heroes: team }: Group) =>
  membersOf(team)
    .flatMap((uid) => heroes(player)[uid] ?? [])
    .reduce((sum, hero) => sum + heroPower(hero, player), 0);

/** The side on which a legion may fight there now. */
export function sideOf(server: GameServer, legion: Legion, city: City): Side {
  // The order of the cases matters: the owner defends even during a war, and once there is an
  // attacker no third legion may join. Only without an attacker does it count whether the city is
  // at peace, small enough and open under the truce.
  if (city.owner === legion.uid) return Side.DEFENCE;
  if (city.attacker) return city.attacker === legion.uid ? Side.ATTACK : Side.NONE;
  const isOpen = city.state === CityState.PEACE && truce(server) !== Truce.RESTS;
  return isOpen && isNormal(city.id) && cityRow(city.id).cityType < DECLARED_FROM ? Side.ATTACK : Side.NONE;
}

/** The first who attack a small city begin its war. */
export function arrive(server: GameServer, city: City, legion: Legion, troop: CityTroop): void {
  // The troop is added first, so that it is already in the list when the war begins or the city is
  // sent out.
  city.troops.push(troop);
  if (troop.side === Side.ATTACK && city.state === CityState.PEACE) beginWar(server, city, legion.uid);
  else tellCity(server, city);
}

on('ProtoFaction_FactionGetDispatchInfoReq', ({ cityId }, context) => {
  const { server } = context;
  const legion = needLegion(context);
  const city = cityById(server, cityId);
  need(city);
  // A player can have several armies in the barracks but gets one entry. The first map says for
  // each whether the city is open (1 or 0), the second on which side he already has a troop.
  const owners = [...new Set(barracks(server, legion).armies.map(({ player }) => player))];
  const isOpen = sideOf(server, legion, city) !== Side.NONE;
  return {
    lvMap: Object.fromEntries(owners.map((uid) => [uid, Number(isOpen)])),
    patchMap: Object.fromEntries(
      owners.map((uid) => [uid, city.troops.find(({ player }) => player === uid)?.side ?? Side.NONE]),
    ),
  };
});

on('ProtoFaction_FactionAdjustArmyReq', ({ cityId, armyUid, patchType }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  const city = cityById(server, cityId);
  need(city);
  const moved: number[] = [];
  // The side is worked out again for each army, because the arrival of the one before may have
  // begun the war.
  for (const uid of armyUid) {
    const army = barracks(server, legion).armies.find((one) => one.uid === uid);
    // A player may send his own armies; those of others need the right `team`.
    const isHis = army?.player === player.uid || hasRight(legion, player, 'team');
    // An army that cannot go is skipped without refusing the rest, and is returned in `notAdjust`.
    if (!army || !isHis || sideOf(server, legion, city) !== patchType) continue;
    const owner = server.playerByUid(army.player)!;
    const group = groupsOf(owner).all[army.group];
    // The power is fixed at departure. Fights lower this stored number, and later changes to the
    // heroes do not reach it.
    const power = groupPower(owner, group);
    sendOut(server, owner, group, { state: HeroState.CITY_WAR, place: [cityId, 0, patchType] });
    arrive(server, city, legion, { player: owner.uid, group: group.uid, side: patchType, power });
    moved.push(uid);
  }
  return { armyUid: moved, notAdjust: armyUid.filter((uid) => !moved.includes(uid)) };
});

// `place[0]` is the city id that was written when the group was sent out. Both player and group
// must match, since one player can have several troops there.
onLeaving(HeroState.CITY_WAR, (group, player, server) => {
  const city = cityById(server, group.place[0]);
  if (!city) return;
  city.troops = city.troops.filter((troop) => troop.player !== player.uid || troop.group !== group.uid);
  tellCity(server, city);
});

function sendHome(server: GameServer, city: City, troop: CityTroop): void {
  const player = server.playerByUid(troop.player);
  const group = player && groupsOf(player).all[troop.group];
  // A group that is no longer in the war is not called back, but its troop is still taken off the
  // list below.
  if (group?.state === HeroState.CITY_WAR) comeHome(server, player!, group);
  city.troops = city.troops.filter((one) => one !== troop);
}

/** The first of each side fight; the loser goes home. */
function fight(server: GameServer, city: City): void {
  // Troops stand in order of arrival. A winner keeps his place, so he fights on until he loses.
  const attacker = city.troops.find(({ side }) => side === Side.ATTACK);
  const defender = city.troops.find(({ side }) => side === Side.DEFENCE);
  if (!attacker) {
    // Without attackers a clock starts at the first such round. The war is lost for them once
    // `WAR_LOST_AFTER` has passed, which is noticed only at a ten-second round.
    const quietSince = lastAttack.get(city) ?? server.now;
    lastAttack.set(city, quietSince);
    if (server.now - quietSince >= numberSetting(Setting.WAR_LOST_AFTER)) endWar(server, city, false);
    return;
  }
  // An attacker is there, so the next quiet time counts from the beginning.
  lastAttack.delete(city);
  const guard = cityRow(city.id).power_show;
  // The city falls only when both the defending troops and the garrison are gone.
  if (!defender && !city.garrison) {
    endWar(server, city, true);
    return;
  }
  // Troops defend before the garrison does, whose guards each fight with the power from the city's
  // row.
  const other = defender?.power ?? guard;
  // The chance to win is the attacker's share of both powers: 300 against 100 wins three times in
  // four, and he goes on with 225.
  if (Math.random() * (attacker.power + other) < attacker.power) {
    attacker.power *= AFTER_A_FIGHT;
    if (defender) sendHome(server, city, defender);
    else city.garrison--;
  } else {
    if (defender) defender.power *= AFTER_A_FIGHT;
    sendHome(server, city, attacker);
  }
  tellCity(server, city);
}
/**
 * Held by city object and not saved, so after a restart the quiet time begins anew.
 */
const lastAttack = new WeakMap<City, number>();

everySecond((server) => {
  // Lets one second in ten through: 1230 passes, 1231 to 1239 do not.
  if (Math.floor(server.now) % SECONDS_PER_FIGHT) return;
  for (const city of everyCity(server)) {
    // `npcCD` is in milliseconds. With 60,000 the remainder by 60 is below 10 in one round a
    // minute, so one guard returns each minute, up to `defNum` and only outside a war.
    const { defNum, npcCD } = cityRow(city.id);
    if (isAtWar(city)) fight(server, city);
    else if (city.garrison < defNum && Math.floor(server.now) % Math.round(npcCD / 1000) < SECONDS_PER_FIGHT)
      city.garrison++;
  }
});

/** Whether a legion of that level may hold the city besides its others. */
export function hasRoomFor(server: GameServer, legion: Legion, { id }: City): boolean {
  // The city itself is left out of the count, so the answer is the same before and after it
  // changes hands. With a limit of 2 for its grade, one other city leaves room and two do not.
  const grade = cityRow(id).cityType;
  const others = citiesOf(server, legion.uid).filter((city) => city.id !== id && cityRow(city.id).cityType === grade);
  return others.length < mostCities(levelRow(legion), grade);
}

onCity({
  ended(server, city, { attacker, before, taken }) {
    // Goes through a copy, because each `sendHome` takes a troop off the list.
    for (const troop of [...city.troops]) sendHome(server, city, troop);
    const winner = taken ? legionByUid(server, attacker) : null;
    if (winner && isNormal(city.id)) {
      // A conquest costs the city one level, but never below `cityLvMin`.
      city.level = Math.max(cityRow(city.id).cityLvMin, city.level - 1);
      // Whoever holds enough already has only freed it.
      if (!hasRoomFor(server, winner, city)) handOver(server, city, 0);
    }
    // Both the attacker and the former owner are told; a uid without a legion is skipped.
    for (const uid of [attacker, before]) {
      const legion = legionByUid(server, uid);
      if (legion) tellInfo(server, legion);
    }
  },
});

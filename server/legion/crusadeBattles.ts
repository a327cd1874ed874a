import { HeroState } from '../../src/citywar/HeroState';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { Side } from '../../src/worldmap/cityRules';
import { attributesOf, POWER } from '../player/attributes';
import { type City, cityRow, everyCity, isAtWar, isNormal } from '../cities/cities';
import { beginWar, endWar } from '../cities/cityWars';
import { onCity } from '../cities/cityOwners';
import { sendCity } from '../cities/cityRecords';
import type { GameServer } from '../core/GameServer';
import { groupsOf } from '../troops/groups';
import { type Legion, legionByUid } from './legions';
import { type Crusade, crusadesOf, JOINED } from './crusadeRecords';
import { everySecond } from '../core/seconds';
import { numberSetting } from '../core/tables';
import { joinWar } from '../cities/troopMoves';
import { onDuel } from '../cities/cityDuels';
import { writeJournal } from './legionJournal';
import { translate } from '../core/translation';
import { endFreedom } from './freedRewards';
import { sendCrusade } from './crusadeMessages';

// The battle of a crusade, the attack of a legion on a city at a fixed hour. `updateCrusade` begins it. The battle ends
// like any city war: `endWar` calls `ended` below, which stores the result. After a victory the city is free until the
// crusade's time is over; then `updateCrusade` removes the crusade from the city.
//
// The cities that are not normal (`isNormal`) can only be attacked by crusades. `city.crusades` has the legion of each
// planned crusade by its hour, and `crusadesOf` the crusades of a legion with their results.

everySecond((server) => {
  for (const city of everyCity(server))
    for (const [start, legionUid] of Object.entries(city.crusades))
      updateCrusade(server, city, Number(start), legionUid);
});

/**
 * Begins a crusade when its hour has come. Ends it when its time is over, or when the legion no longer exists: then
 * other legions can attack the city again.
 */
function updateCrusade(server: GameServer, city: City, start: number, legionUid: number): void {
  const { now } = server;
  const legion = legionByUid(server, legionUid);
  const crusade = legion && crusadesOf(server, legion).all.find((one) => one.start === start && one.city === city.id);
  // The time for which the city belongs to this crusade. The battle takes only the first part of it.
  const isTimeOver = now >= start + numberSetting(Setting.CRUSADE_SECONDS);
  if (legion && !isTimeOver) {
    const mustBegin = crusade && now >= start && !crusade.begun;
    if (mustBegin) beginCrusade(server, legion, crusade, city);
    return;
  }

  const isBeingFought = isAtWar(city) && city.attacker === legionUid;
  if (isBeingFought) endWar(server, city, false);
  // A crusade without a result had no battle, for example because the server was stopped at that hour. It has failed.
  if (legion && crusade && !crusade.ended) endCrusade(server, legion, crusade, city, false);
  delete city.crusades[start];
  // After a victory the city was marked as freed. This ends now, and unclaimed rewards for it are mailed.
  if (city.freed?.legion === legionUid) endFreedom(server, city);
  sendCity(server, city);
}

/** Begins the battle of a crusade. Every member who has joined the crusade takes part, even if he is offline. */
function beginCrusade(server: GameServer, legion: Legion, crusade: Crusade, city: City): void {
  crusade.begun = true;
  const { defNum: fullGarrison } = cityRow(city.id);
  city.garrison = fullGarrison;
  beginWar(server, city, legion.uid);
  // Battles of crusades have a time limit of their own.
  city.until = Math.floor(server.now + numberSetting(Setting.CRUSADE_BATTLE_SECONDS));
  for (const uid of Object.keys(crusade.answers).map(Number)) {
    const player = server.playerByUid(uid);
    const hasJoined = crusade.answers[uid].status === JOINED;
    const isStillMember = !!legion.members[uid];
    if (!player || !hasJoined || !isStillMember) continue;
    // Members without a victory appear in the results too.
    resultOf(crusade, uid);
    logBattle(server, crusade, Text.ARMY_HAS_ARRIVED, uid);
    joinWar(server, city, legion, { player: uid, group: 0, side: Side.ATTACK, power: attributesOf(player)[POWER] });
  }
  sendCrusade(server, legion, crusade);
}

/** Counts each fight in a crusade's battle for the members. Guards of the city have no player. */
onDuel((server, city, loser, winner) => {
  const battle = isNormal(city.id) ? null : crusadeInBattle(server, city.id, city.attacker);
  if (!battle) return;
  const { crusade, legion } = battle;
  for (const { player } of [loser, winner]) {
    if (!player) continue;
    const result = resultOf(crusade, player);
    // Revivals of groups that have returned home stay counted.
    result.revivals = Math.max(result.revivals, revivalsOf(server, city, player));
  }
  if (winner.player) {
    resultOf(crusade, winner.player).kills++;
    logBattle(server, crusade, Text.CRUSADE_BEATEN, winner.player, loser.name);
  }
  if (loser.player) logBattle(server, crusade, Text.ARMY_HAS_FALLEN, loser.player);
  // Sent after each fight, because members may have the details of the battle open.
  sendCrusade(server, legion, crusade);
});

/** How often a player has revived his groups in this city. */
function revivalsOf(server: GameServer, city: City, uid: number): number {
  const player = server.playerByUid(uid);
  const groups = player ? Object.values(groupsOf(player).all) : [];
  return groups
    .filter(({ state, place }) => state === HeroState.CITY_WAR && place[0] === city.id)
    .reduce((sum, { place: [, revived] }) => sum + revived, 0);
}

/** The crusade of the attacking legion whose battle for the city is in progress, with the legion itself. */
const crusadeInBattle = (server: GameServer, cityId: number, attacker: number) => {
  const legion = legionByUid(server, attacker);
  const crusade =
    legion && crusadesOf(server, legion).all.find((one) => one.city === cityId && one.begun && !one.ended);
  return legion && crusade ? { legion, crusade } : null;
};

const resultOf = ({ results }: Crusade, player: number) => (results[player] ??= { kills: 0, revivals: 0 });

/** Adds an entry to the log of the battle. If the same has just happened to the player, his last entry counts it. */
function logBattle(server: GameServer, crusade: Crusade, textId: number, player: number, defeatedArmy = ''): void {
  const time = Math.floor(server.now);
  const last = crusade.log.at(-1);
  if (last?.text === textId && last.player === player) {
    last.count++;
    last.time = time;
  } else crusade.log.push({ text: textId, player, army: defeatedArmy, count: 1, time });
}

onCity({
  ended(server, city, { attacker, taken: isVictory }) {
    if (isNormal(city.id)) return;
    const battle = crusadeInBattle(server, city.id, attacker);
    // A freed city belongs to no legion.
    city.owner = 0;
    if (battle) endCrusade(server, battle.legion, battle.crusade, city, isVictory);
  },
});

/**
 * Stores the result of a crusade. After a victory the city is free, and the members can claim a reward. The member who
 * has defeated the most groups counts as its liberator.
 */
function endCrusade(server: GameServer, legion: Legion, crusade: Crusade, city: City, isVictory: boolean): void {
  const [bestResult] = Object.entries(crusade.results).sort(([, a], [, b]) => b.kills - a.kills);
  const liberator = Number(bestResult?.[0] ?? crusade.leader);
  crusade.won = isVictory;
  crusade.ended = Math.floor(server.now);
  if (isVictory) city.freed = { legion: legion.uid, player: liberator, rewarded: [] };
  sendCrusade(server, legion, crusade);
  const { name } = cityRow(city.id);
  writeJournal(
    server,
    legion,
    isVictory
      ? translate('The crusade has freed {s1}.', name)
      : translate('The crusade against {s1} has failed.', name),
  );
}

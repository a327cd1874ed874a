import { feedTeam } from '../heroes/teams';
import { HeroState } from '../../src/citywar/HeroState';
import { Party } from '../../src/citywar/war/lineRules';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { CityState, Side } from '../../src/worldmap/cityRules';
import { type City, cityById, cityRow, isAtWar } from './cities';
import { cityRecord, isProtectedFrom } from './cityRecords';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { Player } from '../core/Player';
import { groupOf, isInBattle, BUSY_TEXT } from '../troops/groups';
import { on } from '../core/handlers';
import { BATTLE_LINES, Lines } from './lines';
import { type Fighter, groupText } from './Fighter';
import { type Legion, legionByUid, membershipOf, needLegion } from '../legion/legions';
import { need } from '../core/Refusal';
import { numberSetting, row } from '../core/tables';
import { onInvitation } from '../social/chatRequests';
import { endWithoutAttackers } from './cityBattles';
import { sendGroupToCity } from './troopMoves';
import { linesOf } from './battlefields';
import { hasFallen } from './veterans';
import { hasReached, isInTruce, sideOf } from './warRules';
import { groupCounts, techOf, waitingOn, watchedCityIds, watchedCity } from './warReports';

// Requests of players in a war for a city: watch it, send groups into it, and call the legion to it

/**
 * Whether the legion may send troops to this side. Every legion may defend a city as soon as an NPC army is on its way.
 */
export const mayJoin = (server: GameServer, legion: Legion, city: City, side: Side): boolean =>
  side !== Side.NONE && (sideOf(server, legion, city) === side || (side === Side.DEFENCE && !!city.army));

/** The chat messages 104 and 105 call the legion to a war. Only members with the right `assemble` may send them. */
for (const line of [104, 105])
  onInvitation(line, (context, value) => {
    const { server, now } = context;
    const legion = needLegion(context, 'assemble');
    const city = cityById(server, Number(value));
    need(city && value === String(city.id) && sideOf(server, legion, city) !== Side.NONE, Text.NO_WAR_HERE);
    const before = city.calls?.[legion.uid] ?? 0;
    need(now >= before + numberSetting(Setting.ASSEMBLY_PAUSE));
    city.calls = { ...city.calls, [legion.uid]: Math.floor(now) };
    return [cityRow(city.id).name];
  });

/** Opens the war for a city: the player now receives all its news. */
on('ProtoCityWar_CityWarEnterReq', ({ cityId }, { server, player }) => {
  const city = cityById(server, cityId);
  need(city);
  watchedCityIds.set(player, city.id);

  const lines = linesOf(server, city);
  const attackersWaiting = BATTLE_LINES.map((line) => waitingText(lines, Party.ATTACK, line, player));
  const defendersWaiting = BATTLE_LINES.map((line) => waitingText(lines, Party.DEFENCE, line, player));
  const { atkGroupNum, defPlayerNum, defNpcGroupNum } = groupCounts(lines);
  const { warType, myType, atkName, cityStatus, endTime } = cityRecord(server, player, city);

  return {
    cityId: city.id,
    timeLeft: cityStatus === CityState.DECLARED ? endTime : city.army?.at,
    atkTotalNpc: row('CITYATKNPC', city.army?.id ?? 0)?.groups,
    warType: warType || Number(isAtWar(city)),
    myType,
    atkLeft: atkGroupNum,
    defLeft: defPlayerNum,
    defNpcLeft: defNpcGroupNum,
    defTotalNpc: cityRow(city.id).defNum,
    atkName: legionByUid(server, city.attacker)?.name ?? (city.army ? atkName : ''),
    defName: legionByUid(server, city.owner)?.name ?? '',
    atkGroupline1: attackersWaiting[0],
    atkGroupline2: attackersWaiting[1],
    atkGroupline3: attackersWaiting[2],
    defGroupline1: defendersWaiting[0],
    defGroupline2: defendersWaiting[1],
    defGroupline3: defendersWaiting[2],
    lineCantMove: '0,0,0',
    lineFirstAtk: lines.movesFirst.join(','),
    // When the war ends if no attackers come.
    batEndTime: endWithoutAttackers(city),
    groups: lines.field.map(groupText),
    cityTech: techOf(server, city),
    lastMassTime: city.calls?.[membershipOf(player).legion] ?? 0,
  };
});

/** Groups that wait to enter a line, as "count,uid_look,…": the number of all groups, then the player's own ones. */
function waitingText(lines: Lines, party: Party, line: number, player: Player): string {
  const groups = waitingOn(lines, party, line);
  const ownGroups = groups.filter((group) => group.player === player.uid);
  return [groups.length, ...ownGroups.map(({ uid, look }) => `${uid}_${look}`)].join(',');
}

/** Sends one of the player's groups into the war that he has opened. */
on('ProtoCityWar_CityWarDispatchGroupReq', ({ patchType: side, groupUid }, context) => {
  const { server, player } = context;
  need(isOpen(player, FunctionManageIdx.MAP_CITY_FIGHTING));
  const city = watchedCity(server, player);
  need(city);
  need(!isInTruce(server, city), Text.NOT_IN_TRUCE);
  const legion = needLegion(context);
  // Another legion may have begun the war first. The player then gets a message that says so.
  const isOthersWar = city.attacker > 0 && ![city.attacker, city.owner].includes(legion.uid);
  need(mayJoin(server, legion, city, side), isOthersWar ? Text.OTHERS_WAR : Text.NO_WAR_HERE);

  if (side === Side.ATTACK) {
    // A player may attack only cities that his campaign has reached, but may join any war of his legion, even before it
    // begins.
    need(city.attacker === legion.uid || hasReached(player, city), Text.NO_WAR_HERE);
    need(!isProtectedFrom(server, city, legion.uid, player.uid), Text.CITY_PROTECTED);
  }

  const group = groupOf(player, groupUid);
  need(!hasFallen(city, player, group), Text.FALLEN_IN_THIS_WAR);
  const isInOtherCity = group.state === HeroState.CITY_WAR && group.place[0] !== city.id;
  need(!isInOtherCity || !isInBattle(group), Text.TEAM_FIGHTS);
  need([HeroState.NORMAL, HeroState.CAMP].includes(group.state) || isInOtherCity, BUSY_TEXT);

  // Groups in the barracks (`CAMP`) got their food when they went there, so the player pays nothing now.
  if (group.state !== HeroState.CAMP) feedTeam(context, BattleType.COMBAT_TYPE_GCZ, group.heroes);
  const { uid: troopNumber } = sendGroupToCity(server, city, legion, player, group, side);
  const fighter = linesOf(server, city).fighters.find(({ uid }) => uid === troopNumber)!;

  return {
    cityId: city.id,
    patchType: side,
    line: fighter.atLine,
    groupUid: troopNumber,
    defId: fighter.look,
    playerGroupId: group.uid,
  };
});

/** A group in the list of a war's groups: "0,name,0,power,fights,legion,". */
const armyText = ({ name, power, legion, fights }: Fighter) =>
  [0, name, 0, Math.ceil(power), Number(fights), legion, ''].join();

/** The list of all players' groups in a war, and the numbers of NPC groups on both sides. */
on('ProtoCityWar_CityWarArmyListReq', ({ cityId }, { server }) => {
  const city = cityById(server, cityId);
  need(city);
  const lines = linesOf(server, city);
  const attackers = lines.fightersOf(Party.ATTACK);
  const defenders = lines.fightersOf(Party.DEFENCE);
  const isOfPlayer = ({ type }: Fighter) => type > 0;
  const totalAtkNpcNum = row('CITYATKNPC', city.army?.id ?? 0)?.groups ?? 0;
  return {
    // Until an NPC army arrives, all its groups count as remaining.
    atkNpcNum: isAtWar(city) ? attackers.filter((fighter) => !isOfPlayer(fighter)).length : totalAtkNpcNum,
    totalAtkNpcNum,
    atkGroupsInfo: attackers.filter(isOfPlayer).map(armyText),
    defGroupsInfo: defenders.filter(isOfPlayer).map(armyText),
    defNpcNum: city.garrison,
    totalDefNpcNum: cityRow(city.id).defNum,
  };
});

on('ProtoCityWar_CityWarGetOneCityInfoReq', ({ cityId }, { server, player }) => {
  const city = cityById(server, cityId);
  need(city);
  const { cityStatus: state, warType, atkName, atkIcon, atkNpcId, atkRemain } = cityRecord(server, player, city);
  return { info: { cityId, state, warType, atkName, atkIcon, atkNpcId, atkRemain } };
});

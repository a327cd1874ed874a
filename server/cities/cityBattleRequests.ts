import { feedTeam } from '../heroes/teams';
import { HeroState } from '../../src/citywar/HeroState';
import { Party } from '../../src/citywar/war/lineRules';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { CityState, Side } from '../../src/worldmap/cityRules';
import { type City, cityById, cityRecord, cityRow, isAtWar, isProtectedFrom } from './cities';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { groupOf, groupsOf, isInBattle, BUSY_TEXT } from '../troops/groups';
import { on } from '../core/handlers';
import { type Fighter, groupText, BATTLE_LINES } from './lines';
import { hasRight, type Legion, legionByUid, membershipOf, needLegion } from '../legion/legions';
import { need } from '../core/Refusal';
import { numberSetting, row } from '../core/tables';
import { barracksOf } from '../legion/legionBarracks';
import { onInvitation } from '../social/chatRequests';
import { endWithoutAttackers, hasFallen, linesOf, sendGroupToCity } from './cityBattles';
import { hasReached, isKnownTo, isInTruce, sideOf } from './warRules';
import { groupCounts, techOf, waitingOn, watchedCityIds, watchedCity } from './warReports';

/**
 * Whether the legion may send troops to this side. Every legion may defend a city as soon as an NPC army is on its way.
 */
const mayJoin = (server: GameServer, legion: Legion, city: City, side: Side): boolean =>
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

on('ProtoCityWar_CityWarEnterReq', ({ cityId }, { server, player }) => {
  const city = cityById(server, cityId);
  need(city);
  watchedCityIds.set(player, city.id);
  const lines = linesOf(server, city);
  const waitingTexts = ([Party.ATTACK, Party.DEFENCE] as const).map((party) =>
    BATTLE_LINES.map((line) => {
      const groups = waitingOn(lines, party, line);
      const ownGroups = groups.filter((one) => one.player === player.uid).map(({ uid, look }) => `${uid}_${look}`);
      return [groups.length, ...ownGroups].join(',');
    }),
  );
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
    atkGroupline1: waitingTexts[0][0],
    atkGroupline2: waitingTexts[0][1],
    atkGroupline3: waitingTexts[0][2],
    defGroupline1: waitingTexts[1][0],
    defGroupline2: waitingTexts[1][1],
    defGroupline3: waitingTexts[1][2],
    lineCantMove: '0,0,0',
    lineFirstAtk: lines.movesFirst.join(','),
    // When the war ends if no attackers come.
    batEndTime: endWithoutAttackers(city),
    groups: lines.field.map(groupText),
    cityTech: techOf(server, city),
    lastMassTime: city.calls?.[membershipOf(player).legion] ?? 0,
  };
});

on('ProtoCityWar_CityWarDispatchGroupReq', ({ patchType, groupUid }, context) => {
  const { server, player } = context;
  need(isOpen(player, FunctionManageIdx.MAP_CITY_FIGHTING));
  const city = watchedCity(server, player);
  need(city);
  need(!isInTruce(server, city), Text.NOT_IN_TRUCE);
  const legion = needLegion(context);
  // Another legion may have begun the war first. The player then gets a message that says so.
  const isOthers = city.attacker > 0 && ![city.attacker, city.owner].includes(legion.uid);
  need(mayJoin(server, legion, city, patchType), isOthers ? Text.OTHERS_WAR : Text.NO_WAR_HERE);
  // A player may attack only cities that his campaign has reached, but may join any war of his legion, even before it
  // begins.
  need(patchType !== Side.ATTACK || city.attacker === legion.uid || hasReached(player, city), Text.NO_WAR_HERE);
  need(patchType !== Side.ATTACK || !isProtectedFrom(server, city, legion.uid, player.uid), Text.CITY_PROTECTED);
  const group = groupOf(player, groupUid);
  need(!hasFallen(city, player, group), Text.FALLEN_IN_THIS_WAR);
  const isElsewhere = group.state === HeroState.CITY_WAR && group.place[0] !== city.id;
  need(!isElsewhere || !isInBattle(group), Text.TEAM_FIGHTS);
  need([HeroState.NORMAL, HeroState.CAMP].includes(group.state) || isElsewhere, BUSY_TEXT);
  // Groups in the barracks (`CAMP`) got their food when they went there, so the player pays nothing now.
  if (group.state !== HeroState.CAMP) feedTeam(context, BattleType.COMBAT_TYPE_GCZ, group.heroes);
  const { uid } = sendGroupToCity(server, city, legion, player, group, patchType);
  const fighter = linesOf(server, city).fighters.find((one) => one.uid === uid)!;
  return {
    cityId: city.id,
    patchType,
    line: fighter.atLine,
    groupUid: uid,
    defId: fighter.look,
    playerGroupId: group.uid,
  };
});

const armyText = ({ name, power, legion, fights }: Fighter) =>
  [0, name, 0, Math.ceil(power), Number(fights), legion, ''].join();

on('ProtoCityWar_CityWarArmyListReq', ({ cityId }, { server }) => {
  const city = cityById(server, cityId);
  need(city);
  const lines = linesOf(server, city);
  const players = (party: Party) => lines.fightersOf(party).filter(({ type }) => type);
  const totalAtkNpcNum = row('CITYATKNPC', city.army?.id ?? 0)?.groups ?? 0;
  return {
    // Until an NPC army arrives, all its groups count as remaining.
    atkNpcNum: isAtWar(city) ? lines.fightersOf(Party.ATTACK).filter(({ type }) => !type).length : totalAtkNpcNum,
    totalAtkNpcNum,
    atkGroupsInfo: players(Party.ATTACK).map(armyText),
    defGroupsInfo: players(Party.DEFENCE).map(armyText),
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

on('ProtoFaction_FactionGetDispatchInfoReq', ({ cityId }, context) => {
  const { server } = context;
  const legion = needLegion(context);
  const city = cityById(server, cityId);
  need(city);
  const owners = [...new Set(barracksOf(server, legion).armies.map(({ player }) => player))];
  const sides = [Side.ATTACK, Side.DEFENCE].filter((side) => mayJoin(server, legion, city, side));
  // If the legion may fight on one side only, offer that side. `Side.NONE` leaves the choice to the player.
  const onlySide = sides.length === 1 ? sides[0] : Side.NONE;
  return {
    lvMap: Object.fromEntries(owners.map((uid) => [uid, Number(sides.length > 0)])),
    patchMap: Object.fromEntries(
      owners.map((uid) => [uid, city.troops.find(({ player }) => player === uid)?.side ?? onlySide]),
    ),
  };
});

on('ProtoFaction_FactionAdjustArmyReq', ({ cityId, armyUid, patchType }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  const city = cityById(server, cityId);
  need(city);
  need(patchType !== Side.ATTACK || !isInTruce(server, city), Text.NOT_IN_TRUCE);
  need(patchType !== Side.ATTACK || city.attacker === legion.uid || isKnownTo(server, legion, city), Text.NO_WAR_HERE);
  const moved: number[] = [];
  for (const uid of armyUid) {
    const army = barracksOf(server, legion).armies.find((one) => one.uid === uid);
    const mayMove = army?.player === player.uid || hasRight(legion, player, 'team');
    if (!army || !mayMove || !mayJoin(server, legion, city, patchType)) continue;
    const owner = server.playerByUid(army.player)!;
    const group = groupsOf(owner).all[army.group];
    const isTurnedAway = patchType === Side.ATTACK && isProtectedFrom(server, city, legion.uid, owner.uid);
    if (isTurnedAway || hasFallen(city, owner, group)) continue;
    sendGroupToCity(server, city, legion, owner, group, patchType);
    moved.push(uid);
  }
  return { armyUid: moved, notAdjust: armyUid.filter((uid) => !moved.includes(uid)) };
});

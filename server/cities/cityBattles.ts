import { feedTeam } from '../heroes/teams';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { Party, weakness } from '../../src/citywar/war/lineRules';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { MINUTE } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import type { RequestName } from '../../src/proto/Proto';
import { CityState, DECLARED_FROM, mostCities, recoveryTime, Side, Truce } from '../../src/worldmap/cityRules';
import { NEAR_CITY } from '../../src/worldmap/npcAttackRules';
import {
  beginWar,
  changeOwner,
  citiesOf,
  type City,
  cityById,
  cityRecord,
  cityRow,
  type CityTroop,
  endWar,
  everyCity,
  isAtWar,
  isNormal,
  onCity,
  tellCity,
  type Veteran,
} from './cities';
import { frames } from '../player/frames';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import {
  change,
  comeHome,
  type Group,
  groupOf,
  groupsOf,
  membersOf,
  ON_DUTY,
  onLeaving,
  sendOut,
} from '../troops/groups';
import { on } from '../core/handlers';
import { byPower, heroes, powerOf } from '../heroes/heroes';
import { type Fighter, groupText, LINES, Lines, type Recruit } from './lines';
import { hasRight, type Legion, legionByUid, levelRow, membership, needLegion, onMembers } from '../legion/legions';
import { isLord } from '../lords/uids';
import { MailKind, sendMail } from '../social/mails';
import type { Player } from '../core/Player';
import { profile } from '../player/profile';
import { need } from '../core/Refusal';
import { reach } from '../core/reach';
import { give } from '../player/rewards';
import { titleOf } from './seats';
import { everySecond } from '../core/seconds';
import { numberSetting, row, setting } from '../core/tables';
import { truce } from './truce';
import { barracks } from '../legion/legionBarracks';
import { onCall } from '../social/chatRequests';
import { tellInfo } from '../legion/legion';
import { countKills } from '../tasks/tasks';

// The battles for cities: who takes part, who watches, and how they end.

/** Troops of the guards, in turn. */
const GUARDS = [101, 102, 103];
const GUARDS_LEADER = 1007;
/** No group bears such a number. */
const FIRST_GUARD = 1_000_000_000;
/** How many a beaten group counts for. */
const SOLDIERS = 100;
const IN_CITY_WARS = 1;
/** The mail to whoever has fought in a war. */
const WAR_REPORT = 1001;
/** The card at the top of the screen that leads to the war. */
const ALL_FALLEN = 1010;

const battles = new WeakMap<City, Lines>();
/** Which city's war a player has entered last. */
const watched = new WeakMap<Player, number>();
const quietSince = new WeakMap<City, number>();

const groupPower = (player: Player, { heroes: team }: Group) =>
  powerOf(
    player,
    membersOf(team).flatMap((uid) => heroes(player)[uid] ?? []),
  );

/** An army of the land that is so near that nobody else attacks. */
export const isArmyNear = (server: GameServer, { army }: City): boolean => !!army && army.at - server.now < NEAR_CITY;

/** The side on which a legion may fight there now. */
export function sideOf(server: GameServer, legion: Legion, city: City): Side {
  // Against an army of the land everybody may help.
  if (city.owner === legion.uid || isArmyNear(server, city)) return Side.DEFENCE;
  if (city.attacker) return city.attacker === legion.uid ? Side.ATTACK : Side.NONE;
  const isFree = city.state === CityState.PEACE && isNormal(city.id) && cityRow(city.id).cityType < DECLARED_FROM;
  return isFree && truce(server) !== Truce.RESTS ? Side.ATTACK : Side.NONE;
}

/** As soon as an army of the land is seen, everybody may help against it. */
const mayJoin = (server: GameServer, legion: Legion, city: City, side: Side): boolean =>
  side !== Side.NONE && (sideOf(server, legion, city) === side || (side === Side.DEFENCE && !!city.army));

/** Nobody marches to a city that rests; crusades go on. */
const isResting = (server: GameServer, { id }: City): boolean => isNormal(id) && truce(server) === Truce.RESTS;

/** The first who attack a small city begin its war. */
export function arrive(server: GameServer, city: City, legion: Legion, troop: CityTroop): void {
  city.troops.push(troop);
  if (troop.side === Side.ATTACK && city.state === CityState.PEACE) beginWar(server, city, legion.uid);
  else tellCity(server, city);
}

/** Numbers by which all who watch know a troop. */
const nextNumber = (server: GameServer) => ++server.world.slice('cityWars', () => ({ made: 0 })).made;

/** What a team has been through in this war, if it was called back from it. */
function pastOf({ veterans = {} }: City, { uid }: Player, { heroes: team }: Group): Veteran {
  const past = membersOf(team).flatMap((hero) => veterans[uid]?.[hero] ?? []);
  return {
    revived: Math.max(0, ...past.map(({ revived }) => revived)),
    left: Math.min(1, ...past.map(({ left }) => left)),
  };
}

/** Whoever fell in a war and was called home does not come back to it. */
export const hasFallen = (city: City, player: Player, group: Group): boolean => !pastOf(city, player, group).left;

export function sendTo(
  server: GameServer,
  city: City,
  legion: Legion,
  player: Player,
  group: Group,
  side: Side,
): CityTroop {
  const { revived, left } = pastOf(city, player, group);
  const troop = {
    player: player.uid,
    group: group.uid,
    side,
    power: groupPower(player, group) * left,
    uid: nextNumber(server),
  };
  sendOut(server, player, group, { state: HeroState.CITY_WAR, place: [city.id, revived, side], army: troop.uid });
  arrive(server, city, legion, troop);
  return troop;
}

const ownerOf = (server: GameServer, troop: CityTroop) => {
  const player = server.playerByUid(troop.player);
  return { player, group: player && groupsOf(player).all[troop.group] };
};

// The lines

/** All of them at once. */
export function tellWatchers(server: GameServer, city: City, name: RequestName, news: object, but?: Player): void {
  const lines = [...server.everyone].filter(
    ({ player }) => player && player !== but && watched.get(player) === city.id,
  );
  server.tell(lines, name, news);
}

function recruitOf(server: GameServer, troop: CityTroop): Recruit {
  const { player, group } = ownerOf(server, troop);
  const team = group ? membersOf(group.heroes).map((uid) => heroes(player!)[uid]) : [];
  const leader = team.find(Boolean) ?? (player && byPower(player)[0]?.hero);
  const hero = leader?.id ?? troop.hero ?? GUARDS_LEADER;
  return {
    uid: troop.uid!,
    name: player ? profile(player).name : (troop.name ?? ''),
    look: `${hero}:${hero}:${leader?.troop || GUARDS[0]}`,
    legion: player ? membership(player).legion : 0,
    player: troop.player,
    frame: player ? frames(player, server.now).worn : 0,
    title: player && titleOf(player),
    power: troop.power,
    party: troop.side === Side.ATTACK ? Party.ATTACK : Party.DEFENCE,
    tired: group?.auto?.cities?.tired,
  };
}

function guardOf(city: City, number: number): Recruit {
  const { heroId, power_show, cityLvMin } = cityRow(city.id);
  const leader = heroId || GUARDS_LEADER;
  const troop = GUARDS[number % GUARDS.length];
  const name = row('ARMY', troop)?.name ?? '';
  const look = `${leader}:${leader}:${troop}`;
  const power = (power_show * city.level) / cityLvMin;
  return { uid: FIRST_GUARD + number, name, look, legion: 0, player: 0, frame: 0, power, party: Party.DEFENCE };
}

/** The war that a player looks at. */
export const watchedCity = (server: GameServer, player: Player): City | null =>
  cityById(server, watched.get(player) ?? 0);

const attackBonus = (city: City, legion: number): number =>
  (city.skills?.[legion]?.props ?? [])
    .map((prop) => prop.split('_'))
    .reduce((sum, [key, share]) => sum + (key === 'atk' ? Number(share) / 10_000 : 0), 0);

type DuelWatcher = (server: GameServer, city: City, loser: Fighter, winner: Fighter) => void;
const duelWatchers: DuelWatcher[] = [];

/** One group has beaten another before a city. */
export function onDuel(watcher: DuelWatcher): void {
  duelWatchers.push(watcher);
}

/** The city's lines with all who are there by now. */
export function linesOf(server: GameServer, city: City): Lines {
  let lines = battles.get(city);
  if (!lines) {
    lines = new Lines(
      (name, news) => tellWatchers(server, city, name, news),
      (loser, winner) => {
        for (const told of duelWatchers) told(server, city, loser, winner);
        beaten(server, city, loser);
        count(city, winner, 0);
        count(city, loser, 1);
        if (city.army && winner.player)
          city.army.defenders[winner.player] = (city.army.defenders[winner.player] ?? 0) + 1;
        remember(server, city, winner);
        return rewardFor(server, winner);
      },
      ({ legion }) => 1 + attackBonus(city, legion),
    );
    battles.set(city, lines);
  }
  const able = city.troops.filter((troop) => ownerOf(server, troop).group?.second !== HeroCityWarState.DEAD);
  for (const troop of able) troop.uid ??= nextNumber(server);
  const numbers = new Set(able.map(({ uid }) => uid));
  const known = new Set(lines.all.map(({ uid }) => uid));
  for (const fighter of lines.all) if (fighter.player && !numbers.has(fighter.uid)) lines.leave(fighter);
  for (const troop of able) if (!known.has(troop.uid!)) lines.join(recruitOf(server, troop));
  const guards = lines.all.filter(({ type, party }) => !type && party === Party.DEFENCE);
  for (let number = 0, missing = city.garrison - guards.length; missing > 0; number++) {
    if (known.has(FIRST_GUARD + number)) continue;
    lines.join(guardOf(city, number));
    missing--;
  }
  lines.post();
  return lines;
}

function count(city: City, { player }: Fighter, at: 0 | 1): void {
  if (player && !isLord(player)) ((city.fought ??= {})[player] ??= [0, 0])[at]++;
}

/** Players hear how a war went in which their groups fought. */
function report(server: GameServer, { id, owner, fought = {} }: City): void {
  const { name } = cityRow(id);
  const holder = legionByUid(server, owner)?.name.replaceAll(',', ' ') ?? (owner ? 'the land' : 'nobody');
  for (const [uid, counts] of Object.entries(fought))
    sendMail(server, server.playerByUid(Number(uid))!, {
      kind: MailKind.REPORT,
      template: WAR_REPORT,
      title: name,
      text: [name, ...counts, holder].join(),
      sender: 'Your captains',
    });
}

/** Weaker guards take the places of the old ones. */
export function lowerLevel(server: GameServer, city: City, levels: number): void {
  city.level -= levels;
  const lines = linesOf(server, city);
  for (const one of lines.of(Party.DEFENCE)) if (!one.type) lines.leave(one);
  linesOf(server, city);
  tellCity(server, city);
}

/** Players' groups stay where they fell until they are revived or called home. */
function beaten(server: GameServer, city: City, loser: Fighter): void {
  const troop = city.troops.find(({ uid }) => uid === loser.uid);
  const { player, group } = troop ? ownerOf(server, troop) : { player: null, group: null };
  if (group) {
    change(server, player!, group, { second: HeroCityWarState.DEAD });
    // Revived it is whole.
    troop!.power = groupPower(player!, group);
    // Those who go on by themselves look after themselves.
    if (!group.auto) mourn(server, city, player!);
  } else if (troop) city.troops = city.troops.filter((one) => one !== troop);
  else city.garrison--;
  tellCity(server, city);
}

/** Wherever he is, he is told when nobody of his is left there. */
function mourn(server: GameServer, city: City, player: Player): void {
  const isLeft = city.troops.some(
    (troop) => troop.player === player.uid && ownerOf(server, troop).group?.second !== HeroCityWarState.DEAD,
  );
  if (isLeft) return;
  const card = { noticeId: ALL_FALLEN, noticeParam: String(city.id), textParams: [cityRow(city.id).name] };
  reach(server, player, (context) => context.push('ProtoChat_ChatPushNoticeReq', card));
}

/** Groups that go on by themselves take their fatigue along. */
function remember(server: GameServer, city: City, { uid, kills, cz }: Fighter): void {
  const troop = city.troops.find((one) => one.uid === uid);
  const orders = troop && ownerOf(server, troop).group?.auto?.cities;
  if (orders) orders.tired = weakness(kills, cz);
}

function rewardFor(server: GameServer, winner: Fighter): string {
  const player = server.playerByUid(winner.player);
  if (!player) return '';
  const reward = setting(Setting.DUEL_REWARD);
  reach(server, player, (context) => {
    countKills(context, IN_CITY_WARS, SOLDIERS);
    if (!isLord(player.uid)) give(context, reward);
  });
  return reward;
}

/** Whoever has come onto the field fights. */
function showPlaces(server: GameServer, city: City, { field }: Lines): void {
  for (const { uid } of field) {
    const troop = city.troops.find((one) => one.uid === uid);
    const { player, group } = troop ? ownerOf(server, troop) : { player: null, group: null };
    if (group?.second === HeroCityWarState.NORMAL) change(server, player!, group, { second: HeroCityWarState.COMBAT });
  }
}

/** What the legions have used in this war, as clients are told. */
export const techOf = (server: GameServer, { skills = {} }: City) =>
  Object.fromEntries(
    Object.entries(skills).map(([legion, { uses, own, props, rest }]) => [
      legion,
      {
        pubUseInfo: uses,
        selfUseInfo: own,
        selfName: Object.fromEntries(
          Object.keys(own).map((uid) => [uid, profile(server.playerByUid(Number(uid))!).name]),
        ),
        prop: props.join(','),
        strMap: { fatigueData: rest },
      },
    ]),
  );

const waitingOn = ({ waiting }: Lines, party: Party, line: number) =>
  waiting.filter((one) => one.party === party && one.atLine === line);

function counts(lines: Lines) {
  const defenders = lines.of(Party.DEFENCE);
  const [attack, defence] = [Party.ATTACK, Party.DEFENCE].map((party) =>
    LINES.map((line) => waitingOn(lines, party, line).length),
  );
  return {
    atkGroupNum: lines.of(Party.ATTACK).length,
    defPlayerNum: defenders.filter(({ type }) => type).length,
    defNpcGroupNum: defenders.filter(({ type }) => !type).length,
    atkGroupsStandby1: attack[0],
    atkGroupsStandby2: attack[1],
    atkGroupsStandby3: attack[2],
    defGroupsStandby1: defence[0],
    defGroupsStandby2: defence[1],
    defGroupsStandby3: defence[2],
  };
}
const told = new WeakMap<City, string>();

/** Clients count up what a skill has brought. */
export function tellCounts(server: GameServer, city: City, lines: Lines, isBuff = false): void {
  const news = counts(lines);
  const text = Object.values(news).join();
  if (told.get(city) === text) return;
  told.set(city, text);
  tellWatchers(server, city, 'ProtoCityWar_CityWarBroadGroupNumReq', { ...news, isBuff });
}

function fight(server: GameServer, city: City): void {
  const lines = linesOf(server, city);
  lines.step(server.now);
  showPlaces(server, city, lines);
  tellCounts(server, city, lines);
  if (!lines.of(Party.DEFENCE).length && lines.of(Party.ATTACK).length) endWar(server, city, true);
  else if (lines.of(Party.ATTACK).length) {
    quietSince.delete(city);
    // Nobody loses by the clock while he still fights; crusades have their hour.
    if (isNormal(city.id)) city.until = Math.max(city.until, Math.floor(server.now) + MINUTE);
  } else if (city.army) {
    if (!city.army.more) endWar(server, city, false);
  } else if (!quietSince.has(city)) quietSince.set(city, server.now);
  else if (server.now >= quietEnd(city)) endWar(server, city, false);
}

const quietEnd = (city: City) => (quietSince.get(city) ?? 0) + numberSetting(Setting.WAR_LOST_AFTER);

everySecond(function* (server) {
  const looked = new Set([...server.everyone].map(({ player }) => player && watched.get(player)));
  for (const { id } of everyCity(server)) {
    const city = cityById(server, id)!;
    if (isAtWar(city)) {
      fight(server, city);
      yield;
      continue;
    }
    const template = cityRow(city.id);
    const pause = Math.round(recoveryTime(template, city.owner) / 1000);
    if (city.garrison < template.defNum && Math.floor(server.now) % pause === 0) city.garrison++;
    if (looked.has(city.id)) tellCounts(server, city, linesOf(server, city));
  }
});

// Members who may do so call the others to a war

for (const line of [104, 105])
  onCall(line, (context, value) => {
    const { server, now } = context;
    const legion = needLegion(context, 'assemble');
    const city = cityById(server, Number(value));
    need(city && sideOf(server, legion, city) !== Side.NONE, Text.NO_WAR_HERE);
    const before = city.calls?.[legion.uid] ?? 0;
    need(now >= before + numberSetting(Setting.ASSEMBLY_PAUSE));
    city.calls = { ...city.calls, [legion.uid]: Math.floor(now) };
    return [cityRow(city.id).name];
  });

// What players ask

on('ProtoCityWar_CityWarEnterReq', ({ cityId }, { server, player }) => {
  const city = cityById(server, cityId);
  need(city);
  watched.set(player, city.id);
  const lines = linesOf(server, city);
  const ranks = ([Party.ATTACK, Party.DEFENCE] as const).map((party) =>
    LINES.map((line) => {
      const groups = waitingOn(lines, party, line);
      const own = groups.filter((one) => one.player === player.uid).map(({ uid, look }) => `${uid}_${look}`);
      return [groups.length, ...own].join(',');
    }),
  );
  const { atkGroupNum, defPlayerNum, defNpcGroupNum } = counts(lines);
  const { warType, myType, atkName } = cityRecord(server, player, city);
  return {
    cityId: city.id,
    timeLeft: city.state === CityState.DECLARED ? city.until : city.army?.at,
    atkTotalNpc: row('CITYATKNPC', city.army?.id ?? 0)?.groups,
    warType: warType || Number(isAtWar(city)),
    myType,
    atkLeft: atkGroupNum,
    defLeft: defPlayerNum,
    defNpcLeft: defNpcGroupNum,
    defTotalNpc: cityRow(city.id).defNum,
    atkName: legionByUid(server, city.attacker)?.name ?? (city.army ? atkName : ''),
    defName: legionByUid(server, city.owner)?.name ?? '',
    atkGroupline1: ranks[0][0],
    atkGroupline2: ranks[0][1],
    atkGroupline3: ranks[0][2],
    defGroupline1: ranks[1][0],
    defGroupline2: ranks[1][1],
    defGroupline3: ranks[1][2],
    lineCantMove: '0,0,0',
    lineFirstAtk: lines.first.join(','),
    // Without attackers the war ends by itself.
    batEndTime: quietSince.has(city) ? Math.floor(quietEnd(city)) : -1,
    groups: lines.field.map(groupText),
    cityTech: techOf(server, city),
    lastMassTime: city.calls?.[membership(player).legion] ?? 0,
  };
});

on('ProtoCityWar_CityWarDispatchGroupReq', ({ patchType, groupUid }, context) => {
  const { server, player } = context;
  need(isOpen(player, FunctionManageIdx.MAP_CITY_FIGHTING));
  const city = watchedCity(server, player);
  need(city);
  need(!isResting(server, city), Text.NOT_IN_TRUCE);
  const legion = needLegion(context);
  need(mayJoin(server, legion, city, patchType), Text.NO_WAR_HERE);
  const group = groupOf(player, groupUid);
  need(!hasFallen(city, player, group), Text.FALLEN_IN_THIS_WAR);
  const isElsewhere = group.state === HeroState.CITY_WAR && group.place[0] !== city.id;
  need([HeroState.NORMAL, HeroState.CAMP].includes(group.state) || isElsewhere, ON_DUTY);
  // Those in the barracks have been fed.
  if (group.state !== HeroState.CAMP) feedTeam(context, BattleType.COMBAT_TYPE_GCZ, group.heroes);
  const { uid } = sendTo(server, city, legion, player, group, patchType);
  const fighter = linesOf(server, city).all.find((one) => one.uid === uid)!;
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
  [0, name, 0, Math.ceil(power), Number(!fights), legion, ''].join();

on('ProtoCityWar_CityWarArmyListReq', ({ cityId }, { server }) => {
  const city = cityById(server, cityId);
  need(city);
  const lines = linesOf(server, city);
  const players = (party: Party) => lines.of(party).filter(({ type }) => type);
  const totalAtkNpcNum = row('CITYATKNPC', city.army?.id ?? 0)?.groups ?? 0;
  return {
    // On its way an army is still whole.
    atkNpcNum: isAtWar(city) ? lines.of(Party.ATTACK).filter(({ type }) => !type).length : totalAtkNpcNum,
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
  const owners = [...new Set(barracks(server, legion).armies.map(({ player }) => player))];
  const isFree = sideOf(server, legion, city) !== Side.NONE;
  return {
    lvMap: Object.fromEntries(owners.map((uid) => [uid, Number(isFree)])),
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
  need(patchType !== Side.ATTACK || !isResting(server, city), Text.NOT_IN_TRUCE);
  const moved: number[] = [];
  for (const uid of armyUid) {
    const army = barracks(server, legion).armies.find((one) => one.uid === uid);
    const isHis = army?.player === player.uid || hasRight(legion, player, 'team');
    if (!army || !isHis || !mayJoin(server, legion, city, patchType)) continue;
    const owner = server.playerByUid(army.player)!;
    const group = groupsOf(owner).all[army.group];
    if (hasFallen(city, owner, group)) continue;
    sendTo(server, city, legion, owner, group, patchType);
    moved.push(uid);
  }
  return { armyUid: moved, notAdjust: armyUid.filter((uid) => !moved.includes(uid)) };
});

onLeaving(HeroState.CITY_WAR, (group, player, server) => {
  const city = cityById(server, group.place[0]);
  const troop = city?.troops.find((one) => one.player === player.uid && one.group === group.uid);
  if (!city || !troop) return;
  if (isAtWar(city)) {
    const fighter = battles.get(city)?.all.find(({ uid }) => uid === troop.uid);
    const whole = groupPower(player, group);
    const left = group.second === HeroCityWarState.DEAD ? 0 : Math.min(1, (fighter?.left ?? troop.power) / whole);
    const own = ((city.veterans ??= {})[player.uid] ??= {});
    for (const hero of membersOf(group.heroes)) own[hero] = { revived: group.place[1], left };
  }
  city.troops = city.troops.filter((one) => one !== troop);
  tellCity(server, city);
});

function sendTroopsHome(server: GameServer, city: City): void {
  for (const troop of [...city.troops]) {
    const { player, group } = ownerOf(server, troop);
    if (group?.state === HeroState.CITY_WAR) comeHome(server, player!, group);
  }
}

/** Whether a legion of that level may hold the city besides its others. */
export function hasRoomFor(server: GameServer, legion: Legion, { id }: City): boolean {
  const grade = cityRow(id).cityType;
  const others = citiesOf(server, legion.uid).filter((city) => city.id !== id && cityRow(city.id).cityType === grade);
  return others.length < mostCities(levelRow(legion), grade);
}

/** Whoever holds nothing may take any city, others only those to which a road of their own leads. */
export function hasRoadTo(server: GameServer, legion: Legion, { id }: City): boolean {
  const held = citiesOf(server, legion.uid).filter((city) => city.id !== id);
  return !held.length || splitList(cityRow(id).route).some((next) => held.some((city) => city.id === Number(next)));
}

onCity({
  /** Whoever has come to help against an army of the land leaves wars of legions to them. */
  began(server, city) {
    if (!city.attacker) return;
    for (const troop of [...city.troops]) {
      const { player, group } = ownerOf(server, troop);
      const isHelper = troop.side === Side.DEFENCE && !!player && membership(player).legion !== city.owner;
      if (isHelper && group?.state === HeroState.CITY_WAR) comeHome(server, player, group);
    }
  },
  cleared(server, city) {
    sendTroopsHome(server, city);
    battles.delete(city);
    quietSince.delete(city);
  },
  ended(server, city, { attacker, before, won, taken }) {
    const lines = linesOf(server, city);
    battles.delete(city);
    quietSince.delete(city);
    const [atkCostNum, defCostNum] = lines.lost;
    const winner = taken ? legionByUid(server, attacker) : null;
    // Whoever holds enough already, or has no road there, has only freed it.
    if (winner && isNormal(city.id) && !(hasRoomFor(server, winner, city) && hasRoadTo(server, winner, city)))
      changeOwner(server, city, 0);
    tellWatchers(server, city, 'ProtoCityWar_CityWarBroadWarEndReq', {
      result: Number(won),
      atkCostNum,
      atkLeftNum: lines.of(Party.ATTACK).length,
      defCostNum,
      defLeftNum: lines.of(Party.DEFENCE).length,
      occupyId: city.owner,
    });
    report(server, city);
    sendTroopsHome(server, city);
    // The next attackers will find it harder.
    if (winner && isNormal(city.id)) city.level = Math.min(cityRow(city.id).cityLvMax, city.level + 1);
    for (const uid of [attacker, before]) {
      const legion = legionByUid(server, uid);
      if (legion) tellInfo(server, legion);
    }
  },
});

/** Nobody fights on for a legion that he has left. */
onMembers({
  left(server, _legion, player) {
    for (const city of everyCity(server)) {
      const own = city.troops.filter((troop) => troop.player === player.uid);
      for (const { group } of own) if (group) comeHome(server, player, groupsOf(player).all[group]);
      if (!own.length) continue;
      city.troops = city.troops.filter((troop) => !own.includes(troop));
      tellCity(server, city);
    }
  },
});

import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { Party, weakness } from '../../src/citywar/war/lineRules';
import { MINUTE } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { CityState, NPC_LEGION, recoveryTime, Side } from '../../src/worldmap/cityRules';
import {
  beginWar,
  changeOwner,
  type City,
  cityById,
  cityRow,
  type CityTroop,
  endWar,
  everyCity,
  hasNewHolder,
  isAtWar,
  isNormal,
  isSmall,
  onCity,
  sendCity,
  type Veteran,
} from './cities';
import { framesOf } from '../player/frames';
import type { GameServer } from '../core/GameServer';
import { changeGroup, arriveHome, type Group, groupsOf, membersOf, onGroupState, sendGroup } from '../troops/groups';
import { heroesByPower, heroesOf, powerOf } from '../heroes/heroes';
import { type Fighter, Lines, type Recruit } from './lines';
import { type Legion, legionByUid, membershipOf, onMembers } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { give } from '../player/rewards';
import { titleOf } from './seats';
import { tryStep } from '../core/atOnce';
import { everySecond } from '../core/seconds';
import { numberSetting, row, setting } from '../core/tables';
import { sendLegionInfo } from '../legion/legion';
import { countKills, KilledIn } from '../tasks/tasks';
import { endOfTruce } from './truce';
import { hasRoadTo, hasRoomFor, isInTruce } from './warRules';
import { countDuel, forgetWatchers, sendWarReport, sendCounts, sendToWatchers, watchedCityIds } from './warReports';

// The battles for cities: who takes part, and how they end.

/** Ids of the troop types of the city guards. After the third guard, the types are repeated. */
const GUARDS = [101, 102, 103];
const GUARDS_LEADER = 1007;
/** Number of the first guard on a battlefield. Numbers of other troops never get so high. */
const FIRST_GUARD = 1_000_000_000;
/** Number of killed soldiers that each defeated group counts as. */
const SOLDIERS_PER_GROUP = 100;
/** Seconds between the end of a truce and the continuation of a war, in which both sides may send troops. */
const SECONDS_TO_MUSTER = MINUTE;
/**
 * Seconds that attackers always have to send a new group after losing their last one, however long the war has lasted.
 */
const SECONDS_FOR_LAST_ATTACK = MINUTE;
/**
 * Id in `NOTICE` of the notice that all groups of a player in a war are defeated. A tap on the notice opens the war.
 */
const ALL_DEFEATED_NOTICE = 1010;

/** The battlefield of each city. A restart rebuilds it from `city.troops`. */
const battlefields = new WeakMap<City, Lines>();
/** The time since which a war has had no attackers, in server seconds. */
const withoutAttackersSince = new WeakMap<City, number>();

const groupPower = (player: Player, { heroes: team }: Group) =>
  powerOf(
    player,
    membersOf(team).flatMap((uid) => heroesOf(player)[uid] ?? []),
  );

/** Adds a troop to the city. The first attack on a small city begins its war. */
export function joinWar(server: GameServer, city: City, legion: Legion, troop: CityTroop): void {
  city.troops.push(troop);
  if (troop.side === Side.ATTACK && city.state === CityState.PEACE) beginWar(server, city, legion.uid, troop.player);
  else sendCity(server, city);
}

/** Creates the number by which clients know a troop on the battlefield. */
const nextNumber = (server: GameServer) => ++server.world.slice('cityWars', () => ({ made: 0 })).made;

/** State of the group's heroes when they were last called back from this war. */
function veteranOf({ veterans = {} }: City, { uid }: Player, { heroes: team }: Group): Veteran {
  const past = membersOf(team).flatMap((hero) => veterans[uid]?.[hero] ?? []);
  return {
    revived: Math.max(0, ...past.map(({ revived }) => revived)),
    left: Math.min(1, ...past.map(({ left }) => left ?? 1)),
    // A group is as tired as its most tired hero, even if that hero fought in another group before.
    worn: past.flatMap(({ worn }) => worn ?? []).sort((a, b) => b.kills - a.kills)[0],
  };
}

/**
 * Whether a hero of the group was defeated in this war, or left it during a fight. Such a group may not return to the
 * war.
 */
export const hasFallen = (city: City, player: Player, group: Group): boolean => !veteranOf(city, player, group).left;

export function sendGroupToCity(
  server: GameServer,
  city: City,
  legion: Legion,
  player: Player,
  group: Group,
  side: Side,
): CityTroop {
  const { revived, left, worn } = veteranOf(city, player, group);
  const fullPower = groupPower(player, group);
  const power = fullPower * left;
  const troop = {
    player: player.uid,
    group: group.uid,
    side,
    power,
    whole: fullPower,
    uid: nextNumber(server),
    ...(worn && { worn: { left: power, ...worn } }),
  };
  sendGroup(server, player, group, { state: HeroState.CITY_WAR, place: [city.id, revived, side], army: troop.uid });
  joinWar(server, city, legion, troop);
  return troop;
}

const ownerOf = (server: GameServer, troop: CityTroop) => {
  const player = server.playerByUid(troop.player);
  return { player, group: player && groupsOf(player).all[troop.group] };
};

function recruitOf(server: GameServer, troop: CityTroop): Recruit {
  const { player, group } = ownerOf(server, troop);
  const team = group ? membersOf(group.heroes).map((uid) => heroesOf(player!)[uid]) : [];
  const leader = team.find(Boolean) ?? (player && heroesByPower(player)[0]?.hero);
  const hero = leader?.id ?? troop.hero ?? GUARDS_LEADER;
  return {
    uid: troop.uid!,
    name: player ? profileOf(player).name : (troop.name ?? ''),
    look: `${hero}:${hero}:${leader?.troop || GUARDS[0]}`,
    legion: player ? membershipOf(player).legion : 0,
    player: troop.player,
    frame: player ? framesOf(player, server.now).worn : 0,
    title: player && titleOf(player),
    power: troop.power || (group ? groupPower(player!, group) : 0),
    worn: troop.worn,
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

const attackBonus = (city: City, legion: number): number =>
  (city.skills?.[legion]?.props ?? [])
    .map((prop) => prop.split('_'))
    .reduce((sum, [key, share]) => sum + (key === 'atk' ? Number(share) / 10_000 : 0), 0);

type DuelWatcher = (server: GameServer, city: City, loser: Fighter, winner: Fighter) => void;
const duelWatchers: DuelWatcher[] = [];

/** Registers code that runs when one group has defeated another in a city war. */
export function onDuel(watcher: DuelWatcher): void {
  duelWatchers.push(watcher);
}

/** Returns the city's battlefield, after adding new troops and guards and removing those that have left. */
export function linesOf(server: GameServer, city: City): Lines {
  let lines = battlefields.get(city);
  if (!lines) {
    lines = new Lines(
      (name, news) => sendToWatchers(server, city, name, news),
      (loser, winner) => {
        for (const watcher of duelWatchers) watcher(server, city, loser, winner);
        removeDefeated(server, city, loser);
        countDuel(city, winner, 0);
        countDuel(city, loser, 1);
        if (city.army && winner.player) {
          city.army.defenders[winner.player] = (city.army.defenders[winner.player] ?? 0) + 1;
          (city.army.since ??= {})[winner.player] = server.now;
        }
        storeCondition(server, city, winner);
        return rewardFor(server, winner);
      },
      ({ legion }) => 1 + attackBonus(city, legion),
    );
    battlefields.set(city, lines);
  }
  const ableTroops = city.troops.filter((troop) => ownerOf(server, troop).group?.second !== HeroCityWarState.DEAD);
  for (const troop of ableTroops) troop.uid ??= nextNumber(server);
  const troopNumbers = new Set(ableTroops.map(({ uid }) => uid));
  const fighterNumbers = new Set(lines.fighters.map(({ uid }) => uid));
  for (const fighter of lines.fighters) if (fighter.player && !troopNumbers.has(fighter.uid)) lines.leave(fighter);
  for (const troop of ableTroops) if (!fighterNumbers.has(troop.uid!)) lines.join(recruitOf(server, troop));
  const guards = lines.fighters.filter(({ type, party }) => !type && party === Party.DEFENCE);
  for (let number = 0, missing = city.garrison - guards.length; missing > 0; number++) {
    if (fighterNumbers.has(FIRST_GUARD + number)) continue;
    lines.join(guardOf(city, number));
    missing--;
  }
  lines.postGuards();
  return lines;
}

/** Lowers the level of the city and replaces its guards by weaker ones. */
export function lowerLevel(server: GameServer, city: City, levels: number): void {
  city.level -= levels;
  const lines = linesOf(server, city);
  for (const one of lines.fightersOf(Party.DEFENCE)) if (!one.type) lines.leave(one);
  linesOf(server, city);
  sendCity(server, city);
}

/** Restores a group's full strength: when it is revived after a defeat, or when it stays in the city after the war. */
function restoreStrength(troop: CityTroop, player: Player, group: Group): void {
  delete troop.worn;
  troop.power = troop.whole = groupPower(player, group);
}

/** Removes a defeated troop. Players' groups stay in the city until they are revived or called home. */
function removeDefeated(server: GameServer, city: City, loser: Fighter): void {
  const troop = city.troops.find(({ uid }) => uid === loser.uid);
  const { player, group } = troop ? ownerOf(server, troop) : { player: null, group: null };
  if (group) {
    changeGroup(server, player!, group, { second: HeroCityWarState.DEAD });
    restoreStrength(troop!, player!, group);
    // Groups with automatic orders return home by themselves, so their player has nothing to do.
    if (!group.auto) notifyIfAllDefeated(server, city, player!);
  } else if (troop) city.troops = city.troops.filter((one) => one !== troop);
  else city.garrison--;
  sendCity(server, city);
}

/** Notifies the player when the last of his groups in this city has been defeated. */
function notifyIfAllDefeated(server: GameServer, city: City, player: Player): void {
  const hasOthers = city.troops.some(
    (troop) => troop.player === player.uid && ownerOf(server, troop).group?.second !== HeroCityWarState.DEAD,
  );
  if (hasOthers) return;
  const card = { noticeId: ALL_DEFEATED_NOTICE, noticeParam: String(city.id), textParams: [cityRow(city.id).name] };
  changePlayer(server, player, (context) => context.push('ProtoChat_ChatPushNoticeReq', card));
}

/**
 * Stores the fighter's strength, kills and fatigue, so that they survive a restart. Groups with automatic orders take
 * their fatigue along to other cities.
 */
function storeCondition(server: GameServer, city: City, { uid, left, kills, cz }: Fighter): void {
  const troop = city.troops.find((one) => one.uid === uid);
  if (!troop) return;
  troop.worn = { left, kills, cz };
  const orders = ownerOf(server, troop).group?.auto?.cities;
  if (orders) orders.tired = weakness(kills, cz);
}

function rewardFor(server: GameServer, winner: Fighter): string {
  const player = server.playerByUid(winner.player);
  if (!player) return '';
  const reward = setting(Setting.DUEL_REWARD);
  changePlayer(server, player, (context) => {
    countKills(context, KilledIn.CITY_WARS, SOLDIERS_PER_GROUP);
    if (!isComputerPlayer(player.uid)) give(context, reward);
  });
  return reward;
}

/** Groups that have entered the battlefield count as fighting: leaving now would be a defeat. */
function markAsFighting(server: GameServer, city: City, { field }: Lines): void {
  for (const { uid } of field) {
    const troop = city.troops.find((one) => one.uid === uid);
    const { player, group } = troop ? ownerOf(server, troop) : { player: null, group: null };
    if (group?.second === HeroCityWarState.NORMAL)
      changeGroup(server, player!, group, { second: HeroCityWarState.COMBAT, fightsSince: server.now });
  }
}

/** Groups without enemies no longer count as fighting: the player may call them home and send them again. */
function markAsIdle(server: GameServer, city: City): void {
  for (const troop of city.troops) {
    const { player, group } = ownerOf(server, troop);
    if (group?.second === HeroCityWarState.COMBAT)
      changeGroup(server, player!, group, { second: HeroCityWarState.NORMAL });
  }
}

const isPaused = ({ now }: GameServer, { pause }: City): boolean => !!pause && pause.until > now;

/** Pauses a war during a truce: players cannot send troops then, so no city may be lost. */
function pauseWar(server: GameServer, city: City): void {
  if (isPaused(server, city)) return;
  // `SECONDS_TO_MUSTER` lets an owner who lost his last defender just before the truce send new ones. `since` keeps the
  // start of an existing pause, because the server may have been stopped from one truce to the next.
  const until = endOfTruce(server) + SECONDS_TO_MUSTER;
  city.pause = { since: city.pause?.since ?? Math.floor(server.now), until };
  linesOf(server, city).withdrawAll();
  markAsIdle(server, city);
  sendCity(server, city);
}

/** Resumes a paused war. Its deadlines move by the length of the pause. */
function resumeWar(server: GameServer, city: City, { since }: NonNullable<City['pause']>): void {
  const pauseSeconds = Math.floor(server.now) - since;
  city.until += pauseSeconds;
  if (city.open) city.open += pauseSeconds;
  const attackersLeftAt = withoutAttackersSince.get(city);
  if (attackersLeftAt !== undefined) withoutAttackersSince.set(city, attackersLeftAt + pauseSeconds);
  delete city.pause;
  sendCity(server, city);
}

/** Runs one second of a war. */
function runWarSecond(server: GameServer, city: City): void {
  if (city.pause) resumeWar(server, city, city.pause);
  const lines = linesOf(server, city);
  lines.step(server.now);
  const isAttacked = lines.fightersOf(Party.ATTACK).length > 0;
  if (isAttacked) markAsFighting(server, city, lines);
  else markAsIdle(server, city);
  sendCounts(server, city, lines);
  if (isAttacked) withoutAttackersSince.delete(city);
  else if (!withoutAttackersSince.has(city)) {
    withoutAttackersSince.set(city, server.now);
    if (isNormal(city.id)) city.until = endWithoutAttackers(city);
    sendCity(server, city);
  }
  if (isAttacked && !lines.fightersOf(Party.DEFENCE).length) endWar(server, city, true);
  else if (isWarOver(server, city, isAttacked)) endWar(server, city, false);
}

function isWarOver({ now }: GameServer, city: City, isAttacked: boolean): boolean {
  // A war does not end by time while attackers are present, except a crusade (an attack planned for a fixed hour).
  if (isAttacked) return !isNormal(city.id) && now >= city.until;
  return city.army ? !city.army.more : now >= Math.min(city.until, endWithoutAttackers(city));
}

/** When the war ends if no attackers come, in server seconds; -1 while attackers are present. */
export function endWithoutAttackers(city: City): number {
  const attackersLeftAt = withoutAttackersSince.get(city);
  if (attackersLeftAt === undefined) return -1;
  const since = Math.floor(attackersLeftAt);
  // Without the limit `open`, friends of the owner could keep others away by one sham attack after another.
  const last = Math.max(city.open ?? Infinity, since + SECONDS_FOR_LAST_ATTACK);
  return Math.min(since + numberSetting(Setting.WAR_LOST_AFTER), last);
}

everySecond(function* (server) {
  const watchedCities = new Set([...server.everyone].map(({ player }) => player && watchedCityIds.get(player)));
  for (const { id } of everyCity(server)) {
    const city = cityById(server, id)!;
    if (isAtWar(city) && !isInTruce(server, city) && !isPaused(server, city)) {
      tryStep(server, () => runWarSecond(server, city));
      yield;
      continue;
    }
    const template = cityRow(city.id);
    const secondsPerGuard = Math.round(recoveryTime(template, city.owner) / 1000);
    if (isAtWar(city)) tryStep(server, () => pauseWar(server, city));
    else if (city.garrison < template.defNum && Math.floor(server.now) % secondsPerGuard === 0) city.garrison++;
    if (watchedCities.has(city.id)) sendCounts(server, city, linesOf(server, city));
  }
});

const isTroopOf = (player: Player, group: Group) => (troop: CityTroop) =>
  troop.player === player.uid && troop.group === group.uid;

function leaveWar(group: Group, player: Player, server: GameServer): void {
  const city = cityById(server, group.place[0]);
  const troop = city?.troops.find(isTroopOf(player, group));
  if (!city || !troop) return;
  const lines = battlefields.get(city);
  const fighter = lines?.fighters.find(({ uid }) => uid === troop.uid);
  if (fighter) lines!.leave(fighter);
  if (isAtWar(city)) {
    const strength = fighter?.left ?? troop.worn?.left ?? troop.power;
    // Compare with the strength at arrival too: a player could take off equipment before the retreat to hide the
    // losses.
    const fullPower = Math.max(1, groupPower(player, group), troop.whole ?? 0);
    // Leaving during a fight counts as a defeat for the rest of this war.
    const remainingShare = group.second === HeroCityWarState.NORMAL ? Math.min(1, strength / fullPower) : 0;
    const { kills, cz } = fighter ?? troop.worn ?? {};
    const veterans = ((city.veterans ??= {})[player.uid] ??= {});
    for (const hero of membersOf(group.heroes))
      veterans[hero] = {
        revived: group.place[1],
        left: remainingShare,
        ...(kills && cz && { worn: { kills, cz } }),
        ...(troop.side === Side.DEFENCE && { defended: true }),
      };
  }
  city.troops = city.troops.filter((one) => one !== troop);
  // A war without any fight ends soon after its last attacker has left. A declared war waits for other attackers.
  const isFeint = troop.side === Side.ATTACK && !city.fought && !city.troops.some(({ side }) => side === Side.ATTACK);
  if (isFeint && city.open && isSmall(city)) city.open = Math.floor(server.now);
  sendCity(server, city);
}

onGroupState(HeroState.CITY_WAR, {
  leave: leaveWar,
  isBusy: (group, player, server) => !!cityById(server, group.place[0])?.troops.some(isTroopOf(player, group)),
});

/** Sends a group home without counting it as a retreat from a fight. */
function sendGroupHome(server: GameServer, player: Player, group: Group): void {
  if (group.second === HeroCityWarState.COMBAT) group.second = HeroCityWarState.NORMAL;
  arriveHome(server, player, group);
}

function sendTroopsHome(server: GameServer, city: City, troops = city.troops): void {
  for (const troop of troops.filter((one) => one.group)) {
    const { player, group } = ownerOf(server, troop);
    if (group?.state === HeroState.CITY_WAR) sendGroupHome(server, player!, group);
    city.troops = city.troops.filter((one) => one !== troop);
  }
}

/**
 * Keeps the undefeated groups of the owner's legion in the city and restores their strength. Groups with automatic
 * orders return home: their orders send them back if necessary.
 */
function keepGarrison(server: GameServer, city: City): void {
  const isGarrison = (troop: CityTroop) => {
    const { player, group } = ownerOf(server, troop);
    const isOurs = !!player && membershipOf(player).legion === city.owner;
    return isOurs && !!group && !group.auto && !group.goesHome && group.second !== HeroCityWarState.DEAD;
  };
  const garrison = legionByUid(server, city.owner) ? city.troops.filter(isGarrison) : [];
  sendTroopsHome(
    server,
    city,
    city.troops.filter((troop) => !garrison.includes(troop)),
  );
  for (const troop of garrison) {
    const { player, group } = ownerOf(server, troop);
    restoreStrength(troop, player!, group!);
    troop.side = Side.DEFENCE;
    const place = [city.id, 0, Side.DEFENCE];
    changeGroup(server, player!, group!, { second: HeroCityWarState.NORMAL, place, wounds: {} });
  }
}

onCity({
  /** Players who came to help against an NPC army have no part in a war between legions: their groups return home. */
  began(server, city) {
    if (!city.attacker) return;
    for (const troop of [...city.troops]) {
      const { player, group } = ownerOf(server, troop);
      const isHelper = troop.side === Side.DEFENCE && !!player && membershipOf(player).legion !== city.owner;
      if (isHelper && group?.state === HeroState.CITY_WAR) sendGroupHome(server, player, group);
    }
  },
  cleared(server, city) {
    sendTroopsHome(server, city);
    battlefields.delete(city);
    withoutAttackersSince.delete(city);
  },
  ended(server, city, { attacker, before, won, taken }) {
    const lines = linesOf(server, city);
    lines.endDuels();
    battlefields.delete(city);
    withoutAttackersSince.delete(city);
    const [atkCostNum, defCostNum] = lines.lost;
    const winner = taken ? legionByUid(server, attacker) : null;
    // If the winning legion has no room for the city or no road to it, the city is without an owner from now on.
    if (winner && isNormal(city.id) && !(hasRoomFor(server, winner, city) && hasRoadTo(server, winner, city)))
      changeOwner(server, city, 0);
    sendToWatchers(server, city, 'ProtoCityWar_CityWarBroadWarEndReq', {
      result: Number(won),
      atkCostNum,
      atkLeftNum: lines.fightersOf(Party.ATTACK).length,
      defCostNum,
      defLeftNum: lines.fightersOf(Party.DEFENCE).length,
      // An NPC army that wins does not take the city, but the result names the NPC legion. After a crusade the result
      // names no owner.
      occupyId: won && !attacker ? NPC_LEGION : isNormal(city.id) ? city.owner : 0,
    });
    forgetWatchers(server, city);
    sendWarReport(server, city);
    // A new owner is protected and needs no troops in the city. An owner who keeps the city needs his garrison.
    if (hasNewHolder(server, city, before)) sendTroopsHome(server, city);
    else keepGarrison(server, city);
    // Each conquest raises the city's level, which makes the next attack harder.
    if (winner && isNormal(city.id)) city.level = Math.min(cityRow(city.id).cityLvMax, city.level + 1);
    for (const uid of [attacker, before]) {
      const legion = legionByUid(server, uid);
      if (legion) sendLegionInfo(server, legion);
    }
  },
});

/** Groups of a player who leaves his legion stop fighting for it. */
onMembers({
  left(server, _legion, player) {
    for (const city of everyCity(server)) {
      const ownTroops = city.troops.filter((troop) => troop.player === player.uid);
      for (const { group } of ownTroops) if (group) sendGroupHome(server, player, groupsOf(player).all[group]);
      if (!ownTroops.length) continue;
      city.troops = city.troops.filter((troop) => !ownTroops.includes(troop));
      sendCity(server, city);
    }
  },
});

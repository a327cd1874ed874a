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
} from './cities';
import type { GameServer } from '../core/GameServer';
import { changeGroup, arriveHome, type Group, groupsOf, onGroupState, sendGroup } from '../troops/groups';
import { type Fighter, isGuard, Lines } from './lines';
import { type Legion, legionByUid, membershipOf, onMembers } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { give } from '../player/rewards';
import { FIRST_GUARD, groupPower, guardOf, isDefeated, ownerOf, recruitOf } from './cityTroops';
import { tryStep } from '../core/atOnce';
import { everySecond } from '../core/seconds';
import { numberSetting, setting } from '../core/tables';
import { sendLegionInfo } from '../legion/legion';
import { countKills, KilledIn } from '../tasks/tasks';
import { endOfTruce } from './truce';
import { rememberVeterans, veteranOf } from './veterans';
import { hasRoadTo, hasRoomFor, isInTruce } from './warRules';
import {
  countDuel,
  DuelResult,
  forgetWatchers,
  sendWarReport,
  sendCounts,
  sendToWatchers,
  watchedCityIds,
} from './warReports';

// The battles for cities, in the order of a war:
//
// - `joinWar` adds a troop to the city. The first attack on a small city begins its war.
// - `runWarSecond` lets the troops walk and fight on the city's battlefield (`Lines`), which calls `applyDuel` after each
//   duel. During a truce, `pauseWar` interrupts the war.
// - `leaveWar` removes a group that its player calls home.
// - When one side has won or the time is up, `runWarSecond` calls `endWar`, which decides who owns the city and then
//   calls `ended`, at the end of this file.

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
const NO_OWNER = 0;

/** The battlefield of each city. A restart rebuilds it from `city.troops`. */
const battlefields = new WeakMap<City, Lines>();
/** The time since which a war has had no attackers, in server seconds. */
const withoutAttackersSince = new WeakMap<City, number>();

// Troops enter the city

/** Creates the number by which clients know a troop on the battlefield. */
const nextNumber = (server: GameServer) => ++server.world.slice('cityWars', () => ({ made: 0 })).made;

/**
 * Sends a player's group into the war for a city, or into a city of its legion before a war. A group that was in this
 * war before returns in the condition in which it left.
 */
export function sendGroupToCity(
  server: GameServer,
  city: City,
  legion: Legion,
  player: Player,
  group: Group,
  side: Side,
): CityTroop {
  const { revived: revivals, left: strengthShare, worn: fatigue } = veteranOf(city, player, group);
  const fullPower = groupPower(player, group);
  const powerLeft = fullPower * strengthShare;
  const earlierCondition = fatigue && { left: powerLeft, ...fatigue };
  const troop = {
    player: player.uid,
    group: group.uid,
    side,
    power: powerLeft,
    whole: fullPower,
    uid: nextNumber(server),
    ...(earlierCondition && { worn: earlierCondition }),
  };
  sendGroup(server, player, group, { state: HeroState.CITY_WAR, place: [city.id, revivals, side], army: troop.uid });
  joinWar(server, city, legion, troop);
  return troop;
}

/** Adds a troop to the city. The first attack on a small city begins its war. */
export function joinWar(server: GameServer, city: City, legion: Legion, troop: CityTroop): void {
  city.troops.push(troop);
  if (troop.side === Side.ATTACK && city.state === CityState.PEACE) beginWar(server, city, legion.uid, troop.player);
  else sendCity(server, city);
}

// The battlefield and its duels

/** Returns the city's battlefield, after adding new troops and guards and removing those that have left. */
export function linesOf(server: GameServer, city: City): Lines {
  const lines = battlefields.get(city) ?? createLines(server, city);
  const ableTroops = city.troops.filter((troop) => !isDefeated(server, troop));
  for (const troop of ableTroops) troop.uid ??= nextNumber(server);
  const ableNumbers = new Set(ableTroops.map(({ uid }) => uid));
  const numbersBefore = new Set(lines.fighters.map(({ uid }) => uid));

  const goneFighters = lines.fighters.filter(({ player, uid }) => player && !ableNumbers.has(uid));
  for (const fighter of goneFighters) lines.leave(fighter);

  const newTroops = ableTroops.filter(({ uid }) => !numbersBefore.has(uid!));
  for (const troop of newTroops) lines.join(recruitOf(server, troop));

  // Add the guards that the city has regained since the last call. Each one gets the first number that is not taken.
  let missingGuards = city.garrison - lines.fighters.filter(isGuard).length;
  for (let number = 0; missingGuards > 0; number++) {
    if (numbersBefore.has(FIRST_GUARD + number)) continue;
    lines.join(guardOf(city, number));
    missingGuards--;
  }
  lines.postGuards();
  return lines;
}

/** Creates an empty battlefield for a city. */
function createLines(server: GameServer, city: City): Lines {
  const lines = new Lines(
    (name, news) => sendToWatchers(server, city, name, news),
    (loser, winner) => applyDuel(server, city, loser, winner),
    ({ legion }) => 1 + attackBonus(city, legion),
  );
  battlefields.set(city, lines);
  return lines;
}

/** Additional strength that a legion has from its skills in this war, as a share: 0.1 is 10 percent. */
const attackBonus = (city: City, legion: number): number => {
  const props = (city.skills?.[legion]?.props ?? []).map((prop) => prop.split('_'));
  // Shares are in hundredths of a percent: "atk_500_20".
  return props.reduce((sum, [key, share]) => sum + (key === 'atk' ? Number(share) / 10_000 : 0), 0);
};

/** Lowers the level of the city and replaces its guards by weaker ones. */
export function lowerLevel(server: GameServer, city: City, levels: number): void {
  city.level -= levels;
  const lines = linesOf(server, city);
  for (const guard of lines.fighters.filter(isGuard)) lines.leave(guard);
  // Adds new guards, whose strength depends on the level.
  linesOf(server, city);
  sendCity(server, city);
}

type DuelWatcher = (server: GameServer, city: City, loser: Fighter, winner: Fighter) => void;
const duelWatchers: DuelWatcher[] = [];

/** Registers code that runs when one group has defeated another in a city war. */
export function onDuel(watcher: DuelWatcher): void {
  duelWatchers.push(watcher);
}

/** Applies the result of a duel between two groups. Returns the winner's reward, which clients show beside him. */
function applyDuel(server: GameServer, city: City, loser: Fighter, winner: Fighter): string {
  for (const watcher of duelWatchers) watcher(server, city, loser, winner);

  const defeatedTroop = city.troops.find(({ uid }) => uid === loser.uid);
  if (defeatedTroop) removeDefeatedTroop(server, city, defeatedTroop);
  // The loser was one of the city's guards.
  else city.garrison--;
  sendCity(server, city);

  countDuel(city, winner, DuelResult.WON);
  countDuel(city, loser, DuelResult.LOST);
  const { army: npcArmy } = city;
  if (npcArmy && winner.player) {
    // The best defenders against an NPC army get prizes. With equal victories, the earlier one ranks higher (`since`).
    npcArmy.defenders[winner.player] = (npcArmy.defenders[winner.player] ?? 0) + 1;
    (npcArmy.since ??= {})[winner.player] = server.now;
  }

  const winningTroop = city.troops.find(({ uid }) => uid === winner.uid);
  if (winningTroop) {
    const { left, kills, cz } = winner;
    // The battlefield is not saved, so the troop's condition would be lost at a restart.
    winningTroop.worn = { left, kills, cz };
    // Groups with automatic orders take their fatigue along to other cities.
    const orders = ownerOf(server, winningTroop).group?.auto?.cities;
    if (orders) orders.tired = weakness(kills, cz);
  }
  return rewardFor(server, winner);
}

/** Players' groups stay in the city until they are revived or called home. All other troops cannot be revived. */
function removeDefeatedTroop(server: GameServer, city: City, troop: CityTroop): void {
  const { player, group } = ownerOf(server, troop);
  if (!player || !group) {
    city.troops = city.troops.filter((other) => other !== troop);
    return;
  }
  changeGroup(server, player, group, { second: HeroCityWarState.DEAD });
  // When the player revives the group, it fights with full strength.
  restoreStrength(troop, player, group);

  // Groups with automatic orders return home by themselves, so their player has nothing to do.
  if (group.auto) return;
  const hasOthers = city.troops.some((other) => other.player === player.uid && !isDefeated(server, other));
  if (hasOthers) return;
  const notice = { noticeId: ALL_DEFEATED_NOTICE, noticeParam: String(city.id), textParams: [cityRow(city.id).name] };
  changePlayer(server, player, (context) => context.push('ProtoChat_ChatPushNoticeReq', notice));
}

/** Restores a group's full strength: when it is revived after a defeat, or when it stays in the city after the war. */
function restoreStrength(troop: CityTroop, player: Player, group: Group): void {
  delete troop.worn;
  troop.power = troop.whole = groupPower(player, group);
}

/** Rewards a player for defeating a group in a city war, and returns the reward. */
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

// Each second of a war

/** Runs the wars, pauses them during a truce, and lets cities at peace regain their guards. */
everySecond(function* (server) {
  const watchedCities = new Set([...server.everyone].map(({ player }) => player && watchedCityIds.get(player)));
  for (const { id } of everyCity(server)) {
    const city = cityById(server, id)!;
    if (isAtWar(city) && !isInTruce(server, city) && !isPaused(server, city)) {
      tryStep(server, () => runWarSecond(server, city));
      yield;
      continue;
    }
    const { defNum: mostGuards } = cityRow(city.id);
    const secondsPerGuard = Math.round(recoveryTime(cityRow(city.id), city.owner) / 1000);
    if (isAtWar(city)) tryStep(server, () => pauseWar(server, city));
    else if (city.garrison < mostGuards && Math.floor(server.now) % secondsPerGuard === 0) city.garrison++;
    if (watchedCities.has(city.id)) sendCounts(server, city, linesOf(server, city));
  }
});

const isPaused = ({ now }: GameServer, { pause }: City): boolean => !!pause && pause.until > now;

/** Runs one second of a war: the groups walk and fight, and the war ends if one side has won or time is up. */
function runWarSecond(server: GameServer, city: City): void {
  if (city.pause) resumeWar(server, city, city.pause);
  const lines = linesOf(server, city);
  lines.step(server.now);
  const isAttacked = lines.fightersOf(Party.ATTACK).length > 0;
  // Only groups that do not count as fighting can be called home without a defeat.
  if (isAttacked) markAsFighting(server, city, lines);
  else markAsIdle(server, city);
  sendCounts(server, city, lines);

  // The war ends some time after its last attacker has gone, unless attackers come again. Players see that time.
  if (isAttacked) withoutAttackersSince.delete(city);
  else if (!withoutAttackersSince.has(city)) {
    withoutAttackersSince.set(city, server.now);
    const isCrusade = !isNormal(city.id);
    // Crusades end at a fixed time.
    if (!isCrusade) city.until = endWithoutAttackers(city);
    sendCity(server, city);
  }

  const isDefended = lines.fightersOf(Party.DEFENCE).length > 0;
  const haveAttackersWon = isAttacked && !isDefended;
  if (haveAttackersWon || isWarOver(server, city, isAttacked)) endWar(server, city, haveAttackersWon);
}

/** Groups that have entered the battlefield count as fighting: leaving now would be a defeat. */
function markAsFighting(server: GameServer, city: City, { field: fighters }: Lines): void {
  for (const fighter of fighters) {
    const troop = city.troops.find(({ uid }) => uid === fighter.uid);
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

/** Whether the war ends now without a victory of the attackers. */
function isWarOver({ now }: GameServer, city: City, isAttacked: boolean): boolean {
  const isCrusade = !isNormal(city.id);
  // A war does not end by time while attackers are present, except a crusade (an attack planned for a fixed hour).
  if (isAttacked) return isCrusade && now >= city.until;
  // Against an NPC army the war continues while more armies follow the defeated one.
  if (city.army) return !city.army.more;
  return now >= Math.min(city.until, endWithoutAttackers(city));
}

/** When the war ends if no attackers come, in server seconds; -1 while attackers are present. */
export function endWithoutAttackers(city: City): number {
  const attackersLeftAt = withoutAttackersSince.get(city);
  if (attackersLeftAt === undefined) return -1;
  const since = Math.floor(attackersLeftAt);
  // `open` limits the time: otherwise friends of the owner could keep others away by one sham attack after another.
  const latestEnd = Math.max(city.open ?? Infinity, since + SECONDS_FOR_LAST_ATTACK);
  return Math.min(since + numberSetting(Setting.WAR_LOST_AFTER), latestEnd);
}

/** Pauses a war during a truce: players cannot send troops then, so no city may be lost. */
function pauseWar(server: GameServer, city: City): void {
  if (isPaused(server, city)) return;
  // Left from an earlier truce if the server was stopped when the war had to resume. That pause continues.
  const { pause: expiredPause } = city;
  const pausedSince = expiredPause?.since ?? Math.floor(server.now);
  // An owner who has lost his last defender just before the truce gets time to send new ones.
  const resumesAt = endOfTruce(server) + SECONDS_TO_MUSTER;
  city.pause = { since: pausedSince, until: resumesAt };
  linesOf(server, city).withdrawAll();
  markAsIdle(server, city);
  sendCity(server, city);
}

/** Resumes a paused war. Its deadlines move by the length of the pause. */
function resumeWar(server: GameServer, city: City, { since: pausedAt }: NonNullable<City['pause']>): void {
  const pauseSeconds = Math.floor(server.now) - pausedAt;
  city.until += pauseSeconds;
  if (city.open) city.open += pauseSeconds;
  const attackersLeftAt = withoutAttackersSince.get(city);
  if (attackersLeftAt !== undefined) withoutAttackersSince.set(city, attackersLeftAt + pauseSeconds);
  delete city.pause;
  sendCity(server, city);
}

// Groups leave the city

const isTroopOf = (player: Player, group: Group) => (troop: CityTroop) =>
  troop.player === player.uid && troop.group === group.uid;

/** The city that a player's group is in. Format of `place`: city, number of revivals, side. */
const cityOf = (server: GameServer, { place: [cityId] }: Group) => cityById(server, cityId);

onGroupState(HeroState.CITY_WAR, {
  leave: leaveWar,
  isBusy: (group, player, server) => !!cityOf(server, group)?.troops.some(isTroopOf(player, group)),
});

/** Called when a player's group leaves a city, during a war or at peace. */
function leaveWar(group: Group, player: Player, server: GameServer): void {
  const city = cityOf(server, group);
  const troop = city?.troops.find(isTroopOf(player, group));
  if (!city || !troop) return;
  const battlefield = battlefields.get(city);
  const fighter = battlefield?.fighters.find(({ uid }) => uid === troop.uid);
  if (fighter) battlefield!.leave(fighter);
  // If the group returns to this war, it must not have recovered.
  if (isAtWar(city)) rememberVeterans(city, player, group, troop, fighter);
  city.troops = city.troops.filter((one) => one !== troop);

  // The war ends soon if its last attacker has left it without any fight.
  const hasAttackers = city.troops.some(({ side }) => side === Side.ATTACK);
  const isFeint = troop.side === Side.ATTACK && !hasAttackers && !city.fought;
  // War was declared on a larger city, so its war waits for other attackers.
  if (isFeint && isSmall(city) && city.open) city.open = Math.floor(server.now);
  sendCity(server, city);
}

/** Sends a group home without counting it as a retreat from a fight. */
function sendGroupHome(server: GameServer, player: Player, group: Group): void {
  if (group.second === HeroCityWarState.COMBAT) group.second = HeroCityWarState.NORMAL;
  arriveHome(server, player, group);
}

/** Groups of a player who leaves his legion stop fighting for it. */
onMembers({
  left(server, _legion, player) {
    for (const city of everyCity(server)) {
      const ownTroops = city.troops.filter((troop) => troop.player === player.uid);
      if (!ownTroops.length) continue;
      for (const { group } of ownTroops) if (group) sendGroupHome(server, player, groupsOf(player).all[group]);
      city.troops = city.troops.filter((troop) => !ownTroops.includes(troop));
      sendCity(server, city);
    }
  },
});

// Beginning and end of a war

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
    removeBattlefield(city);
  },
  /** Reports the result of a war, and decides whether the new owner can hold the city and which groups stay in it. */
  ended(server, city, { attacker, previousOwner, won: haveAttackersWon, taken }) {
    const lines = linesOf(server, city);
    lines.endDuels();
    removeBattlefield(city);

    const conqueror = taken ? legionByUid(server, attacker) : null;
    const isCrusade = !isNormal(city.id);
    // A legion can keep a city only if it has room for the city and a road to it. The goals of crusades need neither.
    const canKeep = (legion: Legion) =>
      isCrusade || (hasRoomFor(server, legion, city) && hasRoadTo(server, legion, city));
    if (conqueror && !canKeep(conqueror)) changeOwner(server, city, NO_OWNER);

    // After a crusade the result names no owner. An NPC army that wins does not take the city, but the result names the
    // NPC legion.
    const owner = isCrusade ? NO_OWNER : city.owner;
    const isNpcVictory = haveAttackersWon && !attacker;
    const [atkCostNum, defCostNum] = lines.lost;
    sendToWatchers(server, city, 'ProtoCityWar_CityWarBroadWarEndReq', {
      result: Number(haveAttackersWon),
      atkCostNum,
      atkLeftNum: lines.fightersOf(Party.ATTACK).length,
      defCostNum,
      defLeftNum: lines.fightersOf(Party.DEFENCE).length,
      occupyId: isNpcVictory ? NPC_LEGION : owner,
    });
    forgetWatchers(server, city);
    sendWarReport(server, city);

    // Only an owner who has kept the city needs troops there: a new one is protected.
    if (hasNewHolder(server, city, previousOwner)) sendTroopsHome(server, city);
    else keepGarrison(server, city);
    // Each conquest makes the next attack harder, also if the conqueror had to give up the city.
    if (conqueror && !isCrusade) city.level = Math.min(cityRow(city.id).cityLvMax, city.level + 1);
    for (const uid of [attacker, previousOwner]) {
      const legion = legionByUid(server, uid);
      if (legion) sendLegionInfo(server, legion);
    }
  },
});

function removeBattlefield(city: City): void {
  battlefields.delete(city);
  withoutAttackersSince.delete(city);
}

/** Sends players' groups home from the city, all of them or only those in `troops`. */
function sendTroopsHome(server: GameServer, city: City, troops = city.troops): void {
  const ofGroups = troops.filter((troop) => troop.group);
  for (const troop of ofGroups) {
    const { player, group } = ownerOf(server, troop);
    if (group?.state === HeroState.CITY_WAR) sendGroupHome(server, player!, group);
    city.troops = city.troops.filter((one) => one !== troop);
  }
}

/**
 * After a war that has not changed the owner: keeps the undefeated groups of the owner's legion in the city and restores
 * their strength. All others return home.
 */
function keepGarrison(server: GameServer, city: City): void {
  // Without this check, players without a legion would count as members of the owner if the city has none.
  const isOwnedByLegion = !!legionByUid(server, city.owner);
  const garrison = isOwnedByLegion ? city.troops.filter((troop) => mayStay(server, city, troop)) : [];
  const others = city.troops.filter((troop) => !garrison.includes(troop));
  sendTroopsHome(server, city, others);
  for (const troop of garrison) {
    const { player, group } = ownerOf(server, troop);
    restoreStrength(troop, player!, group!);
    troop.side = Side.DEFENCE;
    // Format of `place`: city, number of revivals, side.
    const place = [city.id, 0, Side.DEFENCE];
    changeGroup(server, player!, group!, { second: HeroCityWarState.NORMAL, place, wounds: {} });
  }
}

/** Whether a troop may stay in the city after a war: an undefeated group of the owner's legion. */
function mayStay(server: GameServer, city: City, troop: CityTroop): boolean {
  const { player, group } = ownerOf(server, troop);
  const isOfOwner = !!player && membershipOf(player).legion === city.owner;
  if (!isOfOwner || !group || isDefeated(server, troop)) return false;
  // Automatic orders send their group back if necessary. `goesHome`: the player has cancelled them during the fight.
  return !group.auto && !group.goesHome;
}

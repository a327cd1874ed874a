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
import { type Fighter, isGuard, Lines, type Recruit } from './lines';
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
import {
  countDuel,
  DuelResult,
  forgetWatchers,
  sendWarReport,
  sendCounts,
  sendToWatchers,
  watchedCityIds,
} from './warReports';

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

/** Strength of the group's heroes as they are now, without wounds. */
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

/**
 * The condition in which the group's heroes left this war before; a fresh condition if none of them was in it. The
 * player may have formed a new group of heroes from several others, so the worst values of all heroes apply.
 */
function veteranOf({ veterans = {} }: City, { uid }: Player, { heroes: team }: Group): Veteran {
  const records = membersOf(team).flatMap((hero) => veterans[uid]?.[hero] ?? []);
  const revivals = records.map(({ revived }) => revived);
  // `left` is null in some worlds of older servers.
  const strengthShares = records.map(({ left }) => left ?? 1);
  // Victories tire a group, so the one with the most victories is the most tired one.
  const [mostTired] = records.flatMap(({ worn }) => worn ?? []).sort((a, b) => b.kills - a.kills);
  return { revived: Math.max(0, ...revivals), left: Math.min(1, ...strengthShares), worn: mostTired };
}

/**
 * Whether a hero of the group was defeated in this war, or left it during a fight. Such a group may not return to the
 * war.
 */
export const hasFallen = (city: City, player: Player, group: Group): boolean => !veteranOf(city, player, group).left;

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

/** The player and the group that a troop in a city belongs to. Only players' troops have a group. */
const ownerOf = (server: GameServer, troop: CityTroop) => {
  const player = server.playerByUid(troop.player);
  return { player, group: player && groupsOf(player).all[troop.group] };
};

/** Whether the troop is a player's group that was defeated. Such a group stays in the city until it is revived. */
const isDefeated = (server: GameServer, troop: CityTroop): boolean =>
  ownerOf(server, troop).group?.second === HeroCityWarState.DEAD;

/** The hero who leads a troop. Computer players and reserves have no group: the player's strongest hero leads them. */
function leaderOf({ player, group }: ReturnType<typeof ownerOf>) {
  const groupLeader = group && membersOf(group.heroes).flatMap((uid) => heroesOf(player!)[uid] ?? [])[0];
  return groupLeader ?? (player && heroesByPower(player)[0]?.hero);
}

/** How a group looks, for clients: "portrait:figure:troop type". Portrait and figure are those of its leader. */
const lookOf = (heroId: number, troopType: number) => `${heroId}:${heroId}:${troopType}`;

/** What the battlefield shows about a troop's player. */
const playerRecord = (server: GameServer, player: Player) => ({
  name: profileOf(player).name,
  legion: membershipOf(player).legion,
  frame: framesOf(player, server.now).worn,
  title: titleOf(player),
});

/** The look of a troop. A player's troop has a `leader` with soldiers, an NPC army only names its hero. */
function lookOfTroop({ hero: npcHero }: CityTroop, leader: ReturnType<typeof leaderOf>): string {
  if (leader) return lookOf(leader.id, leader.troop || GUARDS[0]);
  return lookOf(npcHero ?? GUARDS_LEADER, GUARDS[0]);
}

/** A troop of a player or of an NPC army, in the form in which it joins the city's battlefield. */
function recruitOf(server: GameServer, troop: CityTroop): Recruit {
  const { player, group } = ownerOf(server, troop);
  return {
    uid: troop.uid!,
    player: troop.player,
    ...(player ? playerRecord(server, player) : { name: troop.name ?? '', legion: 0, frame: 0 }),
    look: lookOfTroop(troop, leaderOf({ player, group })),
    // `power` is null in some worlds of older servers.
    power: troop.power || (group ? groupPower(player!, group) : 0),
    worn: troop.worn,
    party: troop.side === Side.ATTACK ? Party.ATTACK : Party.DEFENCE,
    // Groups with automatic orders bring their fatigue from other cities.
    tired: group?.auto?.cities?.tired,
  };
}

/** A guard of the city, whose strength grows with the city's level. `number` counts the guards from 0. */
function guardOf(city: City, number: number): Recruit {
  const { heroId, power_show: powerAtLowestLevel, cityLvMin: lowestLevel } = cityRow(city.id);
  const troopType = GUARDS[number % GUARDS.length];
  return {
    uid: FIRST_GUARD + number,
    name: row('ARMY', troopType)?.name ?? '',
    look: lookOf(heroId || GUARDS_LEADER, troopType),
    legion: 0,
    player: 0,
    frame: 0,
    power: (powerAtLowestLevel * city.level) / lowestLevel,
    party: Party.DEFENCE,
  };
}

/** Additional strength that a legion has from its skills in this war, as a share: 0.1 is 10 percent. */
const attackBonus = (city: City, legion: number): number => {
  const props = (city.skills?.[legion]?.props ?? []).map((prop) => prop.split('_'));
  // Shares are in hundredths of a percent: "atk_500_20".
  return props.reduce((sum, [key, share]) => sum + (key === 'atk' ? Number(share) / 10_000 : 0), 0);
};

type DuelWatcher = (server: GameServer, city: City, loser: Fighter, winner: Fighter) => void;
const duelWatchers: DuelWatcher[] = [];

/** Registers code that runs when one group has defeated another in a city war. */
export function onDuel(watcher: DuelWatcher): void {
  duelWatchers.push(watcher);
}

/** Returns the city's battlefield, after adding new troops and guards and removing those that have left. */
export function linesOf(server: GameServer, city: City): Lines {
  const lines = battlefields.get(city) ?? createLines(server, city);
  const ableTroops = city.troops.filter((troop) => !isDefeated(server, troop));
  for (const troop of ableTroops) troop.uid ??= nextNumber(server);
  const numbersBefore = new Set(lines.fighters.map(({ uid }) => uid));
  removeGoneTroops(lines, ableTroops);
  const newTroops = ableTroops.filter(({ uid }) => !numbersBefore.has(uid!));
  for (const troop of newTroops) lines.join(recruitOf(server, troop));
  addMissingGuards(city, lines, numbersBefore);
  lines.postGuards();
  return lines;
}

/** Removes players' groups from the battlefield that are not among the city's `troops` any more. */
function removeGoneTroops(lines: Lines, troops: CityTroop[]): void {
  const numbers = new Set(troops.map(({ uid }) => uid));
  const goneFighters = lines.fighters.filter(({ player, uid }) => player && !numbers.has(uid));
  for (const fighter of goneFighters) lines.leave(fighter);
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

/** Counts a player's victory over an NPC army. With equal victories, the earlier defender ranks higher (`since`). */
function countVictoryOverArmy({ now }: GameServer, army: NonNullable<City['army']>, winner: Fighter): void {
  army.defenders[winner.player] = (army.defenders[winner.player] ?? 0) + 1;
  (army.since ??= {})[winner.player] = now;
}

/** Applies the result of a duel between two groups. Returns the winner's reward. */
function applyDuel(server: GameServer, city: City, loser: Fighter, winner: Fighter): string {
  for (const watcher of duelWatchers) watcher(server, city, loser, winner);
  removeDefeated(server, city, loser);
  countDuel(city, winner, DuelResult.WON);
  countDuel(city, loser, DuelResult.LOST);
  // The best defenders against an NPC army get prizes.
  if (city.army && winner.player) countVictoryOverArmy(server, city.army, winner);
  storeCondition(server, city, winner);
  return rewardFor(server, winner);
}

/** Adds the guards that the city has regained since the last call. Each one gets the first number that is not taken. */
function addMissingGuards(city: City, lines: Lines, takenNumbers: ReadonlySet<number>): void {
  const guards = lines.fighters.filter(isGuard);
  for (let number = 0, missing = city.garrison - guards.length; missing > 0; number++) {
    if (takenNumbers.has(FIRST_GUARD + number)) continue;
    lines.join(guardOf(city, number));
    missing--;
  }
}

/** Lowers the level of the city and replaces its guards by weaker ones. */
export function lowerLevel(server: GameServer, city: City, levels: number): void {
  city.level -= levels;
  const lines = linesOf(server, city);
  for (const guard of lines.fighters.filter(isGuard)) lines.leave(guard);
  // Adds new guards, whose strength depends on the level.
  linesOf(server, city);
  sendCity(server, city);
}

/** Restores a group's full strength: when it is revived after a defeat, or when it stays in the city after the war. */
function restoreStrength(troop: CityTroop, player: Player, group: Group): void {
  delete troop.worn;
  troop.power = troop.whole = groupPower(player, group);
}

/** Removes a defeated group from the city: one of its guards, or a troop. */
function removeDefeated(server: GameServer, city: City, loser: Fighter): void {
  const troop = city.troops.find(({ uid }) => uid === loser.uid);
  if (troop) removeDefeatedTroop(server, city, troop);
  else city.garrison--;
  sendCity(server, city);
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
  if (!group.auto) notifyIfAllDefeated(server, city, player);
}

/** Notifies the player when the last of his groups in this city has been defeated. */
function notifyIfAllDefeated(server: GameServer, city: City, player: Player): void {
  const hasOthers = city.troops.some((troop) => troop.player === player.uid && !isDefeated(server, troop));
  if (hasOthers) return;
  const notice = { noticeId: ALL_DEFEATED_NOTICE, noticeParam: String(city.id), textParams: [cityRow(city.id).name] };
  changePlayer(server, player, (context) => context.push('ProtoChat_ChatPushNoticeReq', notice));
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

/** Rewards a player for defeating a group in a city war. Returns the reward, which clients show beside the winner. */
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

const isPaused = ({ now }: GameServer, { pause }: City): boolean => !!pause && pause.until > now;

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

/**
 * A war ends some time after its last attacker has gone. Starts that time, which players see, or cancels it when
 * attackers have come again.
 */
function updateTimeWithoutAttackers(server: GameServer, city: City, isAttacked: boolean): void {
  if (isAttacked) {
    withoutAttackersSince.delete(city);
    return;
  }
  const hasStarted = withoutAttackersSince.has(city);
  if (hasStarted) return;
  withoutAttackersSince.set(city, server.now);
  const isCrusade = !isNormal(city.id);
  // Crusades end at a fixed time.
  if (!isCrusade) city.until = endWithoutAttackers(city);
  sendCity(server, city);
}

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
  updateTimeWithoutAttackers(server, city, isAttacked);
  const isDefended = lines.fightersOf(Party.DEFENCE).length > 0;
  const haveAttackersWon = isAttacked && !isDefended;
  if (haveAttackersWon || isWarOver(server, city, isAttacked)) endWar(server, city, haveAttackersWon);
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
  // Without the limit `open`, friends of the owner could keep others away by one sham attack after another.
  const latestEnd = Math.max(city.open ?? Infinity, since + SECONDS_FOR_LAST_ATTACK);
  return Math.min(since + numberSetting(Setting.WAR_LOST_AFTER), latestEnd);
}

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

const isTroopOf = (player: Player, group: Group) => (troop: CityTroop) =>
  troop.player === player.uid && troop.group === group.uid;

/** The city that a player's group is in. Format of `place`: city, number of revivals, side. */
const cityOf = (server: GameServer, { place: [cityId] }: Group) => cityById(server, cityId);

/** How often a group was revived in the present war. */
const revivalsOf = ({ place: [, revivals] }: Group) => revivals;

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
  if (troop.side === Side.ATTACK) endUnfoughtWarSoon(server, city);
  sendCity(server, city);
}

/** Lets a war end soon if its last attacker has left it without any fight. */
function endUnfoughtWarSoon({ now }: GameServer, city: City): void {
  const hasAttackers = city.troops.some(({ side }) => side === Side.ATTACK);
  const isFeint = !hasAttackers && !city.fought;
  // War was declared on a larger city, so its war waits for other attackers.
  if (isFeint && isSmall(city) && city.open) city.open = Math.floor(now);
}

/** Share of its strength with which a group leaves a war: 0 if it leaves during a fight, which counts as a defeat. */
function shareAtRetreat(player: Player, group: Group, troop: CityTroop, fighter: Fighter | undefined): number {
  if (group.second !== HeroCityWarState.NORMAL) return 0;
  const strength = fighter?.left ?? troop.worn?.left ?? troop.power;
  // Compare with the strength at arrival too: a player could take off equipment before the retreat to hide the losses.
  const fullPower = Math.max(1, groupPower(player, group), troop.whole ?? 0);
  return Math.min(1, strength / fullPower);
}

/** Victories and fatigue with which a group leaves a war. Undefined if it is not tired. */
function fatigueAtRetreat(troop: CityTroop, fighter: Fighter | undefined): Veteran['worn'] {
  // A group that is not on the battlefield may have fought there before a restart: `worn` is its saved condition.
  const { kills, cz } = fighter ?? troop.worn ?? {};
  return kills && cz ? { kills, cz } : undefined;
}

/**
 * Saves the condition of a group that leaves a war for each of its heroes. If one of them returns to this war, his group
 * is in this condition again, see `veteranOf`.
 */
function rememberVeterans(
  city: City,
  player: Player,
  group: Group,
  troop: CityTroop,
  fighter: Fighter | undefined,
): void {
  const strengthShare = shareAtRetreat(player, group, troop, fighter);
  const fatigue = fatigueAtRetreat(troop, fighter);
  const isDefender = troop.side === Side.DEFENCE;
  const veterans = ((city.veterans ??= {})[player.uid] ??= {});
  for (const hero of membersOf(group.heroes))
    veterans[hero] = {
      revived: revivalsOf(group),
      left: strengthShare,
      ...(fatigue && { worn: { ...fatigue } }),
      ...(isDefender && { defended: true }),
    };
}

onGroupState(HeroState.CITY_WAR, {
  leave: leaveWar,
  isBusy: (group, player, server) => !!cityOf(server, group)?.troops.some(isTroopOf(player, group)),
});

/** Sends a group home without counting it as a retreat from a fight. */
function sendGroupHome(server: GameServer, player: Player, group: Group): void {
  if (group.second === HeroCityWarState.COMBAT) group.second = HeroCityWarState.NORMAL;
  arriveHome(server, player, group);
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

/** Whether a legion can keep a city that it has taken: it needs room for the city and a road to it. */
const canKeep = (server: GameServer, legion: Legion, city: City): boolean =>
  // The targets of crusades need neither.
  !isNormal(city.id) || (hasRoomFor(server, legion, city) && hasRoadTo(server, legion, city));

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

const NO_OWNER = 0;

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
  ended(server, city, { attacker, previousOwner, won, taken }) {
    const lines = linesOf(server, city);
    lines.endDuels();
    removeBattlefield(city);
    const conqueror = taken ? legionByUid(server, attacker) : null;
    if (conqueror && !canKeep(server, conqueror, city)) changeOwner(server, city, NO_OWNER);
    sendResult(server, city, lines, { won, isNpcAttack: !attacker });
    sendWarReport(server, city);
    // Only an owner who has kept the city needs troops there: a new one is protected.
    if (hasNewHolder(server, city, previousOwner)) sendTroopsHome(server, city);
    else keepGarrison(server, city);
    // The level also rises if the conqueror had to give up the city.
    if (conqueror) raiseLevel(city);
    for (const uid of [attacker, previousOwner]) {
      const legion = legionByUid(server, uid);
      if (legion) sendLegionInfo(server, legion);
    }
  },
});

/** Each conquest of a city raises its level, which makes the next attack harder. */
function raiseLevel(city: City): void {
  if (isNormal(city.id)) city.level = Math.min(cityRow(city.id).cityLvMax, city.level + 1);
}

function removeBattlefield(city: City): void {
  battlefields.delete(city);
  withoutAttackersSince.delete(city);
}

/** Sends the result of a war and the losses of both sides to the players who watch it. `won`: the attackers have won. */
function sendResult(
  server: GameServer,
  city: City,
  lines: Lines,
  { won, isNpcAttack }: { won: boolean; isNpcAttack: boolean },
): void {
  const [atkCostNum, defCostNum] = lines.lost;
  const isCrusade = !isNormal(city.id);
  // After a crusade the result names no owner.
  const owner = isCrusade ? NO_OWNER : city.owner;
  // An NPC army that wins does not take the city, but the result names the NPC legion.
  const shownOwner = won && isNpcAttack ? NPC_LEGION : owner;
  sendToWatchers(server, city, 'ProtoCityWar_CityWarBroadWarEndReq', {
    result: Number(won),
    atkCostNum,
    atkLeftNum: lines.fightersOf(Party.ATTACK).length,
    defCostNum,
    defLeftNum: lines.fightersOf(Party.DEFENCE).length,
    occupyId: shownOwner,
  });
  forgetWatchers(server, city);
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

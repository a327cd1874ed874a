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
import { countKills } from '../tasks/tasks';
import { endOfTruce } from './truce';
import { hasRoadTo, hasRoomFor, isInTruce } from './warRules';
import { count, endWatch, sendWarReport, sendCounts, tellWatchers, watched } from './warReports';

// The battles for cities: who takes part, and how they end.

/** Troops of the guards, in turn. */
const GUARDS = [101, 102, 103];
const GUARDS_LEADER = 1007;
/** No group bears such a number. */
const FIRST_GUARD = 1_000_000_000;
/** How many a beaten group counts for. */
const SOLDIERS = 100;
const IN_CITY_WARS = 1;
/** Before a war goes on that has rested, both sides may send troops for so long. */
const TO_MUSTER = MINUTE;
/** However long a war has gone on, attackers who have lost their last group may send the next one for so long. */
const LAST_CHANCE = MINUTE;
/** The card at the top of the screen that leads to the war. */
const ALL_FALLEN = 1010;

const battles = new WeakMap<City, Lines>();
const quietSince = new WeakMap<City, number>();

const groupPower = (player: Player, { heroes: team }: Group) =>
  powerOf(
    player,
    membersOf(team).flatMap((uid) => heroesOf(player)[uid] ?? []),
  );

/** The first who attack a small city begin its war. */
export function joinWar(server: GameServer, city: City, legion: Legion, troop: CityTroop): void {
  city.troops.push(troop);
  if (troop.side === Side.ATTACK && city.state === CityState.PEACE) beginWar(server, city, legion.uid, troop.player);
  else sendCity(server, city);
}

/** Numbers by which all who watch know a troop. */
const nextNumber = (server: GameServer) => ++server.world.slice('cityWars', () => ({ made: 0 })).made;

/** What a team has been through in this war, if it was called back from it. */
function pastOf({ veterans = {} }: City, { uid }: Player, { heroes: team }: Group): Veteran {
  const past = membersOf(team).flatMap((hero) => veterans[uid]?.[hero] ?? []);
  return {
    revived: Math.max(0, ...past.map(({ revived }) => revived)),
    left: Math.min(1, ...past.map(({ left }) => left ?? 1)),
    // A team is as tired as its most tired hero, whoever is with him now.
    worn: past.flatMap(({ worn }) => worn ?? []).sort((a, b) => b.kills - a.kills)[0],
  };
}

/** Whoever fell in a war, or left while he fought, does not come back to it. */
export const hasFallen = (city: City, player: Player, group: Group): boolean => !pastOf(city, player, group).left;

export function sendTo(
  server: GameServer,
  city: City,
  legion: Legion,
  player: Player,
  group: Group,
  side: Side,
): CityTroop {
  const { revived, left, worn } = pastOf(city, player, group);
  const whole = groupPower(player, group);
  const power = whole * left;
  const troop = {
    player: player.uid,
    group: group.uid,
    side,
    power,
    whole,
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
        for (const watcher of duelWatchers) watcher(server, city, loser, winner);
        beaten(server, city, loser);
        count(city, winner, 0);
        count(city, loser, 1);
        if (city.army && winner.player) {
          city.army.defenders[winner.player] = (city.army.defenders[winner.player] ?? 0) + 1;
          (city.army.since ??= {})[winner.player] = server.now;
        }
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

/** Weaker guards take the places of the old ones. */
export function lowerLevel(server: GameServer, city: City, levels: number): void {
  city.level -= levels;
  const lines = linesOf(server, city);
  for (const one of lines.of(Party.DEFENCE)) if (!one.type) lines.leave(one);
  linesOf(server, city);
  sendCity(server, city);
}

/** A team has its full strength again when it is revived, and when a war is over whose city it guards. */
function recover(troop: CityTroop, player: Player, group: Group): void {
  delete troop.worn;
  troop.power = troop.whole = groupPower(player, group);
}

/** Players' groups stay where they fell until they are revived or called home. */
function beaten(server: GameServer, city: City, loser: Fighter): void {
  const troop = city.troops.find(({ uid }) => uid === loser.uid);
  const { player, group } = troop ? ownerOf(server, troop) : { player: null, group: null };
  if (group) {
    changeGroup(server, player!, group, { second: HeroCityWarState.DEAD });
    recover(troop!, player!, group);
    // Those who go on by themselves look after themselves.
    if (!group.auto) mourn(server, city, player!);
  } else if (troop) city.troops = city.troops.filter((one) => one !== troop);
  else city.garrison--;
  sendCity(server, city);
}

/** Wherever he is, he is told when nobody of his is left there. */
function mourn(server: GameServer, city: City, player: Player): void {
  const isLeft = city.troops.some(
    (troop) => troop.player === player.uid && ownerOf(server, troop).group?.second !== HeroCityWarState.DEAD,
  );
  if (isLeft) return;
  const card = { noticeId: ALL_FALLEN, noticeParam: String(city.id), textParams: [cityRow(city.id).name] };
  changePlayer(server, player, (context) => context.push('ProtoChat_ChatPushNoticeReq', card));
}

/** Also over a restart. Groups that go on by themselves take their fatigue along to other cities. */
function remember(server: GameServer, city: City, { uid, left, kills, cz }: Fighter): void {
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
    countKills(context, IN_CITY_WARS, SOLDIERS);
    if (!isComputerPlayer(player.uid)) give(context, reward);
  });
  return reward;
}

/** Whoever has come onto the field fights. */
function showPlaces(server: GameServer, city: City, { field }: Lines): void {
  for (const { uid } of field) {
    const troop = city.troops.find((one) => one.uid === uid);
    const { player, group } = troop ? ownerOf(server, troop) : { player: null, group: null };
    if (group?.second === HeroCityWarState.NORMAL)
      changeGroup(server, player!, group, { second: HeroCityWarState.COMBAT, fightsSince: server.now });
  }
}

/** Whoever has nobody to fight with may be called home and come back. */
function standDown(server: GameServer, city: City): void {
  for (const troop of city.troops) {
    const { player, group } = ownerOf(server, troop);
    if (group?.second === HeroCityWarState.COMBAT)
      changeGroup(server, player!, group, { second: HeroCityWarState.NORMAL });
  }
}

const isPaused = ({ now }: GameServer, { pause }: City): boolean => !!pause && pause.until > now;

/** While nobody may send troops, nobody loses a city. */
function rest(server: GameServer, city: City): void {
  if (isPaused(server, city)) return;
  // Its holder may have lost his last defender just before. And the server may have slept from one rest to the next.
  const until = endOfTruce(server) + TO_MUSTER;
  city.pause = { since: city.pause?.since ?? Math.floor(server.now), until };
  linesOf(server, city).fallBack();
  standDown(server, city);
  sendCity(server, city);
}

/** With its time as it stood. */
function goOn(server: GameServer, city: City, { since }: NonNullable<City['pause']>): void {
  const rested = Math.floor(server.now) - since;
  city.until += rested;
  if (city.open) city.open += rested;
  const quiet = quietSince.get(city);
  if (quiet !== undefined) quietSince.set(city, quiet + rested);
  delete city.pause;
  sendCity(server, city);
}

function fight(server: GameServer, city: City): void {
  if (city.pause) goOn(server, city, city.pause);
  const lines = linesOf(server, city);
  lines.step(server.now);
  const isAttacked = lines.of(Party.ATTACK).length > 0;
  if (isAttacked) showPlaces(server, city, lines);
  else standDown(server, city);
  sendCounts(server, city, lines);
  if (isAttacked) quietSince.delete(city);
  else if (!quietSince.has(city)) {
    quietSince.set(city, server.now);
    if (isNormal(city.id)) city.until = endOfQuiet(city);
    sendCity(server, city);
  }
  if (isAttacked && !lines.of(Party.DEFENCE).length) endWar(server, city, true);
  else if (isOver(server, city, isAttacked)) endWar(server, city, false);
}

function isOver({ now }: GameServer, city: City, isAttacked: boolean): boolean {
  // Nobody loses by the clock while he still fights, but crusades have their hour.
  if (isAttacked) return !isNormal(city.id) && now >= city.until;
  return city.army ? !city.army.more : now >= Math.min(city.until, endOfQuiet(city));
}

/** When the war is over if no attackers come; -1 while there are some. */
export function endOfQuiet(city: City): number {
  const quiet = quietSince.get(city);
  if (quiet === undefined) return -1;
  const since = Math.floor(quiet);
  // Or friends of its holder could keep everybody else away with one feint after the other.
  const last = Math.max(city.open ?? Infinity, since + LAST_CHANCE);
  return Math.min(since + numberSetting(Setting.WAR_LOST_AFTER), last);
}

everySecond(function* (server) {
  const looked = new Set([...server.everyone].map(({ player }) => player && watched.get(player)));
  for (const { id } of everyCity(server)) {
    const city = cityById(server, id)!;
    if (isAtWar(city) && !isInTruce(server, city) && !isPaused(server, city)) {
      tryStep(server, () => fight(server, city));
      yield;
      continue;
    }
    const template = cityRow(city.id);
    const pace = Math.round(recoveryTime(template, city.owner) / 1000);
    if (isAtWar(city)) tryStep(server, () => rest(server, city));
    else if (city.garrison < template.defNum && Math.floor(server.now) % pace === 0) city.garrison++;
    if (looked.has(city.id)) sendCounts(server, city, linesOf(server, city));
  }
});

const isOf = (player: Player, group: Group) => (troop: CityTroop) =>
  troop.player === player.uid && troop.group === group.uid;

function leaveWar(group: Group, player: Player, server: GameServer): void {
  const city = cityById(server, group.place[0]);
  const troop = city?.troops.find(isOf(player, group));
  if (!city || !troop) return;
  const lines = battles.get(city);
  const fighter = lines?.all.find(({ uid }) => uid === troop.uid);
  if (fighter) lines!.leave(fighter);
  if (isAtWar(city)) {
    const strength = fighter?.left ?? troop.worn?.left ?? troop.power;
    // A player who takes off his equipment before he withdraws would otherwise seem to have lost nothing.
    const whole = Math.max(1, groupPower(player, group), troop.whole ?? 0);
    // Whoever leaves the field while he fights has fallen for this war.
    const left = group.second === HeroCityWarState.NORMAL ? Math.min(1, strength / whole) : 0;
    const { kills, cz } = fighter ?? troop.worn ?? {};
    const own = ((city.veterans ??= {})[player.uid] ??= {});
    for (const hero of membersOf(group.heroes))
      own[hero] = {
        revived: group.place[1],
        left,
        ...(kills && cz && { worn: { kills, cz } }),
        ...(troop.side === Side.DEFENCE && { defended: true }),
      };
  }
  city.troops = city.troops.filter((one) => one !== troop);
  // Without a fight a war is over soon when its last attacker leaves; one that was declared waits for others.
  const isFeint = troop.side === Side.ATTACK && !city.fought && !city.troops.some(({ side }) => side === Side.ATTACK);
  if (isFeint && city.open && isSmall(city)) city.open = Math.floor(server.now);
  sendCity(server, city);
}

onGroupState(HeroState.CITY_WAR, {
  leave: leaveWar,
  isBusy: (group, player, server) => !!cityById(server, group.place[0])?.troops.some(isOf(player, group)),
});

/** For whoever is sent home: he has not fled from a fight. */
function release(server: GameServer, player: Player, group: Group): void {
  if (group.second === HeroCityWarState.COMBAT) group.second = HeroCityWarState.NORMAL;
  arriveHome(server, player, group);
}

function sendTroopsHome(server: GameServer, city: City, troops = city.troops): void {
  for (const troop of troops.filter((one) => one.group)) {
    const { player, group } = ownerOf(server, troop);
    if (group?.state === HeroState.CITY_WAR) release(server, player!, group);
    city.troops = city.troops.filter((one) => one !== troop);
  }
}

/** The unbeaten groups of its holder's legion stay and rest. Those who go on by themselves find their way back. */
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
    recover(troop, player!, group!);
    troop.side = Side.DEFENCE;
    const place = [city.id, 0, Side.DEFENCE];
    changeGroup(server, player!, group!, { second: HeroCityWarState.NORMAL, place, wounds: {} });
  }
}

onCity({
  /** Whoever has come to help against an army of the land leaves wars of legions to them. */
  began(server, city) {
    if (!city.attacker) return;
    for (const troop of [...city.troops]) {
      const { player, group } = ownerOf(server, troop);
      const isHelper = troop.side === Side.DEFENCE && !!player && membershipOf(player).legion !== city.owner;
      if (isHelper && group?.state === HeroState.CITY_WAR) release(server, player, group);
    }
  },
  cleared(server, city) {
    sendTroopsHome(server, city);
    battles.delete(city);
    quietSince.delete(city);
  },
  ended(server, city, { attacker, before, won, taken }) {
    const lines = linesOf(server, city);
    lines.decide();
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
      // Their city stays with the defenders, but they read who has overrun it. Crusades free a city for everybody.
      occupyId: won && !attacker ? NPC_LEGION : isNormal(city.id) ? city.owner : 0,
    });
    endWatch(server, city);
    sendWarReport(server, city);
    // Nobody attacks a new holder for a while; others need their troops there.
    if (hasNewHolder(server, city, before)) sendTroopsHome(server, city);
    else keepGarrison(server, city);
    // The next attackers will find it harder.
    if (winner && isNormal(city.id)) city.level = Math.min(cityRow(city.id).cityLvMax, city.level + 1);
    for (const uid of [attacker, before]) {
      const legion = legionByUid(server, uid);
      if (legion) sendLegionInfo(server, legion);
    }
  },
});

/** Nobody fights on for a legion that he has left. */
onMembers({
  left(server, _legion, player) {
    for (const city of everyCity(server)) {
      const own = city.troops.filter((troop) => troop.player === player.uid);
      for (const { group } of own) if (group) release(server, player, groupsOf(player).all[group]);
      if (!own.length) continue;
      city.troops = city.troops.filter((troop) => !own.includes(troop));
      sendCity(server, city);
    }
  },
});

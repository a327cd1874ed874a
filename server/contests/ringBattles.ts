import { countVictory, isTiringAttack } from './ringVictories';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleSetup, HeroBattleInfo } from '../../src/battle/sim/types';
import { BattleType } from '../../src/core/BattleType';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import { fatigue } from '../../src/pvp/limitArena/limitArenaRules';
import { heroesInTeam } from '../battle/contestants';
import { keepApart, MOST_KEPT_APART } from '../battle/battleReports';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { profileOf } from '../player/profile';
import { strengthen } from '../battle/strengthen';
import { numberSetting, row, setting } from '../core/tables';
import { existingPlayer } from '../core/Player';
import { healthLeft, woundHeroes } from '../battle/wounds';
import { duelOf } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';
import { RINGS, type Holder, type Walker, contestOf, healthOf } from './ringContest';
import { teamTimes, restTeam, setTeamTimes, sendTo } from './ringTeams';
import { sendRing, walkerRecord } from './ringRecords';

// Battles for the rings. A team that arrives at a ring takes it or fights for it (`arrive`). The holder becomes tired
// with time and with each attack. Victories bring points, but few or none over much weaker players, who may have lost
// on purpose.

// Ways to the rings

/** Points of the map where teams set out. */
const ORIGINS = ['D', 'E'];

/** Sends a team on its way to a ring, and shows it to all players. */
export function startWalk(server: GameServer, order: Omit<Walker, 'from' | 'end'>): void {
  const walker = {
    ...order,
    from: ORIGINS[order.uid % ORIGINS.length],
    end: server.now + numberSetting(Setting.LIMIT_ARENA_TRIP),
  };
  contestOf(server).walkers.push(walker);
  server.pushToAll('ProtoActivity_ActArenaTargetUpReq', { atkGroupList: [walkerRecord(server, walker)] });
}

/** The holder of a ring leaves it, and his team rests. */
export function leaveRing(server: GameServer, ring: string): void {
  const { berths: holders } = contestOf(server);
  restTeam(server, holders[ring]!);
  holders[ring] = undefined;
  sendRing(server, ring);
}

/** A team reaches its ring (a place to be held). It takes a free ring at once, and fights for one that is held. */
export function arrive(server: GameServer, attacker: Walker): void {
  const { berths: holders } = contestOf(server);
  const { uid, team, heroes, target: ring } = attacker;
  const holder = holders[ring];
  const isHeldByOwnTeam = holder?.uid === uid;
  if (isHeldByOwnTeam) {
    // Another team of the player has arrived earlier. This one rests, as after a defeat.
    restTeam(server, attacker);
    return;
  }

  const { isWon, attackPoints, defencePoints } = fightForRing(server, attacker, holder);
  if (isWon) {
    if (holder) restTeam(server, holder);
    holders[ring] = { uid, team, heroes, since: server.now, wins: 0, health: {} };
    // Shows the winner since when his team holds the ring.
    setTeamTimes(server, attacker, teamTimes({ stay: server.now }));
  } else restTeam(server, attacker);
  if (attackPoints) addPoints(server, uid, attackPoints);
  if (holder && defencePoints) addPoints(server, holder.uid, defencePoints);
  // "ring,attacker,his points,holder,his points"
  const attackText = [ring, uid, attackPoints, holder?.uid ?? 0, defencePoints].join();
  sendRing(server, ring, attackText);

  // A player may hold only one ring, so he leaves the one that he held before. This comes last: his client shows the
  // message about the change only while it still knows his other ring.
  const otherRing = isWon && RINGS.find((name) => name !== ring && holders[name]?.uid === uid);
  if (otherRing) leaveRing(server, otherRing);
}

// Battles

const { COMBAT_TYPE_LIMIT_ARENA: BATTLE } = BattleType;

const ATTACK_POINTS = 20;
const DEFENCE_POINTS = 10;

/**
 * A team attacks the holder of a ring, or takes a free one. Returns the points that attacker and holder get; the
 * loser's are 0. A victory over a weaker opponent may bring fewer points (see `countVictory`).
 */
function fightForRing(server: GameServer, attacker: Walker, holder: Holder | undefined) {
  if (!holder) return { isWon: true, attackPoints: ATTACK_POINTS, defencePoints: 0 };
  const { isWon, setup } = simulateAttack(server, attacker, holder);
  if (isWon) {
    const share = countVictory(server, attacker, holder);
    return { isWon, attackPoints: Math.round(ATTACK_POINTS * share), defencePoints: 0 };
  }

  // Attacks of players who are much too weak do not tire the holder: friends could tire him on purpose.
  const isTiring = isTiringAttack(server, attacker, holder);
  const share = countVictory(server, holder, attacker, { isTiring });
  holder.wins++;
  if (!isTiring) holder.easyWins = (holder.easyWins ?? 0) + 1;
  logDefence(server, holder, attacker, setup);
  return { isWon, attackPoints: 0, defencePoints: Math.round(DEFENCE_POINTS * share) };
}

/** Damage that a holder loses for each point of fatigue, in ten-thousandths. */
const DAMAGE_LOSS = 100;
/** Share of his damage that even the most tired holder does. */
const LEAST_DAMAGE_SHARE = 0.2;

/**
 * Simulates an attack on a ring. The holder's heroes fight with a bonus and with the wounds of earlier attacks, and
 * keep the new wounds for the next one.
 */
function simulateAttack(server: GameServer, attacker: Walker, holder: Holder): { isWon: boolean; setup: BattleSetup } {
  const [attackingPlayer, holdingPlayer] = [attacker, holder].map(({ uid }) => existingPlayer(server, uid));
  const setup = duelOf(attackingPlayer, attacker.heroes, holdingPlayer, holder.heroes, BATTLE);

  const healthBefore = ({ heroUid }: HeroBattleInfo) => healthOf(holder, heroUid!);
  // Heroes who fell in an earlier attack cannot fight.
  setup.defInfos = setup.defInfos.filter(({ heroInfo }) => healthBefore(heroInfo) > 0);
  strengthen(setup.defInfos, readProps(row('HBUFF', setting(Setting.HOLDER_BONUS))?.prop));
  for (const { heroInfo } of setup.defInfos) woundHeroes(heroInfo, healthBefore(heroInfo));

  // The holder becomes tired with time and with each tiring attack. The more tired he is, the less damage his heroes
  // do.
  const { wins, easyWins = 0, since } = holder;
  const fatiguePerWin = numberSetting(Setting.FATIGUE_PER_WIN);
  const tiringAttacks = wins - easyWins;
  const fatiguePoints = fatigue(tiringAttacks, fatiguePerWin, server.now - since, setting(Setting.FATIGUE_SPANS));
  const damageShare = Math.max(LEAST_DAMAGE_SHARE, 1 - (fatiguePoints * DAMAGE_LOSS) / 10_000);
  for (const side of setup.defBaseArr) side.dmgRate = Math.round(10_000 * damageShare);

  const { star, data } = simulateBattle(setup);
  for (const { heroInfo } of setup.defInfos)
    holder.health[heroInfo.heroUid!] = healthLeft(data.defArr, BattleConfig.UNIT_TYPE_HERO, heroInfo.defId);
  return { isWon: star > 0, setup };
}

/**
 * Log entries per ring (a place for which teams fight). Each entry needs a saved battle for its replay, so there are no
 * more entries than saved battles.
 */
const MAX_LOG_ENTRIES = MOST_KEPT_APART;

/** Adds an attack that the holder has won to the log of his ring, as "holder,attacker,health left,replay". */
function logDefence(server: GameServer, holder: Holder, { uid, target: ring }: Walker, setup: BattleSetup): void {
  const names = [holder.uid, uid].map((fighter) => profileOf(existingPlayer(server, fighter)).name);
  const heroes = heroesInTeam(existingPlayer(server, holder.uid), holder.heroes);
  const totalHealth = heroes.reduce((sum, hero) => sum + healthOf(holder, hero.uid), 0);
  const replay = keepApart(server, `Ring${ring}`, setup);
  const log = (contestOf(server).logs[ring] ??= []);
  log.push([...names, totalHealth, replay].join());
  log.splice(0, log.length - MAX_LOG_ENTRIES);
}

/** Gives points to a player, and sends him his new sum. */
export function addPoints(server: GameServer, uid: number, points: number): void {
  const contest = contestOf(server);
  contest.points[uid] = (contest.points[uid] ?? 0) + points;
  (contest.since ??= {})[uid] = server.now;
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (player) sendTo(server, player, 'ProtoActivity_ActArenaMyPointUpReq', { point: contest.points[uid] });
}

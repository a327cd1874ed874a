import { fighterOf, unclaimedPrizes, TYPE, currentInvasion } from './invasion';
import { Text } from '../../src/core/texts';
import { heroesInTeam } from '../battle/contestants';
import { sellOnlyIf } from '../modes/attempts';
import type { Context } from '../core/Context';
import { nextDay } from '../core/daily';
import { portraitOf } from '../player/frames';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import { legionOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { rankScores } from '../core/ranked';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { teamOf } from '../heroes/teams';
import './invasionBattles';

// The demon army, which all players fight together. Each day another army appears.
//
// The course of a day: the first call of `currentInvasion` creates the army. Players and computer players fight it, and
// `addDamage` subtracts their damage from its health. Players claim prizes for their best battle; `fighterOf` mails the
// unclaimed ones on the next day.

const RANKS_SHOWN = 50;
const SECONDS_BETWEEN_UPDATES = 5;

sellOnlyIf(TYPE, (context) => {
  const { hurt, life } = currentInvasion(context.server);
  // Refuse the purchase if the player's team must rest until the day ends: he could not use the bought attempt.
  need(hurt < life && fighterOf(context).nextAt < nextDay(context.now), Text.IS_OVER);
});

// State, ranking and rewards for clients

/** State of the army and of the player's own battles, for his client. */
function invasionInfo(server: GameServer, player: Player) {
  const { hurt, life } = currentInvasion(server);
  const { best, taken, nextAt } = fighterOf({ server, player, now: server.now });
  return {
    addUpDamage: Math.min(hurt, life),
    sumHp: life,
    maxDamage: best,
    receiveReward: taken.join(),
    nextBattleTime: nextAt * 1000,
  };
}

on('ProtoWorldBoss_DemonArmyTrialInfoReq', (_request, { server, player }) => invasionInfo(server, player));

on('ProtoWorldBoss_DemonArmyTrialRankReq', (_request, { server, player }) => {
  const { results } = currentInvasion(server);
  const entries = Object.entries(results);
  const order = rankScores(
    Object.fromEntries(entries.map(([uid, { damage }]) => [uid, damage])),
    Object.fromEntries(entries.map(([uid, { time }]) => [uid, time])),
  );
  return {
    demonArmyRank: order
      .map(([uid, damage], i) => ({ uid, damage, rank: i + 1 }))
      .filter(({ uid, rank }) => rank <= RANKS_SHOWN || uid === player.uid)
      .flatMap(({ uid, damage, rank }) => {
        const fighter = server.playerByUid(uid);
        if (!fighter) return [];
        return fighter.read(() => ({
          playerUid: uid,
          name: profileOf(fighter).name,
          icon: profileOf(fighter).icon,
          damage,
          rank,
          battleTime: results[uid].time,
          factionUid: legionOf({ server, player: fighter })?.uid ?? 0,
          headFrame: portraitOf(fighter, server.now),
          battleHero: heroesInTeam(fighter, teamOf(fighter, TYPE))
            .map(({ id }) => id)
            .join(),
        }));
      }),
  };
});

on('ProtoWorldBoss_DemonArmyTrialRewardReq', ({ id }, context) => {
  const { level } = currentInvasion(context.server);
  const fighter = fighterOf(context);
  const prize = unclaimedPrizes(fighter, level).find((candidate) => candidate.id === id);
  need(prize);
  fighter.taken.push(id);
  give(context, prize.reward);
  return { reward: prize.reward };
});

// Updates for players who have the army's window open

const watching = new WeakSet<Player>();
const stopWatching = ({ player }: Context) => void watching.delete(player);
on('ProtoWorldBoss_DemonArmyTrialGetIntoReq', (_request, { player }) => void watching.add(player));
on('ProtoWorldBoss_DemonArmyTrialSignOutReq', (_request, context) => stopWatching(context));
onPlayerOffline(stopWatching);

const lastSentHealth = new WeakMap<GameServer, number>();

everySecond((server) => {
  const { life, hurt } = currentInvasion(server);
  if (Math.floor(server.now) % SECONDS_BETWEEN_UPDATES || lastSentHealth.get(server) === life - hurt) return;
  lastSentHealth.set(server, life - hurt);
  for (const connection of server.everyone)
    if (connection.player && watching.has(connection.player))
      connection.push('ProtoWorldBoss_DemonArmyTrialInfoReq', invasionInfo(server, connection.player));
});

import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import { type Legion, legionByUid, needLegion } from './legions';
import { sendToLegion } from './legionMessages';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import {
  bosses,
  lostShareOfLife,
  rankedLegions,
  boxesToEmpty,
  emptyBoxes,
  huntsOfWeek,
  emptiedBoxesOf,
  huntOf,
  canBeFought,
} from './legionBossHunt';

// The bosses of a week, which a legion beats one after the other. Each member attacks the current boss with his own
// team (`legionBossAttacks`). With the boss's health, his reward boxes open. This file has the window of the bosses.

/** `type` of a request that claims all reward boxes that are open. */
const ALL_OPEN_BOXES = 2;
const SHOWN_LEGIONS = 50;

// Messages to members

/** What the window of the bosses shows: all bosses, the progress against the current one, and the boxes. */
function bossInfo({ server, player }: Context, legion: Legion) {
  const hunt = huntOf(server, legion);
  const emptied = emptiedBoxesOf(server, player.uid);
  return {
    instId: hunt.boss,
    // "boss_box,box:boss_box"
    reward: Object.entries(emptied)
      .map(([boss, boxes]) => `${boss}_${boxes.join(',')}`)
      .join(':'),
    // How much of the boss's life the legion has taken, from 0 to 1.
    ratio: lostShareOfLife(hunt),
    bossInstanceData: bosses().map(({ name, heroId, drop }, instanceId) => ({
      instanceId,
      name,
      leader: heroId,
      dropItem: drop,
    })),
    battle: canBeFought(hunt),
    clearanceTimes: hunt.killed,
  };
}

/** Players who have the window of the bosses open. */
const playersWithOpenWindow = new WeakSet<Player>();

/** Sends the new state after an attack. Without `toAll` only members who have the window of the bosses open get it. */
export function sendBossInfo(server: GameServer, legion: Legion, { toAll }: { toAll: boolean }): void {
  sendToLegion(server, legion, (context) => {
    if (toAll || playersWithOpenWindow.has(context.player))
      context.push('ProtoFactionBoss_FactionBossGetMainInfoReq', bossInfo(context, legion));
  });
}

on('ProtoFactionBoss_FactionBossGetMainInfoReq', ({ enterInterface }, context) => {
  const legion = needLegion(context);
  if (enterInterface) playersWithOpenWindow.add(context.player);
  return bossInfo(context, legion);
});
on('ProtoFactionBoss_FactionBossExitInterfaceReq', (_request, { player }) => void playersWithOpenWindow.delete(player));
onPlayerOffline(({ player }) => void playersWithOpenWindow.delete(player));

/** The best legions of this week. */
on('ProtoFactionBoss_FactionBossGetFactionBossRankInfoReq', (_request, { server }) => {
  const huntByLegion = huntsOfWeek(server);
  return {
    infos: rankedLegions(server, huntByLegion)
      .slice(0, SHOWN_LEGIONS)
      .map((uid) => ({
        instId: huntByLegion[uid].boss,
        factionUid: uid,
        name: legionByUid(server, uid)!.name,
        ratio: lostShareOfLife(huntByLegion[uid]),
      })),
  };
});

/** The members who have attacked a boss this week, ordered by their damage. */
on('ProtoFactionBoss_FactionBossGetInjuryRankInfoReq', (_request, context) => {
  const { server } = context;
  const { injuries } = huntOf(server, needLegion(context));
  const today = gameDay(server.now);
  return {
    infos: Object.entries(injuries)
      .flatMap(([uid, { day, today: damageOfDay, week }]) => {
        const player = server.playerByUid(Number(uid));
        if (!player) return [];
        const { name: playerName, icon: photo } = profileOf(player);
        const dayInjury = day === today ? damageOfDay : 0;
        return { photo, playerName, playerUid: player.uid, dayInjury, weekInjury: week };
      })
      .sort((a, b) => b.weekInjury - a.weekInjury),
  };
});

// Rewards from the boxes of the bosses

/** Empties box `site` of a boss, or all open ones. */
on('ProtoFactionBoss_FactionBossDrawRewardReq', ({ instId, site, type }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  const hunt = huntOf(server, legion);
  const emptied = emptiedBoxesOf(server, player.uid);
  const boss = bosses()[instId];
  const fullBoxes = boxesToEmpty(hunt, emptied, instId);
  const claimedBoxes = type === ALL_OPEN_BOXES ? fullBoxes : fullBoxes.filter((box) => box === site);
  need(boss && claimedBoxes.length);
  const reward = mergeRewards(emptyBoxes(emptied, instId, claimedBoxes));
  give(context, reward);
  context.push('ProtoFactionBoss_FactionBossGetMainInfoReq', bossInfo(context, legion));
  return { reward };
});

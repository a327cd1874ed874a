import { nextWeek } from '../core/weekly';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { type Legion, legionOf, needLegion, sendToLegion } from './legions';
import { addHabit } from '../lords/lords';
import { earnPrestige, prestigeGoals, prestigeOf, prestigeRanking, takenGoals } from './prestige';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';

const SHOWN_LEGIONS = 50;
const HALF_DAY = 12 * 3600;
const LEAST_EARNED = 4;
const MOST_EARNED = 16;

function info(context: Context, legion: Legion) {
  const { server } = context;
  const { total, today } = prestigeOf(server, legion);
  return {
    prestige: total,
    rank: prestigeRanking(server).indexOf(legion) + 1,
    stage: takenGoals(server, context.player.uid).join(','),
    dayPrestige: today,
    refreshTime: nextWeek(server),
  };
}

/** Sends the new prestige to all members who are online. */
export function sendPrestige(server: GameServer, legion: Legion): void {
  sendToLegion(server, legion, (context) =>
    context.push('ProtoFaction_FactionGetPrestigeInfoReq', info(context, legion)),
  );
}

on('ProtoFaction_FactionGetPrestigeInfoReq', (_request, context) => {
  const legion = legionOf(context);
  return legion ? info(context, legion) : {};
});

on('ProtoFaction_FactionGetPrestigeRewardReq', ({ id }, context) => {
  const legion = needLegion(context);
  const reward = prestigeGoals().find((goal) => goal.id === id);
  const taken = takenGoals(context.server, context.player.uid);
  need(reward && !taken.includes(id) && prestigeOf(context.server, legion).total >= reward.point);
  taken.push(id);
  give(context, reward.rewards);
  return { id, reward: reward.rewards };
});

on('ProtoFaction_FactionGetPerstigeRankReq', (_request, context) => {
  const { server } = context;
  const legion = needLegion(context);
  const all = prestigeRanking(server);
  const earned = (one: Legion) => prestigeOf(server, one).total;
  return {
    ranks: all
      .slice(0, SHOWN_LEGIONS)
      .map((one) => ({ icon: one.flag, name: one.name, prestige: earned(one), factionUid: one.uid })),
    myRankInfo: `${all.indexOf(legion) + 1}_${earned(legion)}`,
    refreshTime: nextWeek(server),
    settlementTime: nextWeek(server),
  };
});

/** Computer players also earn prestige for their legion. */
addHabit(HALF_DAY, (computerPlayer, { server, random }) => {
  const legion = legionOf({ server, player: computerPlayer });
  if (legion)
    earnPrestige(
      server,
      legion,
      Math.round(LEAST_EARNED + random() * (MOST_EARNED - LEAST_EARNED)),
      computerPlayer.uid,
    );
});

on('ProtoFaction_FactionGetMaxPowerFactionLeaderReq', () => ({}));

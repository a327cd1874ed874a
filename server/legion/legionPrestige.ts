import { nextWeek } from '../core/weekly';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { type Legion, legionOf, needLegion } from './legions';
import { sendToLegion } from './legionMessages';
import { addHabit } from '../lords/lords';
import { earnPrestige, prestigeGoals, prestigeOf, prestigeRanking, takenGoals } from './prestige';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';

// Requests about the legion's weekly prestige. `prestige` counts it and pays the rewards of a week.

const SHOWN_LEGIONS = 50;
const HALF_DAY = 12 * 3600;
/** Prestige that a computer player earns in half a day. */
const LEAST_EARNED = 4;
const MOST_EARNED = 16;

/** The legion's prestige and rank in this week, and the goals whose reward the player has taken. */
function prestigeInfo(context: Context, legion: Legion) {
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
    context.push('ProtoFaction_FactionGetPrestigeInfoReq', prestigeInfo(context, legion)),
  );
}

on('ProtoFaction_FactionGetPrestigeInfoReq', (_request, context) => {
  const legion = legionOf(context);
  return legion ? prestigeInfo(context, legion) : {};
});

on('ProtoFaction_FactionGetPrestigeRewardReq', ({ id }, context) => {
  const legion = needLegion(context);
  const goal = prestigeGoals().find((one) => one.id === id);
  const taken = takenGoals(context.server, context.player.uid);
  need(goal && !taken.includes(id) && prestigeOf(context.server, legion).total >= goal.point);
  taken.push(id);
  give(context, goal.rewards);
  return { id, reward: goal.rewards };
});

on('ProtoFaction_FactionGetPerstigeRankReq', (_request, context) => {
  const { server } = context;
  const ownLegion = needLegion(context);
  const ranking = prestigeRanking(server);
  const totalOf = (legion: Legion) => prestigeOf(server, legion).total;
  return {
    ranks: ranking
      .slice(0, SHOWN_LEGIONS)
      .map((legion) => ({ icon: legion.flag, name: legion.name, prestige: totalOf(legion), factionUid: legion.uid })),
    // "rank_prestige"
    myRankInfo: `${ranking.indexOf(ownLegion) + 1}_${totalOf(ownLegion)}`,
    refreshTime: nextWeek(server),
    settlementTime: nextWeek(server),
  };
});

/** Computer players also earn prestige for their legion. */
addHabit(HALF_DAY, (computerPlayer, { server, random }) => {
  const legion = legionOf({ server, player: computerPlayer });
  if (!legion) return;
  const earned = Math.round(LEAST_EARNED + random() * (MOST_EARNED - LEAST_EARNED));
  earnPrestige(server, legion, earned, computerPlayer.uid);
});

on('ProtoFaction_FactionGetMaxPowerFactionLeaderReq', () => ({}));

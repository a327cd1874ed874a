import { Job, Wage } from '../../src/legion/postRules';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { type Legion, legionDaily, type Member, needLegion } from './legions';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row } from '../core/tables';

// The daily wage of a member, which depends on his post. Each seat is paid once a day.

const seatOfWage = ({ job, kind, site }: Member): string =>
  job === Job.LEADER ? 'wage of the leader' : `wage of ${job}:${kind}:${site}`;

/**
 * The post whose wage the member gets. Each seat is paid once a day: its next holder gets an ordinary member's wage
 * until tomorrow.
 */
const postForWage = (server: GameServer, legion: Legion, member: Member): Job =>
  legionDaily(server, legion.uid)[seatOfWage(member)] ? Job.MEMBER : member.job;

/** The wage that the member can still claim today. */
export function wageOf({ server, player, now }: Context, legion: Legion): Wage {
  if (dailyCountsOf(player, now).legionWage) return Wage.CLAIMED;
  const member = legion.members[player.uid];
  return postForWage(server, legion, member) === member.job ? Wage.POST_WAGE : Wage.MEMBER_WAGE;
}

/** Claims today's wage. */
on('ProtoFaction_FactionGetJobSalaryReq', (_request, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  const today = dailyCountsOf(player, now);
  const member = legion.members[player.uid];
  const job = postForWage(server, legion, member);
  const wage = row('FACTION_FAME', legion.fame)?.[`wages${job}`];
  need(wage && !today.legionWage);
  today.legionWage = 1;
  if (job !== Job.MEMBER) legionDaily(server, legion.uid)[seatOfWage(member)] = 1;
  give(context, wage);
  return { rewardStr: wage };
});

import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { DAY } from '../../src/core/day';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { heroSetKey } from '../../src/recruit/poolEntries';
import { PubTab } from '../../src/recruit/PubTab';
import { type Run } from '../activities/schedule';
import { type RunProgress, runProgressOf, onActivity } from '../activities/state';
import { sendActivityChanges } from '../activities/activityChanges';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { drawCost, recruitsOf } from './recruits';
import { pay } from '../player/rewards';
import { seasonRow } from '../core/season';
import { DRAWS_OF_TEN, eventOfPool, drawAndGive, levelInfo } from './recruitPools';

// Cross-server recruiting: an event with heroes of the season

const SEASON_CARDS = 2;

/**
 * The season and the number of its hero list (`card`) from which the event recruits. The number changes each time the
 * event returns.
 */
function cardOf({ server }: Context, { plan, start }: Run): { season: number; card: number } {
  const daysBetween = Number(splitList(plan.param)[1]) || 1;
  return {
    season: seasonRow(server).id,
    card: 1 + (Math.floor(start / (daysBetween * DAY)) % SEASON_CARDS),
  };
}

/**
 * How often the player has recruited in this event, and the time at which he can do so for free again. The first time
 * is free from the start.
 */
const drawsOf = ({ start }: Run, { counters }: RunProgress) => ({ value: 0, free: Math.floor(start), ...counters });

onActivity(PanelManageIdx.PUB_DLG, {
  show(context, run, progress) {
    if (run.define.type !== ActivityDefineType.PUB_CROSS_SERVER) return {};
    const { value, free } = drawsOf(run, progress);
    return { counters: { ...cardOf(context, run), value, free } };
  },
});

/** Recruits once or ten times in the cross-server event. */
on('ProtoHero_HeroWgbyRecruitReq', ({ num: count }, context) => {
  const { player, now } = context;
  need(count === 1 || count === DRAWS_OF_TEN);
  const run = eventOfPool(context, ActivityDefineType.PUB_CROSS_SERVER);
  need(run, Text.IS_OVER);
  const progress = runProgressOf(player, run);
  const { counters } = progress;
  const { value, free } = drawsOf(run, progress);
  const mostDraws = Number(run.define.param);
  const isUnlimited = mostDraws < 0;
  need(isUnlimited || value + count <= mostDraws, Text.NONE_LEFT_FOR_YOU);

  const isFree = count === 1 && now >= free;
  if (isFree) counters.free = Math.ceil(now) + DAY;
  else pay(context, drawCost(PubTab.CROSS_SERVER, count));

  const recruits = recruitsOf(player);
  // Each event counts its own draws, which determine when the next good hero is guaranteed.
  recruits.totals[PubTab.CROSS_SERVER] = value;
  const { season, card } = cardOf(context, run);
  const rewardInfo = drawAndGive(context, PubTab.CROSS_SERVER, count, heroSetKey(season, card));

  counters.value = value + count;
  recruits.count += count;
  context.pushAfter('ProtoPlayer_PlayerRecruitLevelInfoReq', levelInfo(player));
  sendActivityChanges(context, run);
  return { rewardInfo, time: drawsOf(run, progress).free, recruitCount: BigInt(recruits.count) };
});

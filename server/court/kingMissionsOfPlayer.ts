import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { inPhase } from '../../src/events/kingMissionRules';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { afterEachReply, onLogin } from '../core/handlers';
import { ofPeriod } from '../core/records';
import { type Row, row } from '../core/tables';
import { isOpen } from '../player/functions';
import { finalProgressOfSeasons } from './missionRanking';
import { type Season, goalsOf, ownMissionsOf, seasonOf } from './missionSeasons';

// What a player has done in the present season of the king's missions: the progress of his own missions, and the
// rewards that he has claimed. `kingMissions` counts his deeds and gives the rewards.

export interface OwnProgress {
  start: number;
  /** Number of deeds that count, by mission id. */
  counts: Record<string, number>;
  /** Rewards that were claimed, by mission id. */
  taken: Record<string, string>;
}

/**
 * The player's progress in this season. When the next one begins, he gets the unclaimed rewards of the last by mail.
 */
export const ownProgress = ofPeriod<OwnProgress>({
  name: 'kingMissions',
  periodField: 'start',
  currentPeriod: ({ server }) => seasonOf(server).start,
  resetFields: () => ({ counts: {}, taken: {} }),
  unclaimedRewards: ({ server, player }, own) => {
    const past = finalProgressOfSeasons(server)[own.start];
    const plan = past && row('KING_MISSION_PLAN', past.plan);
    if (!plan || !isOpen(player, FunctionManageIdx.KING_MISSION)) return {};
    const season = { plan, phase: past.phase };
    const unclaimed = [...goalsOf(season), ...ownMissionsOf(season)].filter(
      (mission) => !own.taken[mission.id] && isReached(season, own, mission, past.progress),
    );
    return { [plan.name]: unclaimed.map(({ Rewards }) => Rewards) };
  },
});

/**
 * Whether a mission's goal is reached. The player's own missions need his own deeds; the others need the `progress` of
 * all players together. Missions of other seasons are never reached. The plan's `ptype` is the type of the player's own
 * missions, and `stype` that of the shared goals.
 */
export function isReached(
  { plan, phase }: Pick<Season, 'plan' | 'phase'>,
  own: OwnProgress,
  { id, type, mparam }: Row<'KING_MISSION'>,
  progress: number,
): boolean {
  if (type === inPhase(plan.ptype, phase)) return (own.counts[id] ?? 0) >= mparam;
  return type === inPhase(plan.stype, phase) && progress >= mparam;
}

// Messages to the client

/** State of his own missions that each client received last. */
const lastSentMissions = new WeakMap<Player, string>();

onLogin((context) => {
  lastSentMissions.delete(context.player);
  sendOwnMissions(context);
});

afterEachReply(sendOwnMissions);

/** Sends the player the progress of his own missions for the king, if it has changed since the last time. */
function sendOwnMissions(context: Context): void {
  const { server, player } = context;
  const season = seasonOf(server);
  const missions = ownMissionsOf(season);
  if (!missions.length || !isOpen(player, FunctionManageIdx.KING_MISSION)) return;
  const { counts } = ownProgress(context);
  // Each mission has its state (`s`: whether it is complete), its progress (`p`) and its goal (`t`).
  const miss = Object.fromEntries(
    missions.map(({ id, mparam: goal }) => {
      const progress = Math.min(counts[id] ?? 0, goal);
      return [id, { proc: [{ unit: { s: Number(progress >= goal), p: progress, t: goal } }] }];
    }),
  );
  const newState = JSON.stringify(miss);
  if (lastSentMissions.get(player) === newState) return;
  lastSentMissions.set(player, newState);
  context.pushAfter('ProtoPlayer_PlayerAccumulateReq', { funcMiss: { KingMission: { miss } } });
}

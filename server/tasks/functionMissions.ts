import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Text } from '../../src/core/texts';
import { isOpen } from '../player/functions';
import { afterEachReply, on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { onSign } from '../player/signs';
import { existingRow, row, table } from '../core/tables';
import { reachedCount } from './guideMissions';
import { CLAIMABLE, OPEN, rewardStatus, TAKEN } from './rewardStatus';

// Missions that introduce a function of the game when it opens

const claimedMissions = (player: Player) =>
  player.slice('functionMissions', () => ({ claimed: [] as number[] })).claimed;

/**
 * The missions that introduce a function, by id: those that the player has claimed, and those of the first function
 * that still has others. So the client shows one function after another, in the order in which they open.
 */
function functionMissions(player: Player) {
  const openMissions = [...table('FunctionMission').values()].filter(({ type }) => isOpen(player, type));
  const missions = openMissions.map(({ id, type: funcId, param }) => {
    // "kind:city:goal", see `reachedCount`.
    const [kind, city, goal] = param.split(':').map(Number);
    const progress = Math.min(reachedCount(player, kind, city), goal);
    const isClaimed = claimedMissions(player).includes(id);
    return { defId: id, funcId, num: progress, state: rewardStatus(isClaimed, progress >= goal) };
  });
  const levelOf = ({ funcId }: { funcId: number }) => row('FUNCTION_LV', funcId)?.lv ?? 0;
  const [next] = missions.filter(({ state }) => state !== TAKEN).sort((a, b) => levelOf(a) - levelOf(b));
  const shownMissions = missions.filter(({ state, funcId }) => state === TAKEN || funcId === next?.funcId);
  return Object.fromEntries(shownMissions.map((mission) => [mission.defId, mission]));
}

/** Function missions that each client received last, as JSON. */
const sentMissions = new WeakMap<Player, string>();

function missionInfo(player: Player) {
  const missions = functionMissions(player);
  sentMissions.set(player, JSON.stringify(missions));
  return { missions };
}

on('ProtoMission_MissionGetFunctionMissionsReq', (_request, { player }) => missionInfo(player));

on('ProtoMission_MissionGetFunctionMissionRewardReq', ({ defId }, context) => {
  need(functionMissions(context.player)[defId]?.state === CLAIMABLE, Text.NOT_OPEN);
  claimedMissions(context.player).push(defId);
  give(context, existingRow('FunctionMission', defId).rewards);
  return { defId };
});

/** In some missions the player answers questions. His client sends this sign when he has finished. */
onSign('diaochaFunc', (id, { player }) => {
  const mission = functionMissions(player)[Number(id)];
  const missionType = mission && row('FunctionMissionType', mission.funcId);
  const hasQuestions = missionType?.pl_id === PanelManageIdx.ACTIVITY_DIAOCHA;
  need(hasQuestions && mission.state === OPEN, Text.CLAIMED);
  claimedMissions(player).push(mission.defId);
  return existingRow('FunctionMission', mission.defId).rewards;
});

afterEachReply((context) => {
  const before = sentMissions.get(context.player);
  if (before !== undefined && before !== JSON.stringify(functionMissions(context.player)))
    context.pushAfter('ProtoMission_MissionGetFunctionMissionsReq', missionInfo(context.player));
});

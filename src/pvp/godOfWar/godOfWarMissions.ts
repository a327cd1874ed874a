import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { isReached, type MissionType, type Progress } from './godOfWarRules';

// The missions of the God of War contest: fight or win a number of matches, or reach a grade.

type MissionRow = RowOf<typeof TemplateReader.GOD_RANK_MISSION>;

export enum MissionState {
  OPEN,
  READY,
  TAKEN,
}

export interface ContestMission {
  row: MissionRow;
  state: MissionState;
}

/** Sort key by state: missions to claim come first, claimed ones last. */
const STATE_ORDER = { [MissionState.READY]: 0, [MissionState.OPEN]: 1, [MissionState.TAKEN]: 2 };

/**
 * Missions of these types with their states. Those whose reward the player can claim come first. `claimedIds` are the
 * missions whose rewards he has claimed, by mission type, as "1,2,…".
 */
export function missionsOf(
  types: MissionType[],
  progress: Progress,
  claimedIds: Record<number, string>,
): ContestMission[] {
  const allMissions = TemplateReader.getTemplateArray(TemplateReader.GOD_RANK_MISSION);
  return types
    .flatMap((type) => allMissions.filter((row) => row.type === type))
    .map((row) => ({ row, state: stateOf(row, progress, splitList(claimedIds[row.type])) }))
    .sort((a, b) => STATE_ORDER[a.state] - STATE_ORDER[b.state]);
}

function stateOf(mission: MissionRow, progress: Progress, claimedIds: string[]): MissionState {
  if (claimedIds.includes(String(mission.id))) return MissionState.TAKEN;
  const grades = TemplateReader.getTemplateArray(TemplateReader.GOD_RANK);
  return isReached(mission, grades, progress) ? MissionState.READY : MissionState.OPEN;
}

import { TemplateReader } from '../../../src/core/TemplateReader';
import { recvCityWarorBattleInfo } from '../../../src/tasks/dailyKills';
import { FunctionMissionData } from '../../../src/tasks/FunctionMissionData';
import { GuideMissionLogic } from '../../../src/tasks/GuideMissionLogic';
import { TaskLogic } from '../../../src/tasks/TaskLogic';
import type { PanelSamples } from '../panels';

function tasks(): void {
  const record = (mId: number, progress: number, totalProgress: number, status: number, bindIds = [mId]) => ({
    mId,
    progress: BigInt(progress),
    totalProgress: BigInt(totalProgress),
    status,
    bindIds,
  });
  const byId = (records: ReturnType<typeof record>[]) => ({
    missionData: Object.fromEntries(records.map((one) => [one.mId, one])),
  });
  const box = ['3:10002:3000,3:20077:5', '3:10003:3000', '3:10001:20', '3:20122:1', '3:10001:40'];
  TaskLogic.recvGetInfo({
    allMissionData: {
      1: byId([
        record(1, 1, 1, 1),
        record(2, 3, 5, 0),
        record(3, 3, 3, 1),
        record(4, 0, 3, 0),
        record(5, 0, 1, 0),
        record(8, 1, 2, 0),
      ]),
      2: byId([
        record(1101, 5, 5, 1, [1101, 1102]),
        record(1201, 3, 5, 0),
        record(1401, 10, 10, 1),
        record(1601, 1, 10, 0),
      ]),
    },
    activeNum: 45,
    activeReward: '20',
    tempActiveRewards: { 1: { rewards: box } },
    chapterReward: [],
    lastResetTime: 0,
  });
  recvCityWarorBattleInfo({ dayMiss: { rank: 3, warScore: 640, qhScore: 0, warIndex: '101', qhIndex: '' } });
}

/** The player is in the third chapter. The reward of the second one can be claimed. */
export function chapter(): void {
  const mission = (defId: number, state: number, reachNum = 0) => ({ defId, state, reachNum: BigInt(reachNum) });
  GuideMissionLogic.arySatage = TemplateReader.getTemplateArray(TemplateReader.GUIDEMISSION)
    .filter((row) => row.bigAward)
    .reverse();
  GuideMissionLogic.recvGetMissionInfo({
    infos: [
      mission(3000, 0),
      mission(3001, 2, 1),
      mission(3002, 1, 1),
      mission(3003, 0, 1),
      mission(3004, 0, 4),
      mission(3005, 0, 8),
      mission(3999, 0),
    ],
    gp: 3,
    stage: '1',
  });
}

export const panels: PanelSamples = {
  TASK_DLG: () => {
    tasks();
    return { tab: 1 };
  },
  GUIDE_MISSION_DETAIL: chapter,
  GUIDE_MISSION_REWARDS: chapter,
  FUNCTION_MISSION_DETAIL: () => {
    const mission = (defId: number, state: number, num: number) => ({ defId, state, num, funcId: 20300 });
    FunctionMissionData.inst.updateMission({
      101: mission(101, 2, 1),
      102: mission(102, 1, 3),
      103: mission(103, 0, 1),
    });
    return { funId: 20300 };
  },
};

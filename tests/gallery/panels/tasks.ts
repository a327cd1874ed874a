import { TaskLogic } from '../../../src/tasks/TaskLogic';
import type { PanelSamples } from '../panels';

function tasks(): void {
  const record = (mId: number, progress: number, totalProgress: number, status: number, bindIds = [mId]) => ({ mId, progress: BigInt(progress), totalProgress: BigInt(totalProgress), status, bindIds });
  const byId = (records: ReturnType<typeof record>[]) => ({ missionData: Object.fromEntries(records.map((one) => [one.mId, one])) });
  const box = ['3:10002:3000,3:20077:5', '3:10003:3000', '3:10001:20', '3:20122:1', '3:10001:40'];
  TaskLogic.recvGetInfo({
    allMissionData: {
      1: byId([record(1, 1, 1, 1), record(2, 3, 5, 0), record(3, 3, 3, 1), record(4, 0, 3, 0), record(5, 0, 1, 0), record(8, 1, 2, 0)]),
      2: byId([record(1101, 5, 5, 1, [1101, 1102]), record(1201, 3, 5, 0), record(1401, 10, 10, 1), record(1601, 1, 10, 0)]),
    },
    activeNum: 45, activeReward: '20', tempActiveRewards: { 1: { rewards: box } }, chapterReward: [], lastResetTime: 0,
  });
  TaskLogic.recvCityWarorBattleInfo({ dayMiss: { rank: 3, warScore: 640, qhScore: 0, warIndex: '101', qhIndex: '' } });
}

export const panels: PanelSamples = {
  TASK_DLG: () => {
    tasks();
    return { tab: 1 };
  },
};

export { FunctionMissionDetail } from './FunctionMissionDetail';
export { GuideMissionDetail } from './GuideMissionDetail';
export { GuideMissionRewards } from './GuideMissionRewards';
export { LegionAchievement } from './LegionAchievement';
export { Task } from './Task';

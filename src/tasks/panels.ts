export { FunctionMissionDetail } from './FunctionMissionDetail';
export { GuideMissionDetail } from './GuideMissionDetail';
export { GuideMissionRewards } from './GuideMissionRewards';
export { Task } from './Task';

export { ActivityOnlineReward } from './ActivityOnlineReward';
export { ActivityPayFirst } from './ActivityPayFirst';
export { ActivitySignLimitedTime, ActivitySignLimitedTimeTip } from './ActivitySignLimitedTime';
export { ActivityThreeDayTarget, ActivityThreeDayTargetDrop } from './ActivityThreeDayTarget';
export { ActivityWarOrder } from '../warOrder/ActivityWarOrder';
export { ActivityWarOrder_Buy } from '../warOrder/ActivityWarOrder_Buy';
export { ActivityWarOrder_Tip } from '../warOrder/ActivityWarOrder_Tip';

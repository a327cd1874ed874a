import { ActivityDefineType } from '../core/ActivityDefineType';

/** Types of the activities that follow the merger of two servers, by the names of their buttons. */
export const MERGED_SERVER_PARTS = {
  btn_Target: ActivityDefineType.ACTIVITY_MERGESERVER_TARGET,
  btn_Rank: ActivityDefineType.ACTIVITY_MERGESERVER_RANK,
  btn_PayEveryday: ActivityDefineType.ACTIVITY_MERGESERVER_LINKPAY,
  btn_PayOneDay: ActivityDefineType.ACTIVITY_MERGESERVER_CUMSUMPAY,
} as const;

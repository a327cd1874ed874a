import { ActivityLogic } from '../../../src/activity/ActivityLogic';
import { CharData } from '../../../src/player/CharData';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

interface Progress {
  /** Status, progress, goal and number left of each row. */
  rows?: Record<number, [status: number, proc?: number, goal?: number, left?: number]>;
  counters?: Record<string, number>;
  records?: number[];
}

const HOUR = 3600;
/** Shown beside the sampled one, so that the dialog has tabs. */
const OTHERS = [21, 22, 31];

/** The activity runs, and the player is so far with it. */
function run(planid: number, { rows = {}, counters = {}, records = [] }: Progress = {}): { defaultActID: number } {
  const now = CharData.getCurServerTime();
  const ms = (time: number) => BigInt(Math.floor(time)) * 1000n;
  const tell = (plan: number, own: object) =>
    ActivityLogic.updateActivityBaseInfo(
      {
        activityId: plan,
        planid: plan,
        defineId: 0,
        status: 1,
        isGm: false,
        worldLv: 20,
        index: 0,
        startTime: ms(now - 20 * HOUR),
        endTime: ms(now + 50 * HOUR),
        showTime: ms(now - 40 * HOUR),
        resultInfo: undefined,
        selfInfo: {
          detailInfos: {},
          otherInfo: {},
          selfRecord: [],
          gmRewards: {},
          replaceStr: [],
          tempStr: {},
          ...own,
        },
      } as never,
      true,
    );
  heroes();
  ActivityLogic.inst.m_mapAcivity.clear();
  for (const plan of OTHERS) if (plan !== planid) tell(plan, {});
  tell(planid, {
    detailInfos: Object.fromEntries(
      Object.entries(rows).map(([id, [status, proc = 0, goal = 0, leftnum = 0]]) => [
        id,
        { status, proc: String(proc), totalproc: String(goal), leftnum },
      ]),
    ),
    otherInfo: counters,
    selfRecord: records,
  });
  return { defaultActID: planid };
}

export const panels: PanelSamples = {
  'ACTIVITY.payments': () => run(26, { rows: { 1: [2, 6, 6], 2: [1, 30, 30], 3: [0, 42, 98] } }),
  'ACTIVITY.exchange': () => run(22, { rows: { 1: [0, 0, 0, 8], 2: [0, 0, 0, 5], 3: [2, 0, 0, 0], 4: [0, 0, 0, 3] } }),
  'WELFARE.days': () => run(31, { counters: { proc: 4, isBuy: 0 }, records: [10, 20] }),
  'WELFARE.daysBought': () => run(31, { counters: { proc: 9, isBuy: 1 }, records: [10, 20, 11, 21, 31] }),
  'ACTIVITY.targets': () => run(21, { rows: { 1: [2, 5, 5], 2: [1, 6, 6], 3: [0, 6, 8], 4: [0, 6, 10] } }),
};

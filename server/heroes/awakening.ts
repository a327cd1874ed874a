/*
 * Offers one activity as two sets of steps over the same progress: missions are counted by deeds,
 * and point rewards by a score that is summed anew from the missions marked in `taken`, not kept
 * as a counter of its own.
 */
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { rowsOf, type Run } from '../activities/schedule';
import { type RunProgress, onActivity } from '../activities/state';
import { countSince, steps } from '../activities/steps';

// An activity whose missions give points, which awaken a god beast

/** Points for the missions whose rewards the player has claimed. */
const score = (run: Run, { taken }: RunProgress): number =>
  [...rowsOf(run, 'Awake_1').values()].reduce((sum, { id, integral }) => sum + (taken[id] ? integral : 0), 0);

const missions = steps({
  table: 'Awake_1',
  goal: ({ goal }) => goal,
  count: (context, run, progress, { deed }) => countSince(context, run, progress, deed),
});
const points = steps({
  table: 'AwakeRewards_1',
  at: 1,
  goal: ({ param }) => param,
  // If missions worth 10 and 20 are taken and one worth 30 is not, this gives 30.
  count: (_context, run, progress) => score(run, progress),
});

onActivity(PanelManageIdx.ACTIVITY_AWAKE, {
  show: (context, run, progress) => ({
    rows: { ...missions.show(context, run, progress).rows, ...points.show(context, run, progress).rows },
    counters: { score: score(run, progress) },
  }),
  claim(context, run, progress, id) {
    // Row keys are texts, hence `String`. An id missing from `Awake_1` goes to `points` unchecked,
    // and one present in both tables would count as a mission.
    const kind = rowsOf(run, 'Awake_1').has(String(id)) ? missions : points;
    return kind.claim(context, run, progress, id);
  },
});

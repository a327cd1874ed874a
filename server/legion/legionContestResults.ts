import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { ACTIVITY_BATTLEFIELD_COLLECTION_TAB as Page } from '../../src/core/ACTIVITY_BATTLEFIELD_COLLECTION_TAB';
import { onActivityEnd } from '../activities/endings';
import { rowsOf } from '../activities/schedule';
import { onActivity } from '../activities/state';
import type { GameServer } from '../core/GameServer';
import { legionsByScore } from './legionContests';
import { membershipOf } from './legions';
import { payLegions } from './legionContestRequests';

// Some contests between legions are events of a series. Players can read their results until the last event of the
// series is over.

interface Outcome {
  start: number;
  places: [legion: number, score: number][];
}
/** The results of the latest run of each event, by the id of its `ACTIVITY_DEFINE` row. */
const outcomes = ({ world }: GameServer) => world.slice('contestRecords', () => ({}) as Record<number, Outcome>);

for (const panel of [Page.LEGION_RANK, Page.BATTLEFIELD_RANK])
  onActivityEnd(panel, (server, run) => {
    payLegions(server, run);
    const places = legionsByScore(server, run).map(({ legion, score }) => [legion.uid, score] as [number, number]);
    outcomes(server)[run.define.id] = { start: run.start, places };
  });

onActivity(PanelManageIdx.ACTIVITY_BATTLEFIELD_COLLECTION, {
  show: () => ({}),
  /** The rankings of those events of the series that are over, with the score of the player's own legion. */
  result({ server, player }, series) {
    const ownLegion = membershipOf(player).legion;
    const rankingOf = ({ places }: Outcome) => ({
      templateRank: places.map(([legion, score], i) => ({ rank: i + 1, playerUid: legion, param: String(score) })),
      otherInfo: { warScore: places.find(([legion]) => legion === ownLegion)?.[1] ?? 0 },
    });
    const events = [...rowsOf(series, 'OpenService').values()].map(({ define }) => define);
    // Older outcomes belong to the last time that the series took place.
    const endedEvents = events.filter((event) => outcomes(server)[event]?.start >= series.start);
    return {
      resultRecord: Object.fromEntries(endedEvents.map((event) => [event, rankingOf(outcomes(server)[event])])),
    };
  },
});

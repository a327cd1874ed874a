import { DAY, HOUR } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { plotsIn, type Rows } from '../../src/fieldmap/plotRows';
import type { GameServer } from '../GameServer';
import { payPlace } from '../rankPrizes';
import { numberSetting } from '../tables';
import { OWN_REALM, REALMS } from './realms';
import { worthOfPlot } from './sites';
import { plotRowsOf, takersIn } from './territory';

const AWARDS = 139;
const WEEK = 7 * DAY;
/** The first day of all was a Thursday. */
const SUNDAY = 3 * DAY;

const worthOf = (rows: Rows): number => [...plotsIn(rows)].reduce((sum, { x, y }) => sum + worthOfPlot(x, y), 0);

/** Once a week realms are ranked by what their plots are worth, and whoever took some for this one is paid for its place. */
export function payForPlots(server: GameServer): void {
  const round = Math.floor((server.now - SUNDAY - numberSetting(Setting.PLOT_RANKING_HOUR) * HOUR) / WEEK);
  const paid = server.world.slice('plotPrizes', () => ({ round }));
  if (paid.round === round) return;
  paid.round = round;
  const worth = new Map(REALMS.map((realm) => [realm, worthOf(plotRowsOf(server, realm))]));
  const own = worth.get(OWN_REALM)!;
  const place = 1 + [...worth.values()].filter((value) => value > own).length;
  for (const uid of new Set(takersIn(server, OWN_REALM))) payPlace(server, uid, AWARDS, 'Plot Ranking', place);
}

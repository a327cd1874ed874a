import { dayNumber, HOUR } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { plotsIn } from '../../src/fieldmap/plotRows';
import type { GameServer } from '../core/GameServer';
import { payPlace, PLACE_OF_SERVER } from '../social/rankPrizes';
import { numberSetting } from '../core/tables';
import { OWN_REALM, REALMS } from './realms';
import { worthOfPlot } from './sites';
import { plotRowsOf, takersIn } from './plots';
import { say } from '../core/translation';

const AWARDS = 139;
/** The number of a Sunday. */
const SUNDAY = 3;

const worthOf = (server: GameServer, realm: number): number =>
  [...plotsIn(plotRowsOf(server, realm))].reduce((sum, { x, y }) => sum + worthOfPlot(x, y), 0);

/** Once a week realms are ranked by what their plots are worth, and whoever took some for this one is paid for its place. */
export function payForPlots(server: GameServer): void {
  const round = Math.floor((dayNumber(server.now - numberSetting(Setting.PLOT_RANKING_HOUR) * HOUR) - SUNDAY) / 7);
  const paid = server.world.slice('plotPrizes', () => ({ round }));
  if (paid.round === round) return;
  paid.round = round;
  const own = worthOf(server, OWN_REALM);
  const place = 1 + REALMS.filter((realm) => worthOf(server, realm) > own).length;
  for (const uid of new Set(takersIn(server, OWN_REALM)))
    payPlace(server, uid, AWARDS, say('Plot Ranking'), place, PLACE_OF_SERVER);
}

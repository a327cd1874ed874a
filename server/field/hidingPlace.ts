import { Text } from '../../src/core/texts';
import { cellCentre, cellKey, type Point } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { refuse } from '../core/Refusal';
import { canStand, placeOfArea, wayTo } from './land';
import { goalsOn } from './marches';
import { homeOf, OWN_REALM, REALMS } from './realms';
import { isPlace, siteAt } from './sites';

/** Largest distance from home, in cells, at which `hidingPlace` looks for a free cell first. */
const SEARCH_AREA = { columns: 12, rows: 44 };
/** After this many tries the search area begins to grow, until it covers the whole map. */
const TRIES_NEARBY = 50;
const MOST_TRIES = 500;

const isAtHome = ({ x, y }: Point): boolean =>
  REALMS.some((realm) => {
    const home = placeOfArea(homeOf(realm));
    return Math.abs(x - home.x) <= 2 && Math.abs(y - home.y) <= 6;
  });

/** A free cell near home on which a monster can stand, and which teams can reach. */
export function hidingPlace(server: GameServer): Point {
  const home = placeOfArea(homeOf(OWN_REALM));
  const from = cellCentre(home.x, home.y);
  const goals = goalsOn(server);
  for (let i = 0; i < MOST_TRIES; i++) {
    const reach = Math.max(1, i / TRIES_NEARBY);
    const cell = {
      x: home.x + Math.round(reach * SEARCH_AREA.columns * (2 * Math.random() - 1)),
      y: home.y + Math.round(reach * SEARCH_AREA.rows * (2 * Math.random() - 1)),
    };
    const isTaken = siteAt(server, cell) || isPlace(cell) || goals.has(cellKey(cell.x, cell.y));
    if (!isTaken && canStand(cell) && !isAtHome(cell) && wayTo(from, cellCentre(cell.x, cell.y))) return cell;
  }
  return refuse(Text.NO_TARGET);
}

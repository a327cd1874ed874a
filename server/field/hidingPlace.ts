import { Text } from '../../src/core/texts';
import { cellCentre, cellKey, type Point } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { refuse } from '../core/Refusal';
import { canStand, placeOfArea, wayTo } from './land';
import { goalsOn } from './marches';
import { homeOf, OWN_REALM, REALMS } from './realms';
import { siteAt } from './sites';
import { isPlace } from './sitePlaces';

/** Largest distance from home, in cells, at which `hidingPlace` looks for a free cell first. */
const SEARCH_AREA = { columns: 12, rows: 44 };
/** After this many tries the search area begins to grow, until it covers the whole map. */
const TRIES_NEARBY = 50;
const MOST_TRIES = 500;

/** Distance from the middle of a start area, in cells, within which no monster can hide. */
const NEAR_HOME = { columns: 2, rows: 6 };

/**
 * A free cell near home on which a summoned monster can stand, and which teams can reach. Refuses the request if none
 * is found.
 */
export function hidingPlace(server: GameServer): Point {
  const home = placeOfArea(homeOf(OWN_REALM));
  const homePixel = cellCentre(home.x, home.y);
  const marchGoals = goalsOn(server);
  const isTaken = (cell: Point) => siteAt(server, cell) || isPlace(cell) || marchGoals.has(cellKey(cell.x, cell.y));
  const canReach = (cell: Point) => !!wayTo(homePixel, cellCentre(cell.x, cell.y));
  for (let i = 0; i < MOST_TRIES; i++) {
    // 1 for the smallest search area, 2 for one twice as wide.
    const growth = Math.max(1, i / TRIES_NEARBY);
    const randomOffset = (distance: number) => Math.round(growth * distance * (2 * Math.random() - 1));
    const cell = { x: home.x + randomOffset(SEARCH_AREA.columns), y: home.y + randomOffset(SEARCH_AREA.rows) };
    if (!isTaken(cell) && canStand(cell) && !isAtHome(cell) && canReach(cell)) return cell;
  }
  return refuse(Text.NO_TARGET);
}

const isAtHome = ({ x, y }: Point): boolean =>
  REALMS.some((realm) => {
    const home = placeOfArea(homeOf(realm));
    return Math.abs(x - home.x) <= NEAR_HOME.columns && Math.abs(y - home.y) <= NEAR_HOME.rows;
  });

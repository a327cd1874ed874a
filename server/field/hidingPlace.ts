import { Text } from '../../src/core/texts';
import { cellCentre, type Point } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { refuse } from '../core/Refusal';
import { canStand, placeOfArea, wayTo } from './land';
import { holderOf } from './marches';
import { homeOf, OWN_REALM } from './realms';
import { siteAt } from './sites';

/** Cells in each direction. */
const AROUND = { columns: 12, rows: 44 };
const MOST_TRIES = 200;

/** A free cell near home where a monster can wait for its hunters. */
export function hidingPlace(server: GameServer): Point {
  const home = placeOfArea(homeOf(OWN_REALM));
  const from = cellCentre(home.x, home.y);
  for (let i = 0; i < MOST_TRIES; i++) {
    const cell = {
      x: home.x + Math.round(AROUND.columns * (2 * Math.random() - 1)),
      y: home.y + Math.round(AROUND.rows * (2 * Math.random() - 1)),
    };
    const isFar = Math.abs(cell.x - home.x) > 2 || Math.abs(cell.y - home.y) > 6;
    if (!isFar || !canStand(cell) || siteAt(server, cell) || holderOf(server, cell)) continue;
    if (wayTo(from, cellCentre(cell.x, cell.y))) return cell;
  }
  return refuse(Text.NO_TARGET);
}

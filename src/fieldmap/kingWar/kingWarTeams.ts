import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { type Point } from '../grid';
import { Phase, phaseAt } from './phase';
import { roomOf, startCells } from './startCells';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';

// At the beginning of a king war, the player places new teams on free cells of the start area of his side.

const FIRST_TEAM_NAME_TEXT = 912059;
/** Number of cells that the castle in the middle of a start area covers. */
const CASTLE_CELLS = 9;

export interface Team {
  /** Uids of the heroes; 0 for a free place. */
  heros: readonly (number | string)[];
}

/** Figures of a hero and soldiers that a team shows on the map instead of its own. */
export interface Phantom {
  pHeroUID?: number | string;
  pArmyUID?: number | string;
}

/** Uids of the heroes in a team, without its empty positions. */
export const heroesIn = (team: Team | undefined) => (team?.heros ?? []).filter((uid) => Number(uid) > 0);

/**
 * Sends a new team to a cell of the king war. `phantom`: the hero and soldiers that it shows instead of its own.
 * `otherTeams`: how many teams the player has there already.
 */
export function sendNewTeam(
  heroes: readonly (number | string)[],
  phantom: Phantom | undefined,
  otherTeams: number,
  cell: Point,
): void {
  const teamName = TemplateReader.getLanguageById((FIRST_TEAM_NAME_TEXT + otherTeams) as TextId);
  // Keys of teams in the king war end with 0.
  const teamKey = `${heroes.join(',')},0`;
  // -1 means that the team shows its own hero or soldiers.
  const shownFigures = `${phantom?.pHeroUID || -1},${phantom?.pArmyUID || -1}`;
  ResouMapLogic.sendCreateCollectOrHunt(teamName, teamKey, shownFigures, cell.x, cell.y);
}

/** Free cells for new teams in a start area, written as "x:y:width:height". Returns none if the area is full. */
export function freeStartCells(area: string, newTeams: number): Point[] {
  const land = {
    columns: ResouMapData.MapSizewidth,
    rows: ResouMapData.MapSizeheight,
    // A cell is taken if it is blocked, or if a march or an element is there.
    isTaken: (x: number, y: number) =>
      ResouMapData.getNoMoveNodeByXY(x, y) ||
      !!ResouMapData.getMarchingStation2(x, y) ||
      !!ResouMapData.getMapResDataToXY(x, y),
  };
  const room = roomOf(area, land);
  return isFull(room, newTeams) ? [] : startCells(room, land, newTeams);
}

/**
 * Whether a start area has too few cells for the teams of the player's side and the new ones. This can only happen
 * before the fighting begins, because until then no team may leave the start area.
 */
function isFull({ left, right, top, bottom }: ReturnType<typeof roomOf>, newTeams: number): boolean {
  const isPreparation = phaseAt(CharData.time).phase === Phase.PREPARES;
  const cellsForTeams = (right - left) * (bottom - top) - CASTLE_CELLS;
  const { length: teamsOfSide } = ResouMapData.getMarchingArrByFactionId(ResouMapData.MyFactionUid());
  return isPreparation && cellsForTeams < teamsOfSide + newTeams;
}

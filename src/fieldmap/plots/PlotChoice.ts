import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { plotsKeptWithout } from './connectedPlots';
import { areaCells, cellKey, cellOfKey, type Point } from '../grid';
import type { CellLooks } from './plotLooks';
import { countBits, hasPlot, type Rows } from './plotRows';
import { ResouMapData } from '../ResouMapData';
import { TREASURE_VARIANT } from '../shownMap';

const START_AREA_SIZE = areaCells({ x: 1, y: 2 }).length;

/**
 * The plots that the player has chosen to give up. Plots that would no longer be connected to the start area are lost
 * too.
 */
export class PlotChoice {
  /** The chosen plots, by `cellKey`. */
  private readonly AOccupiedMap = new Set<number>();
  /** The start area and the plots that the player's server keeps if it gives up the chosen ones. */
  private CurrOccupiedMap: Rows = new Map();

  constructor() {
    this.setCurrOccupiedMap();
  }

  get cells(): Point[] {
    return [...this.AOccupiedMap].map(cellOfKey);
  }

  /** Chooses a plot, or no longer chooses it. */
  toggle(x: number, y: number): void {
    const key = cellKey(x, y);
    const wasChosen = this.AOccupiedMap.delete(key);
    if (!wasChosen) this.AOccupiedMap.add(key);
    this.setCurrOccupiedMap();
  }

  /** Called when plots of any server have changed. Plots that the player has lost meanwhile are no longer chosen. */
  update(): void {
    for (const key of this.AOccupiedMap) {
      const { x, y } = cellOfKey(key);
      if (!ResouMapData.mayGiveUp(x, y)) this.AOccupiedMap.delete(key);
    }
    this.setCurrOccupiedMap();
  }

  private setCurrOccupiedMap(): void {
    this.CurrOccupiedMap = plotsKeptWithout(CrossServerLogic.inst.getOwnServiceID(), this.AOccupiedMap);
  }

  /** Number of plots that the player's server keeps. The cells of its start area are not plots. */
  get keptCount(): number {
    let cells = 0;
    for (const words of this.CurrOccupiedMap.values()) for (const word of words) cells += countBits(word);
    return cells - START_AREA_SIZE;
  }

  /** The picture that marks a cell while the player chooses. */
  lookOf(x: number, y: number, looks: CellLooks): string {
    const isBlocked = ResouMapData.getNoMoveNodeByXY(x, y, TREASURE_VARIANT);
    if (isBlocked) return looks.blocked;
    if (this.AOccupiedMap.has(cellKey(x, y))) return looks.chosen;
    const isKept = hasPlot(this.CurrOccupiedMap, x, y);
    if (isKept) return ResouMapData.mayGiveUp(x, y) ? looks.canGiveUp : looks.other;
    return isOwnPlot(x, y) ? looks.cutOff : looks.other;
  }
}

/** Whether the player's server holds a plot. */
export function isOwnPlot(x: number, y: number): boolean {
  const ownServer = CrossServerLogic.inst.getOwnServiceID();
  return (
    hasPlot(ResouMapData.OccupySpaceInfoMap.get(ownServer) ?? new Map(), x, y) ||
    ResouMapData.isShowOccupyTemporary(ResouMapData.OccupyTemporarySpaceInfoMap.get(ownServer), x, y)
  );
}

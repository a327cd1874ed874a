import type { Container } from 'pixi.js';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { CellMarks } from './CellMarks';
import { askToGiveUp } from './giveUpPlots';
import { areaCells, cellKey, cellOfKey, type Rect } from './grid';
import { PlotBorders, type Territory } from './PlotBorders';
import { plotColourOf } from './plotColours';
import { hasPlot, type Rows, countBits } from './plotRows';
import { plotsKeptWithout } from './connectedPlots';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import { TREASURE_VARIANT } from './shownMap';
import { AREA } from './elementTypes';

// A plot is a cell of the treasure map that a server has taken, permanently or for a limited time. This layer marks the
// plots in view with the colours of their servers, and counts down the temporary ones. The map calls `setShowRect` when
// the view has moved.
//
// The player can also give up plots that he has taken. `setType` then starts `GIVE_UP_MODE`: `Click` chooses a plot or
// no longer chooses it, `SaveOccupied` asks the player to confirm, and `CloseOccupied` ends the mode. Plots that would
// no longer be connected to the start area are lost too, so they are marked as well.

/** Id of the setting with the pictures for `CellLooks`, separated by commas. */
const LOOKS_SETTING = 801052;
const START_AREA_STAYS_TEXT = 802125;
const TAKEN_BY_ANOTHER_TEXT = 802143;
export const SHOW_MODE = 0;
export const GIVE_UP_MODE = 1;
const START_AREA_SIZE = areaCells({ x: 1, y: 2 }).length;
const COUNTDOWN_MARK = 'ResourceItem';

/** Pictures that mark cells. All but `temporary` are used while the player chooses plots to give up. */
interface CellLooks {
  /** Plot that the player can give up. */
  canGiveUp: string;
  /** Plot of another player, or no plot of the player's server. */
  other: string;
  blocked: string;
  /** Plot that is lost too, because it would no longer be connected to the start area. */
  cutOff: string;
  chosen: string;
  /** Temporary plot of the player's server. */
  temporary: string;
}

/** Layer of the treasure map that marks plots, and in which the player chooses plots to give up. */
export class RMap_OccupiedAreaLayer extends ComponentBasis {
  /** `SHOW_MODE` or `GIVE_UP_MODE`. */
  type = SHOW_MODE;
  /** The plots marked to be given up, by `cellKey`. */
  AOccupiedMap = new Map<number, boolean>();
  /** The plots that remain when the marked plots are given up. */
  CurrOccupiedMap: Rows = new Map();
  /**
   * Ends `GIVE_UP_MODE`. Called after the player has confirmed that he gives up the marked plots. Set by `RMap_LeftUI`.
   */
  CloseOccupied: (() => void) | null = null;
  /** Countdowns of temporary plots. The map draws them above the elements. */
  readonly times = new CellMarks();
  private readonly plots = this.addChild(new CellMarks());
  private readonly borders = new PlotBorders(this.node as Container);
  /** The cells in view, as last set by `setShowRect`. */
  private cells: Rect | null = null;
  /** End times of the plots with a countdown, in server milliseconds, by `cellKey`. */
  private readonly ends = new Map<number, number>();

  constructor() {
    super();
    this.touchable = false;
    GameEventManager.on(GameEventType.RMAP_OCCUPIED_UPDATA, this, this.OccupiedVariety);
    timer.frameLoop(1, this, this.TimeUpDate);
  }

  private static get ownServer(): number {
    return CrossServerLogic.inst.getOwnServiceID();
  }

  /** Starts `SHOW_MODE` or `GIVE_UP_MODE`. No plots are chosen to be given up yet. */
  setType(type: number): void {
    this.type = type;
    this.AOccupiedMap = new Map();
    this.setCurrOccupiedMap();
    this.setShowRect();
  }

  /** Marks the plots in a rectangle of cells. Without `cells`, updates the marks in the last rectangle. */
  setShowRect(cells: Rect | null = null): void {
    this.cells = cells ?? this.cells;
    if (!this.cells) return;
    if (this.type === GIVE_UP_MODE) this.AOccupyAreaShow(this.cells);
    else this.OccupyAreaShow(this.cells);
  }

  /** Marks the plots of each server in its colour. Temporary plots also get a countdown. */
  private OccupyAreaShow(cells: Rect): void {
    const plotMarks = new Map<number, string>();
    const countdowns = new Map<number, string>();
    this.ends.clear();
    for (const [server, lastingPlots] of ResouMapData.OccupySpaceInfoMap) {
      const looks = plotLooks(server, server === RMap_OccupiedAreaLayer.ownServer);
      const temporaryPlots = ResouMapData.OccupyTemporarySpaceInfoMap.get(server);
      eachCell(cells, (x, y) => {
        const key = cellKey(x, y);
        if (hasPlot(lastingPlots, x, y)) plotMarks.set(key, looks.lasting);
        const isTemporary = ResouMapData.isShowOccupyTemporary(temporaryPlots, x, y);
        if (!temporaryPlots || !isTemporary) return;
        const endTime = temporaryPlots.get(y)!.get(x)!;
        plotMarks.set(key, looks.temporary);
        countdowns.set(key, COUNTDOWN_MARK);
        this.ends.set(key, endTime);
      });
    }
    this.plots.show(plotMarks);
    this.times.show(countdowns);
    this.borders.show([...ResouMapData.OccupySpaceInfoMap.keys()].map(territoryOf), cells);
  }

  /** Marks all cells in `GIVE_UP_MODE`, and sends the number of plots that would remain to the interface. */
  private AOccupyAreaShow(cells: Rect): void {
    const looks = cellLooks();
    const marks = new Map<number, string>();
    eachCell(cells, (x, y) => marks.set(cellKey(x, y), this.giveUpLook(x, y, looks)));
    this.plots.show(marks);
    this.times.show(new Map());
    this.borders.show([], cells);
    // The cells of the start area are not plots.
    const plotsKept = countCells(this.CurrOccupiedMap) - START_AREA_SIZE;
    GameEventManager.event(GameEventType.RMAP_OCCUPIED_ADANDON_UPDATA, [plotsKept]);
  }

  /** The picture for a cell while the player chooses plots to give up. */
  private giveUpLook(x: number, y: number, looks: CellLooks): string {
    const isBlocked = ResouMapData.getNoMoveNodeByXY(x, y, TREASURE_VARIANT);
    if (isBlocked) return looks.blocked;
    const isChosen = this.AOccupiedMap.has(cellKey(x, y));
    if (isChosen) return looks.chosen;
    const isKept = hasPlot(this.CurrOccupiedMap, x, y);
    if (isKept) return ResouMapData.mayGiveUp(x, y) ? looks.canGiveUp : looks.other;
    return this.isOwnPlot(x, y) ? looks.cutOff : looks.other;
  }

  /** Whether the player's server holds a plot. */
  private isOwnPlot(x: number, y: number): boolean {
    const { ownServer } = RMap_OccupiedAreaLayer;
    return (
      hasPlot(ResouMapData.OccupySpaceInfoMap.get(ownServer) ?? new Map(), x, y) ||
      ResouMapData.isShowOccupyTemporary(ResouMapData.OccupyTemporarySpaceInfoMap.get(ownServer), x, y)
    );
  }

  /** The player taps a cell in `GIVE_UP_MODE`: chooses the plot to be given up, or no longer chooses it. */
  Click(x: number, y: number): void {
    if (this.type !== GIVE_UP_MODE) return;
    const isStartArea = ResouMapData.getMapResDataToXY(x, y, TREASURE_VARIANT)?.type === AREA;
    if (isStartArea) {
      prompt(START_AREA_STAYS_TEXT);
      return;
    }
    if (!ResouMapData.mayGiveUp(x, y)) {
      if (this.isOwnPlot(x, y)) prompt(TAKEN_BY_ANOTHER_TEXT);
      return;
    }
    // The second tap of a double tap would undo the first.
    stage.input.ignoreDoubleTap();
    const key = cellKey(x, y);
    const wasChosen = this.AOccupiedMap.delete(key);
    if (!wasChosen) this.AOccupiedMap.set(key, true);
    this.setCurrOccupiedMap();
    this.setShowRect();
  }

  /** Finds the plots that stay connected to the start area without the marked plots. */
  private setCurrOccupiedMap(): void {
    this.CurrOccupiedMap =
      this.type === GIVE_UP_MODE ? plotsKeptWithout(RMap_OccupiedAreaLayer.ownServer, this.AOccupiedMap) : new Map();
  }

  /** The player wants to give up the chosen plots. `lost`: number of plots that his server loses. */
  SaveOccupied(lost: number): void {
    if (lost > 0) askToGiveUp([...this.AOccupiedMap.keys()].map(cellOfKey), () => this.CloseOccupied?.());
  }

  /** Called when plots of any server have changed. Plots that the player has lost meanwhile are no longer chosen. */
  OccupiedVariety(): void {
    if (this.type === GIVE_UP_MODE) {
      for (const key of this.AOccupiedMap.keys()) {
        const { x, y } = cellOfKey(key);
        if (!ResouMapData.mayGiveUp(x, y)) this.AOccupiedMap.delete(key);
      }
      this.setCurrOccupiedMap();
    }
    this.setShowRect();
  }

  /** Called in each frame: updates the countdowns of temporary plots, and removes plots whose time is over. */
  TimeUpDate(): void {
    for (const [key, endMs] of this.ends) {
      const countdown = this.times.at(key);
      if (countdown) countdown.text = ComFunConfig.frameTime(Math.max(0, endMs / 1000 - CharData.time));
    }

    // Plots whose time is over are removed in the same way as plots that were given up.
    for (const [serverId, endTimes] of ResouMapData.OccupyTemporarySpaceInfoMap) {
      const coordinateInfo = endedPlots(endTimes);
      if (coordinateInfo.length) ResouMapLogic.recvGiveUpTreasureOccupySpace({ serverId, coordinateInfo });
    }
  }
}

/** The temporary plots whose time is over. `endTimes`: in server milliseconds, by row and column. */
function endedPlots(endTimes: ReadonlyMap<number, ReadonlyMap<number, number>>): { X: number; Y: number }[] {
  const plots: { X: number; Y: number }[] = [];
  for (const [y, columns] of endTimes)
    for (const [x, end] of columns) if (end / 1000 < CharData.time) plots.push({ X: x, Y: y });
  return plots;
}

/** The start area and all plots of a server. */
function territoryOf(server: number): Territory {
  const startArea = ResouMapData.getAreaByServiceID(server)?.point;
  const startCells = new Set(startArea && areaCells(startArea).map(({ x, y }) => cellKey(x, y)));
  const lastingPlots = ResouMapData.OccupySpaceInfoMap.get(server)!;
  const temporaryPlots = ResouMapData.OccupyTemporarySpaceInfoMap.get(server);
  return {
    colour: plotColourOf(server),
    has: (x, y) =>
      hasPlot(lastingPlots, x, y) ||
      startCells.has(cellKey(x, y)) ||
      ResouMapData.isShowOccupyTemporary(temporaryPlots, x, y),
  };
}

/** The pictures for the lasting and the temporary plots of a server. */
function plotLooks(server: number, isOwn: boolean): { lasting: string; temporary: string } {
  if (isOwn) return { lasting: 'img_green', temporary: cellLooks().temporary };
  // Number of the server's start area, which is also the number of its colour.
  const colour = ResouMapData.getAreaIdByServiceID(server);
  return { lasting: `img_country${colour}`, temporary: `img_temporary${colour}` };
}

function cellLooks(): CellLooks {
  const [canGiveUp, other, blocked, cutOff, chosen, temporary] = TemplateReader.getGameConfig(LOOKS_SETTING).split(',');
  return { canGiveUp, other, blocked, cutOff, chosen, temporary };
}

/** Number of cells in `rows`, which have one bit for each cell. */
function countCells(rows: Rows): number {
  let cells = 0;
  for (const words of rows.values()) for (const word of words) cells += countBits(word);
  return cells;
}

function eachCell({ x, y, width, height }: Rect, take: (x: number, y: number) => void): void {
  for (let column = x; column < x + width; column++) for (let row = y; row < y + height; row++) take(column, row);
}

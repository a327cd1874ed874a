import type { Container } from 'pixi.js';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { CellMarks } from '../CellMarks';
import { askToGiveUp } from './giveUpPlots';
import { areaCells, cellKey, type Rect } from '../grid';
import { PlotBorders, type Territory } from './PlotBorders';
import { plotColourOf } from './plotColours';
import { hasPlot } from './plotRows';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { TREASURE_VARIANT } from '../shownMap';
import { AREA } from '../elements/elementTypes';
import { PlotChoice, isOwnPlot } from './PlotChoice';
import { cellLooks, plotLooks } from './plotLooks';

// A plot is a cell of the treasure map that a server has taken, permanently or for a limited time. This layer marks the
// plots in view with the colours of their servers, and counts down the temporary ones. The map calls `setShowRect` when
// the view has moved.
//
// The player can also give up plots that he has taken. `setType` then starts `GIVE_UP_MODE`: a tap (`Click`) chooses a
// plot or no longer chooses it, and `SaveOccupied` asks the player to confirm.

const START_AREA_STAYS_TEXT = 802125;
const TAKEN_BY_ANOTHER_TEXT = 802143;
/** Modes of this layer: it shows the plots, or the player chooses plots to give up. */
export const SHOW_MODE = 0;
export const GIVE_UP_MODE = 1;
const COUNTDOWN_MARK = 'ResourceItem';

/** Layer of the treasure map that marks plots, and in which the player chooses plots to give up. */
export class RMap_OccupiedAreaLayer extends ComponentBasis {
  /** The plots that the player has chosen to give up; null in `SHOW_MODE`. */
  private choice: PlotChoice | null = null;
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

  get type(): typeof SHOW_MODE | typeof GIVE_UP_MODE {
    return this.choice ? GIVE_UP_MODE : SHOW_MODE;
  }

  /** Starts `SHOW_MODE` or `GIVE_UP_MODE`. No plots are chosen to be given up yet. */
  setType(type: typeof SHOW_MODE | typeof GIVE_UP_MODE): void {
    this.choice = type === GIVE_UP_MODE ? new PlotChoice() : null;
    this.redraw();
  }

  /** Marks the plots in the cells that are in view now. */
  setShowRect(cells: Rect): void {
    this.cells = cells;
    this.redraw();
  }

  private redraw(): void {
    // Before the first `setShowRect`, nothing is in view.
    if (!this.cells) return;
    if (this.choice) this.AOccupyAreaShow(this.cells, this.choice);
    else this.OccupyAreaShow(this.cells);
  }

  /** Draws `SHOW_MODE`: marks the plots of each server in its colour. Temporary plots also get a countdown. */
  private OccupyAreaShow(cells: Rect): void {
    const plotMarks = new Map<number, string>();
    const countdowns = new Map<number, string>();
    this.ends.clear();
    for (const [server, permanentPlots] of ResouMapData.OccupySpaceInfoMap) {
      const looks = plotLooks(server);
      // End times by row and column.
      const temporaryPlots = ResouMapData.OccupyTemporarySpaceInfoMap.get(server);
      eachCell(cells, (x, y) => {
        const key = cellKey(x, y);
        if (hasPlot(permanentPlots, x, y)) plotMarks.set(key, looks.permanent);
        // False if the time of the plot is over.
        const isTemporary = ResouMapData.isShowOccupyTemporary(temporaryPlots, x, y);
        const end = temporaryPlots?.get(y)?.get(x);
        if (!isTemporary || end === undefined) return;
        plotMarks.set(key, looks.temporary);
        countdowns.set(key, COUNTDOWN_MARK);
        // `TimeUpDate` writes the remaining time.
        this.ends.set(key, end);
      });
    }
    this.plots.show(plotMarks);
    this.times.show(countdowns);
    this.borders.show([...ResouMapData.OccupySpaceInfoMap.keys()].map(territoryOf), cells);
  }

  /** Draws `GIVE_UP_MODE`: marks all cells, and sends the number of plots that would remain to the interface. */
  private AOccupyAreaShow(cells: Rect, choice: PlotChoice): void {
    const looks = cellLooks();
    const marks = new Map<number, string>();
    eachCell(cells, (x, y) => marks.set(cellKey(x, y), choice.lookOf(x, y, looks)));
    this.plots.show(marks);
    this.times.show(new Map());
    this.borders.show([], cells);
    GameEventManager.event(GameEventType.RMAP_OCCUPIED_ADANDON_UPDATA, [choice.keptCount]);
  }

  /** The player taps a cell in `GIVE_UP_MODE`: chooses the plot to be given up, or no longer chooses it. */
  Click(x: number, y: number): void {
    if (!this.choice) return;
    const isStartArea = ResouMapData.getMapResDataToXY(x, y, TREASURE_VARIANT)?.type === AREA;
    if (isStartArea) {
      prompt(START_AREA_STAYS_TEXT);
      return;
    }
    if (!ResouMapData.mayGiveUp(x, y)) {
      if (isOwnPlot(x, y)) prompt(TAKEN_BY_ANOTHER_TEXT);
      return;
    }
    // The second tap of a double tap would undo the first.
    stage.input.ignoreDoubleTap();
    this.choice.toggle(x, y);
    this.redraw();
  }

  /**
   * The player wants to give up the chosen plots: asks him to confirm. `endMode`: ends `GIVE_UP_MODE` after he has
   * confirmed.
   */
  SaveOccupied(endMode: () => void): void {
    const plots = this.choice?.cells ?? [];
    if (plots.length) askToGiveUp(plots, endMode);
  }

  /** Called when plots of any server have changed. */
  OccupiedVariety(): void {
    this.choice?.update();
    this.redraw();
  }

  /** Called in each frame: updates the countdowns of temporary plots, and removes plots whose time is over. */
  TimeUpDate(): void {
    for (const [key, endMs] of this.ends) {
      const countdown = this.times.at(key);
      if (countdown) countdown.text = ComFunConfig.frameTime(Math.max(0, endMs / 1000 - CharData.time));
    }

    // Plots whose time is over are removed in the same way as plots that were given up.
    for (const [serverId, endTimes] of ResouMapData.OccupyTemporarySpaceInfoMap) {
      const coordinateInfo: { X: number; Y: number }[] = [];
      for (const [y, columns] of endTimes)
        for (const [x, endMs] of columns) if (endMs / 1000 < CharData.time) coordinateInfo.push({ X: x, Y: y });
      if (coordinateInfo.length) ResouMapLogic.recvGiveUpTreasureOccupySpace({ serverId, coordinateInfo });
    }
  }
}

/** The start area and all plots of a server. */
function territoryOf(server: number): Territory {
  const startArea = ResouMapData.getAreaByServiceID(server)?.point;
  const startCells = new Set(startArea && areaCells(startArea).map(({ x, y }) => cellKey(x, y)));
  const permanentPlots = ResouMapData.OccupySpaceInfoMap.get(server)!;
  const temporaryPlots = ResouMapData.OccupyTemporarySpaceInfoMap.get(server);
  return {
    colour: plotColourOf(server),
    has: (x, y) =>
      hasPlot(permanentPlots, x, y) ||
      startCells.has(cellKey(x, y)) ||
      ResouMapData.isShowOccupyTemporary(temporaryPlots, x, y),
  };
}

function eachCell({ x, y, width, height }: Rect, take: (x: number, y: number) => void): void {
  for (let column = x; column < x + width; column++) for (let row = y; row < y + height; row++) take(column, row);
}

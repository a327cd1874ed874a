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
import { areaCells, cellKey, cellOfKey, type Point, type Rect } from './grid';
import { AREA } from './ManResClass';
import { hasPlot, type Rows } from './plotRows';
import { countBits, plotsKeptWithout } from './plots';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';

const LOOKS_SETTING = 801052;
const START_AREA_STAYS_TEXT = 802125;
const TAKEN_BY_ANOTHER_TEXT = 802143;
const SHOW_MODE = 0;
const GIVE_UP_MODE = 1;
const HOME_CELLS = areaCells({ x: 1, y: 2 }).length;
const COUNTDOWN_MARK = 'ResourceItem';

/**
 * Draws the plots (the cells that each server has taken). In `GIVE_UP_MODE` the player marks some of his own plots to
 * give them up.
 */
export class RMap_OccupiedAreaLayer extends ComponentBasis {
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

  setShowRect(cells: Rect | null = null): void {
    this.cells = cells ?? this.cells;
    if (!this.cells) return;
    if (this.type === GIVE_UP_MODE) this.AOccupyAreaShow(this.cells);
    else this.OccupyAreaShow(this.cells);
  }

  setType(type: number): void {
    this.type = type;
    this.AOccupiedMap = new Map();
    this.setCurrOccupiedMap();
    this.setShowRect();
  }

  private OccupyAreaShow(cells: Rect): void {
    const looks = new Map<number, string>();
    const times = new Map<number, string>();
    const ownTemporary = TemplateReader.getGameConfig(LOOKS_SETTING).split(',')[5];
    this.ends.clear();
    for (const [server, rows] of ResouMapData.OccupySpaceInfoMap) {
      const place = ResouMapData.getAreaIdByServiceID(server);
      const isOwn = server === RMap_OccupiedAreaLayer.ownServer;
      const temporary = ResouMapData.OccupyTemporarySpaceInfoMap.get(server);
      eachCell(cells, (x, y) => {
        const key = cellKey(x, y);
        if (hasPlot(rows, x, y)) looks.set(key, isOwn ? 'img_green' : `img_country${place}`);
        if (!temporary?.size || !ResouMapData.isShowOccupyTemporary(temporary, x, y)) return;
        looks.set(key, isOwn ? ownTemporary : `img_temporary${place}`);
        times.set(key, COUNTDOWN_MARK);
        this.ends.set(key, temporary.get(y)!.get(x)!);
      });
    }
    this.plots.show(looks);
    this.times.show(times);
  }

  private isOwnPlot(x: number, y: number): boolean {
    const { ownServer } = RMap_OccupiedAreaLayer;
    return (
      hasPlot(ResouMapData.OccupySpaceInfoMap.get(ownServer) ?? new Map(), x, y) ||
      ResouMapData.isShowOccupyTemporary(ResouMapData.OccupyTemporarySpaceInfoMap.get(ownServer), x, y)
    );
  }

  private AOccupyAreaShow(cells: Rect): void {
    const [kept, other, blocked, lost, marked] = TemplateReader.getGameConfig(LOOKS_SETTING).split(',');
    const looks = new Map<number, string>();
    eachCell(cells, (x, y) => {
      const key = cellKey(x, y);
      let look = other;
      if (ResouMapData.getNoMoveNodeByXY(x, y, 0)) look = blocked;
      else if (this.AOccupiedMap.has(key)) look = marked;
      else if (hasPlot(this.CurrOccupiedMap, x, y)) look = ResouMapData.mayGiveUp(x, y) ? kept : other;
      else if (this.isOwnPlot(x, y)) look = lost;
      looks.set(key, look);
    });
    this.plots.show(looks);
    this.times.show(new Map());
    let count = 0;
    for (const words of this.CurrOccupiedMap.values()) for (const word of words) count += countBits(word);
    GameEventManager.event(GameEventType.RMAP_OCCUPIED_ADANDON_UPDATA, [count - HOME_CELLS]);
  }

  /** Finds the plots that stay connected to the start area without the marked plots. */
  private setCurrOccupiedMap(): void {
    this.CurrOccupiedMap =
      this.type === GIVE_UP_MODE ? plotsKeptWithout(RMap_OccupiedAreaLayer.ownServer, this.AOccupiedMap) : new Map();
  }

  Click(x: number, y: number): void {
    if (this.type !== GIVE_UP_MODE) return;
    if (ResouMapData.getMapResDataToXY(x, y, 0)?.type === AREA) {
      prompt(START_AREA_STAYS_TEXT);
      return;
    }
    if (!ResouMapData.mayGiveUp(x, y)) {
      if (this.isOwnPlot(x, y)) prompt(TAKEN_BY_ANOTHER_TEXT);
      return;
    }
    stage.input.ignoreDoubleTap();
    const key = cellKey(x, y);
    if (!this.AOccupiedMap.delete(key)) this.AOccupiedMap.set(key, true);
    this.setCurrOccupiedMap();
    this.setShowRect();
  }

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

  SaveOccupied(lost: number): void {
    if (lost > 0) askToGiveUp([...this.AOccupiedMap.keys()].map(cellOfKey), () => this.CloseOccupied?.());
  }

  /**
   * Updates the countdowns of temporary plots. When the time of a plot is over, the plot is removed in the same way as
   * a plot that was given up.
   */
  TimeUpDate(): void {
    for (const [key, end] of this.ends) {
      const label = this.times.at(key);
      if (label) label.text = ComFunConfig.frameTime(Math.max(0, end / 1000 - CharData.time));
    }
    for (const [serverId, rows] of ResouMapData.OccupyTemporarySpaceInfoMap) {
      const over: Point[] = [];
      for (const [y, columns] of rows)
        for (const [x, end] of columns) if (end / 1000 < CharData.time) over.push({ x, y });
      if (!over.length) continue;
      const coordinateInfo = over.map(({ x, y }) => ({ X: x, Y: y }));
      ResouMapLogic.recvGiveUpTreasureOccupySpace({ serverId, coordinateInfo });
    }
  }
}

function eachCell({ x, y, width, height }: Rect, take: (x: number, y: number) => void): void {
  for (let column = x; column < x + width; column++) for (let row = y; row < y + height; row++) take(column, row);
}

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
import { bitsOf, keptWithout } from './plots';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';

const LOOKS = 801052;
const START_AREA_STAYS_TEXT = 802125;
const TAKEN_BY_ANOTHER_TEXT = 802143;
const SHOWS = 0;
const GIVES_UP = 1;
const HOME_CELLS = areaCells({ x: 1, y: 2 }).length;
const COUNTDOWN = 'ResourceItem';

/** The plots of all servers. In the second mode the player marks some of his own to give them up. */
export class RMap_OccupiedAreaLayer extends ComponentBasis {
  type = SHOWS;
  /** The plots that are marked. */
  AOccupiedMap = new Map<number, boolean>();
  /** Those that would stay. */
  CurrOccupiedMap: Rows = new Map();
  /** Closes what the plots are managed with, before they are given up. */
  CloseOccupied: (() => void) | null = null;
  /** How long temporary plots last: the map lays it over what stands there. */
  readonly times = new CellMarks();
  private readonly plots = this.addChild(new CellMarks());
  private cells: Rect | null = null;
  /** Ends of the plots whose time is shown, in milliseconds. */
  private readonly ends = new Map<number, number>();

  constructor() {
    super();
    this.touchable = false;
    GameEventManager.on(GameEventType.RMAP_OCCUPIED_UPDATA, this, this.OccupiedVariety);
    timer.frameLoop(1, this, this.TimeUpDate);
  }

  private static get own(): number {
    return CrossServerLogic.inst.getOwnServiceID();
  }

  setShowRect(cells: Rect | null = null): void {
    this.cells = cells ?? this.cells;
    if (!this.cells) return;
    if (this.type === GIVES_UP) this.AOccupyAreaShow(this.cells);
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
    const ownTemporary = TemplateReader.getGameConfig(LOOKS).split(',')[5];
    this.ends.clear();
    for (const [server, rows] of ResouMapData.OccupySpaceInfoMap) {
      const place = ResouMapData.getAreaIdByServiceID(server);
      const isOwn = server === RMap_OccupiedAreaLayer.own;
      const temporary = ResouMapData.OccupyTemporarySpaceInfoMap.get(server);
      eachCell(cells, (x, y) => {
        const key = cellKey(x, y);
        if (hasPlot(rows, x, y)) looks.set(key, isOwn ? 'img_green' : `img_country${place}`);
        if (!temporary?.size || !ResouMapData.isShowOccupyTemporary(temporary, x, y)) return;
        looks.set(key, isOwn ? ownTemporary : `img_temporary${place}`);
        times.set(key, COUNTDOWN);
        this.ends.set(key, temporary.get(y)!.get(x)!);
      });
    }
    this.plots.show(looks);
    this.times.show(times);
  }

  private isOwnPlot(x: number, y: number): boolean {
    const { own } = RMap_OccupiedAreaLayer;
    return (
      hasPlot(ResouMapData.OccupySpaceInfoMap.get(own) ?? new Map(), x, y) ||
      ResouMapData.isShowOccupyTemporary(ResouMapData.OccupyTemporarySpaceInfoMap.get(own), x, y)
    );
  }

  private AOccupyAreaShow(cells: Rect): void {
    const [kept, other, blocked, lost, marked] = TemplateReader.getGameConfig(LOOKS).split(',');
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
    for (const words of this.CurrOccupiedMap.values()) for (const word of words) count += bitsOf(word);
    GameEventManager.event(GameEventType.RMAP_OCCUPIED_ADANDON_UPDATA, [count - HOME_CELLS]);
  }

  /** What hangs together with the start area without the marked plots. */
  private setCurrOccupiedMap(): void {
    this.CurrOccupiedMap =
      this.type === GIVES_UP ? keptWithout(RMap_OccupiedAreaLayer.own, this.AOccupiedMap) : new Map();
  }

  Click(x: number, y: number): void {
    if (this.type !== GIVES_UP) return;
    if (ResouMapData.getMapResDataToXY(x, y, 0)?.type === AREA) {
      prompt(START_AREA_STAYS_TEXT);
      return;
    }
    if (!ResouMapData.mayGiveUp(x, y)) {
      if (this.isOwnPlot(x, y)) prompt(TAKEN_BY_ANOTHER_TEXT);
      return;
    }
    stage.input.endTap();
    const key = cellKey(x, y);
    if (!this.AOccupiedMap.delete(key)) this.AOccupiedMap.set(key, true);
    this.setCurrOccupiedMap();
    this.setShowRect();
  }

  OccupiedVariety(): void {
    if (this.type === GIVES_UP) {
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

  /** Counts down, and ends plots whose time is over as if their server had given them up. */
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

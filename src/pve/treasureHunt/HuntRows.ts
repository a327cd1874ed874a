import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf, UiComponent } from '../../engine/ui/UiComponent';
import { type CellView, drawContent } from './huntCell';
import { InstanceXBLogic } from './InstanceXBLogic';

/** The components that show the rows. They change their positions with each move. */
const ROWS = ['com_row1', 'com_row2', 'com_row3', 'com_row4'] as const;
/** Positions of the rows, from the front row to the farthest. */
const POSITIONS = [0, 1, 2, 3] as const;
const FRONT = 0;
const FARTHEST = 3;
const VISIBLE = [0, 1, 2] as const;
/** Look of a row at each position: its scale, and the pages of `row` (for the row) and `rowstate` (for its cells). */
const LOOKS = [
  { scale: 1, rowPage: 0, cellPage: 0 },
  { scale: 0.9, rowPage: 1, cellPage: 1 },
  { scale: 0.8, rowPage: 1, cellPage: 2 },
  { scale: 0.8, rowPage: 3, cellPage: 2 },
];
/** Indexes of the cells that a row shows. The middle one is in the player's column. */
const LEFTMOST_CELL = 0;
const MIDDLE_CELL = 2;
const RIGHTMOST_CELL = 4;
const CELLS_PER_ROW = 5;
const TEXT_SIZE = 20;
/** Page of `c_color` for cells without enemies. */
const NO_COLOR_PAGE = 0;
/** The rows draw their new cells before they move. */
const FRAMES_BEFORE_MOVE = 3;
const SLIDE_MS = 500;
const LEAVE_MS = 600;

/**
 * The next four rows of the ruins, with the player's column in the middle. The front row is at position 0: the player
 * enters it next. The farthest one is at position 3 and becomes visible only when the rows move.
 *
 * `move` shows the player's move: the rows slide sideways to his new column (`runToRow`), and then one row forward
 * (`runToNext`). The component of the row that has left the screen then shows the new farthest row (`endMove`).
 */
export class HuntRows {
  /** Whether a move is being shown. It continues if the window closes meanwhile. */
  isMoving = false;
  /** Vertical places of the rows, the front row first. */
  private readonly aryRowY: number[];
  /** Vertical place below the screen, to which the front row moves. */
  private readonly leavingY: number;
  private readonly rowX: number;
  /**
   * Of the front row, only the three cells that the player can reach are visible. Distance of the middle one from
   * `MIDDLE_CELL`: 0, except while the rows slide sideways (see `move`).
   */
  private myIndex = 0;

  constructor(
    private readonly view: UiOf<'FuBen/com_teamlist'>,
    private readonly onTap: (floor: number, column: number) => void,
  ) {
    this.aryRowY = ROWS.map((name) => view.getChild(name).y);
    const [frontY, secondY] = this.aryRowY;
    this.leavingY = 2 * frontY - secondY;
    this.rowX = view.getChild('com_row1').x;
    for (const name of ROWS) {
      const row = view.getChild(name);
      row.getChild('n17').setRenderer(this, (index, cell) => this.onRenderFubenItem(row, index, cell));
    }
  }

  private get hunt() {
    return InstanceXBLogic.inst;
  }

  /** The number in the name of the component at each position, for example 1 for `com_row1`. */
  private get order(): number[] {
    // Kept there while the window is closed.
    return (this.hunt.m_aryComRow ??= [1, 2, 3, 4]);
  }

  /** The component that shows the row at a position. */
  private rowAt(position: number) {
    return this.view.getChild(ROWS[this.order[position] - 1]);
  }

  /** The list of the five cells in the row at a position. */
  private cellsAt(position: number) {
    return this.rowAt(position).getChild('n17');
  }

  /** The cell of the front row in a column; null if it is not drawn. */
  cellInFront(column: number): UiComponent | null {
    return this.cellsAt(FRONT).rowAt(column - this.hunt.m_fbData!.curIndex + MIDDLE_CELL) as UiComponent | null;
  }

  // Drawing

  /** Puts the rows at their places for the time between two moves of the player. */
  placeRows(): void {
    this.myIndex = 0;
    for (const position of POSITIONS) {
      const row = this.rowAt(position);
      row.setXY(this.rowX, this.aryRowY[position]);
      const { scale, rowPage } = LOOKS[position];
      row.setPage('row', rowPage);
      const cells = this.cellsAt(position);
      cells.setScale(scale, scale);
      cells.alpha = position === FARTHEST ? 0 : 1;
    }

    // The farthest row is drawn first, so that nearer rows cover those behind them.
    const { view } = this;
    const farthestFirst = [...POSITIONS].reverse().map((position) => this.rowAt(position));
    const layersOfRows = farthestFirst.map((row) => view.getChildIndex(row)).sort((a, b) => a - b);
    farthestFirst.forEach((row, i) => view.setChildIndex(row, layersOfRows[i]));
  }

  /** Draws the cells of all rows; none behind the last row of the ruins. */
  drawCells(): void {
    const { ruins, m_fbData: map } = this.hunt;
    for (const position of POSITIONS) {
      const isInRuins = !!ruins && map!.curFloor + position <= ruins.row;
      this.cellsAt(position).numItems = isInRuins ? CELLS_PER_ROW : 0;
    }
  }

  /** Draws one of the five cells in a row. */
  private onRenderFubenItem(row: UiOf<'FuBen/hunt_row'>, index: number, cell: CellView): void {
    const { m_fbData: map } = this.hunt;
    if (!map || !this.hunt.ruins) return;
    const position = POSITIONS.find((at) => this.rowAt(at) === row)!;
    const isFrontRow = position === FRONT;
    const [floor, column] = [map.curFloor + position, map.curIndex + (index - MIDDLE_CELL)];
    cell.name = `cell_${floor}_${column}`;

    // The cell gets the look of its row. Distant rows are scaled down, but their texts keep their size.
    const { scale, cellPage } = LOOKS[position];
    const arrow = cell.getTransition('ani_arrow');
    arrow.stop();
    cell.setPage('c_color', NO_COLOR_PAGE);
    cell.setPage('rowstate', cellPage);
    for (const name of ['txt_name', 'text_buff'] as const) cell.getChild(name).fontSize = TEXT_SIZE / scale;
    // The player can reach the cell ahead of him and those beside it.
    const cellAhead = MIDDLE_CELL + this.myIndex;
    const isOutOfReach = isFrontRow && Math.abs(index - cellAhead) > 1;
    cell.alpha = isOutOfReach ? 0 : 1;

    cell.offAll(this);
    cell.onClick(this, () => this.onTap(floor, column));
    const content = this.hunt.cellOf(floor, column);
    drawContent(cell, content, { floor, column, isFrontRow });
    if (content && isFrontRow) arrow.repeat();
  }

  // Moving

  /**
   * Shows the player's move into the front row: straight ahead, or to the cell on one `side` (-1 left, 1 right). The
   * map must already have his new column.
   */
  move(side: number, onEnd: () => void): void {
    this.isMoving = true;
    // `drawCells` puts the new column in the middle. Before a sideways move, the rows are therefore shifted by the width
    // of a cell, so that they seem unchanged until they slide; `myIndex` keeps the same three cells visible.
    this.myIndex = -side;
    this.drawCells();
    if (side) {
      const cellWidth = this.view.getChild('com_row1').getChild('n17').rowAt(0)?.width ?? 0;
      for (const position of VISIBLE) this.rowAt(position).x = this.rowX + side * cellWidth;
    }

    const moveForward = () => this.runToNext(() => this.endMove(onEnd));
    timer.frameOnce(FRAMES_BEFORE_MOVE, this, () => (side ? this.runToRow(side, moveForward) : moveForward()));
  }

  /** Slides the rows sideways until the player's new column is in the middle. */
  private runToRow(side: number, onEnd: () => void): void {
    // Three of the five cells in the front row are visible. A move to the right changes them from 0, 1, 2 to 1, 2, 3.
    const [disappearing, appearing] = side > 0 ? [LEFTMOST_CELL, MIDDLE_CELL + 1] : [RIGHTMOST_CELL, MIDDLE_CELL - 1];
    this.fadeCell(FRONT, disappearing, 0);
    this.fadeCell(FRONT, appearing, 1);
    for (const position of VISIBLE) {
      // All rows arrive together, so only one of them reports its arrival.
      const isLast = position === VISIBLE.length - 1;
      const onSlideEnd = isLast ? Callback.of(null, onEnd) : undefined;
      Tween.to(this.rowAt(position), { x: this.rowX }, SLIDE_MS, undefined, onSlideEnd);
    }
  }

  /** Moves every row one position forward. The front row (position 0) leaves the screen. */
  private runToNext(onEnd: () => void): void {
    this.myIndex = 0;
    for (const position of [1, 2, 3]) {
      const newPosition = position - 1;
      const { scale } = LOOKS[newPosition];
      Tween.to(this.rowAt(position), { y: this.aryRowY[newPosition] }, SLIDE_MS);
      Tween.to(this.cellsAt(position), { scaleX: scale, scaleY: scale }, SLIDE_MS);
    }
    // The new front row hides its outermost cells, which the player cannot reach.
    for (const outermost of [LEFTMOST_CELL, RIGHTMOST_CELL]) this.fadeCell(1, outermost, 0);
    this.rowAt(FARTHEST).getTransition('ani_fadein').play();
    const frontRow = this.rowAt(FRONT);
    frontRow.getTransition('ani_fadeout').play();
    // Waits for the last frame of `ani_fadeout`, which would hide the row at its new place.
    const onTweenEnd = () => timer.frameOnce(1, this, onEnd);
    Tween.to(frontRow, { y: this.leavingY }, LEAVE_MS, undefined, Callback.of(null, onTweenEnd));
  }

  /** Makes the component of the row that has left the screen the new farthest row. */
  private endMove(onEnd: () => void): void {
    const [leftScreen, ...others] = this.order;
    this.hunt.m_aryComRow = [...others, leftScreen];
    this.placeRows();
    this.isMoving = false;
    onEnd();
  }

  /** Shows or hides a cell gradually. */
  private fadeCell(position: number, index: number, alpha: number): void {
    const cell = this.cellsAt(position).rowAt(index);
    if (cell) Tween.to(cell, { alpha }, SLIDE_MS);
  }
}

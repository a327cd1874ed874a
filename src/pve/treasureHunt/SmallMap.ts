import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { InstanceXBFBData } from './InstanceXBFBData';
import { CellKind } from './huntRules';
import { InstanceXBLogic } from './InstanceXBLogic';
import { textPropsByNum } from './huntBuffs';

/** Rows that the small map shows: at most so many, beginning with some that lie ahead of the player. */
const MAP_LINES = 9;
const MAP_AHEAD = 5;

/**
 * Controller pages for something in a cell: `open` while it is still there, `done` after the player has dealt with it.
 */
export interface Pages {
  open: number;
  done: number;
}

/** Pages of `c_state` on the small map. */
const MAP_PAGES: Record<CellKind, Pages> = {
  [CellKind.GROUND]: { open: 1, done: 1 },
  [CellKind.ENEMY]: { open: 5, done: 7 },
  [CellKind.CHEST]: { open: 3, done: 6 },
  [CellKind.BUFF]: { open: 4, done: 4 },
  [CellKind.SHOP]: { open: 2, done: 8 },
};
const UNEXPLORED_PAGE = 0;

/** Cell state: enemies defeated or chest opened. Other values above 0 mean that the player has only passed the cell. */
const DEALT_WITH = 1;

/** A cell of the small map. */
interface MapCell {
  row: number;
  column: number;
  /** Whether the player has reached the row of the cell. */
  passed: boolean;
}

/**
 * The small map of a run through the ruins, with the player's cell and the rows around it. What a cell holds is visible
 * as soon as the player has reached its row. Beside the map are the buffs that he has collected in this run.
 */
export class SmallMap {
  private m_aryFbMap: MapCell[] = [];
  private m_aryFbBuff: { buffId: number; num: number }[] = [];

  constructor(private readonly view: UiOf<'FuBen/com_teamlist'>) {
    view.getChild('img_map').setRenderer(this, this.onRenderMapItem);
    view.getChild('list_buff').setRenderer(this, this.drawBuff);
  }

  /** Shows the small map with the rows around the player, and the buffs that he has collected in this run. */
  show(): void {
    const { ruins, m_fbData } = this.hunt;
    if (!ruins || !m_fbData) return;
    const { row: rows, list: columns } = ruins;
    const topRow = Math.min(rows, m_fbData.curFloor + MAP_AHEAD);
    this.m_aryFbMap = cellsOfSmallMap(topRow, columns, m_fbData);
    this.placeMap(columns, topRow);

    this.m_aryFbBuff = [...m_fbData.aryFbBuff]
      .filter(([id]) => id > 0)
      .sort(([a], [b]) => a - b)
      .map(([buffId, num]) => ({ buffId, num }));
    this.view.getChild('list_buff').numItems = this.m_aryFbBuff.length;
  }

  /** Centres the small map on its ground, and points the marker at the player's cell. */
  private placeMap(columns: number, topRow: number): void {
    const { view } = this;
    const { curFloor: playersRow, curIndex: playersColumn } = this.hunt.m_fbData!;
    const list = view.getChild('img_map');
    const ground = view.getChild('bg_smallmap');
    // Cells are squares, with the same gap between rows as between columns.
    const { width: cellSize } = list.roomFor(1);
    const { columnGap: gap } = list;
    const cellDistance = cellSize + gap;
    list.width = columns * cellDistance - gap;
    list.x = ground.x + (ground.width - list.width) / 2;
    list.numItems = this.m_aryFbMap.length;
    const [columnsBefore, rowsAbove] = [playersColumn - 1, topRow - playersRow];
    const cellX = list.x + columnsBefore * cellDistance;
    const cellY = list.y + rowsAbove * cellDistance;
    // The marker stands on the middle of the cell.
    const marker = view.getChild('img_choice');
    marker.setXY(cellX + cellSize / 2 - marker.width / 2, cellY + cellSize / 2 - marker.height);
  }

  /** Draws a cell of the small map. What it holds is visible as soon as the player has reached its row. */
  private onRenderMapItem(index: number, item: UiOf<'FuBen/com_teamlist.img_map_item'>): void {
    const { row, column, passed: isReached } = this.m_aryFbMap[index];
    if (!isReached) {
      item.setPage('c_state', UNEXPLORED_PAGE);
      return;
    }
    const { kind } = this.hunt.cellOf(row, column) ?? { kind: CellKind.GROUND };
    const { open, done } = MAP_PAGES[kind];
    item.setPage('c_state', this.isDone(kind, row, column) ? done : open);
  }

  /** Whether the player has visited a shop, opened a chest or beaten enemies. He can pass the latter two untouched. */
  private isDone(kind: CellKind, row: number, column: number): boolean {
    const state = this.hunt.m_fbData?.aryFb.get(row)?.get(column) ?? 0;
    const wasEntered = state > 0;
    return kind === CellKind.SHOP ? wasEntered : state === DEALT_WITH;
  }

  private drawBuff(index: number, item: UiOf<'FuBen/com_teamlist.list_buff_item'>): void {
    const { buffId, num } = this.m_aryFbBuff[index];
    const buff = TemplateReader.getTemplateById(TemplateReader.HBUFF, buffId);
    ComSlot.setComSlot(item.getChild('img_buff').getChild('com_slot'), `${ComSlot.ITEM}:${buff?.item}:${num}`);
    item.getChild('text_shuxing').text = textPropsByNum(buffId, num);
  }

  private get hunt() {
    return InstanceXBLogic.inst;
  }
}

/** The cells of the small map, from the top row downwards. */
function cellsOfSmallMap(
  topRow: number,
  columns: number,
  { curFloor: playersRow, aryFbPass: passedRows }: InstanceXBFBData,
): MapCell[] {
  const bottomRow = Math.max(1, topRow - MAP_LINES + 1);
  const cells: MapCell[] = [];
  for (let row = topRow; row >= bottomRow; row--) {
    const isReached = !!passedRows.get(row) || row === playersRow;
    for (let column = 1; column <= columns; column++) cells.push({ row, column, passed: isReached });
  }
  return cells;
}

import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { TriggerShopLogic } from '../../shop/TriggerShopLogic';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { showRewards } from '../../ui/widgets/showRewards';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { FULL_HEALTH } from '../expedition/expeditionRules';
import { showEnemy } from '../figures';
import { showPower, showRevivals } from './huntCounts';
import { canReach, type Cell, CellKind, mapRowId } from './huntRules';
import { iconOf, textPropsByNum } from './huntBuffs';
import { type Pages, SmallMap } from './SmallMap';
import { InstanceXBLogic, type Step } from './InstanceXBLogic';

const ROWS = ['com_row1', 'com_row2', 'com_row3', 'com_row4'] as const;
/** Positions of the visible rows, from the front row to the farthest. */
const POSITIONS = [0, 1, 2, 3] as const;
const FARTHEST = 3;
const CELLS_PER_ROW = 5;
const LEFTMOST_CELL = 0;
const MIDDLE_CELL = 2;
const RIGHTMOST_CELL = 4;
/** Look of the rows by position: their scale, and the pages of `row` (for a row) and `rowstate` (for its cells). */
const SCALES = [1, 0.9, 0.8, 0.8];
const ROW_PAGES = [0, 1, 1, 3];
const CELL_ROW_PAGES = [0, 1, 2, 2];
const TEXT_SIZE = 20;
/** Page of `c_color` for cells without enemies. */
const NO_COLOR_PAGE = 0;
const SLIDE_MS = 500;
const LEAVE_MS = 600;
/** The player moves on when the label of a collected buff has disappeared, or at the latest after this time. */
const MAX_LABEL_MS = 4000;
const FRAMES_AFTER_DISPLAY = 30;
/** The rows draw their new cells before they move. */
const FRAMES_BEFORE_MOVE = 3;

/** Display states of a cell (pages of its controller `states`). */
enum CellPage {
  GROUND,
  CHEST,
  ENEMY,
  NOTHING,
  CHEST_OPENED,
  ENEMY_BEATEN,
  BUFF,
  SHOP,
  SHOP_VISITED,
}

const CELL_PAGES: Record<CellKind, Pages> = {
  [CellKind.GROUND]: { open: CellPage.GROUND, done: CellPage.GROUND },
  [CellKind.ENEMY]: { open: CellPage.ENEMY, done: CellPage.ENEMY_BEATEN },
  [CellKind.CHEST]: { open: CellPage.CHEST, done: CellPage.CHEST_OPENED },
  [CellKind.BUFF]: { open: CellPage.BUFF, done: CellPage.BUFF },
  [CellKind.SHOP]: { open: CellPage.SHOP, done: CellPage.SHOP_VISITED },
};

type CellView = UiOf<'FuBen/hunt_row.n17_item'>;

/**
 * Map of a run: shows the next four rows. With each move the player enters the front row.
 *
 * A tap on a cell requests the move (`onClickContentItem`); where enemies stand, a battle comes first. The reply calls
 * `checkNextRow`, which first shows what the player has found. Then `runNextRow` lets the rows slide sideways and
 * forward, and at the end `clearFbData` takes over the new map. The move stays in `m_nextData` until then, so that it
 * can be shown later if the window closes meanwhile.
 */
export class InstanceXBTeam extends QF_Dialog<'FuBen/com_teamlist'> {
  /** Numbers of the components `com_row1` to `com_row4`, the front row first. */
  private m_aryComRow = [1, 2, 3, 4];
  /** Vertical places of the rows, the front row first. */
  private readonly aryRowY: number[];
  /** Vertical place below the screen, to which the front row moves. */
  private readonly leavingY: number;
  private readonly rowX: number;
  /**
   * Only three cells of the front row are visible. Distance of the middle one from the middle of the row: 0, except
   * while the player moves sideways.
   */
  private myIndex = 0;
  /** The animation of a move is running; until it ends the map must not change. */
  private isPlaying = false;
  private readonly smallMap = new SmallMap(this.view);

  constructor() {
    super('FuBen/com_teamlist');
    const { view } = this;
    this.aryRowY = ROWS.map((name) => view.getChild(name).y);
    const [frontY, secondY] = this.aryRowY;
    this.leavingY = 2 * frontY - secondY;
    this.rowX = view.getChild('com_row1').x;
    ROWS.forEach((name, i) =>
      view
        .getChild(name)
        .getChild('n17')
        .setRenderer(this, (index, cell) => this.onRenderFubenItem(i + 1, index, cell)),
    );
    view.getChild('btn_shop').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_XB_SHOP));
    view.getChild('n55').onClick(this, openHelp);
  }

  override onClickHelp(): void {
    explain(Text.HUNT_HELP, this.m_btnHelp);
  }

  /** The component that shows the row at a position. The components take turns: position 0 is the front row. */
  private rowAt(position: number) {
    return this.view.getChild(ROWS[this.m_aryComRow[position] - 1]);
  }

  /** The list of the five cells in the row at a position. */
  private cellsAt(position: number) {
    return this.rowAt(position).getChild('n17');
  }

  /**
   * Shows the map. If the player has not seen his last move yet, for example because of a battle, shows it a moment
   * later.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { hunt } = this;
    hunt.sendGetInfo();
    this.resetRows();
    const { m_nextData: unseenMove, m_fbData: mapBeforeMove } = hunt;
    const canShowMove = !!unseenMove && !!mapBeforeMove;
    if (canShowMove) {
      this.showState();
      timer.frameOnce(FRAMES_AFTER_DISPLAY, this, this.continueAfterDisplay);
    } else {
      InstanceXBLogic.sendGetFBInfo();
      this.update();
    }

    GameEventManager.on(GameEventType.INSTANCE_XB_UPDATE, this, this.showState);
    GameEventManager.on(GameEventType.INSTANCE_XB_FB_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.INSTANCE_XB_FB_SHOWTIPS, this, openHelp);
    GameEventManager.on(GameEventType.INSTANCE_XB_SHOW_NEXT_ROW, this, this.checkNextRow, [false]);
    GameEventManager.on(GameEventType.INSTANCE_XB_FINISH, this, this.closeAfterRun);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showShopButton);
    // The player moves on when he has closed both the rewards of a chest and the shop.
    const { EVENT_SHOW_ACHIEVE: REWARDS_CLOSED, COMMON_XIANSHI_SHOP_PANEL_CLOSE: SHOP_CLOSED } = GameEventType;
    const { COMMON_OBTAIN_DIALOG: REWARDS, INSTANCE_XB_SHOP: SHOP } = PanelManageIdx;
    GameEventManager.on(REWARDS_CLOSED, this, this.continueUnlessOpen, [SHOP]);
    GameEventManager.on(SHOP_CLOSED, this, this.continueUnlessOpen, [REWARDS]);

    this.showShopButton();
    showPower(this);
    showRevivals(this);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_XB);
    return true;
  }

  /**
   * Puts the rows at their places when the window opens, unless they are still moving because it was closed only for a
   * moment.
   */
  private resetRows(): void {
    // A step whose animation had only begun when the window closed is shown again from its start.
    const isRowMoving = Tween.has(this.rowAt(0));
    if (!isRowMoving) this.isPlaying = false;
    if (this.isPlaying) return;
    this.m_aryComRow = this.hunt.m_aryComRow ??= this.m_aryComRow;
    this.myIndex = 0;
    this.placeRows();
  }

  /** Requests the data again, because a reply may have been lost with the connection. */
  override socketReconnect(): void {
    if (this.isPlaying) return;
    this.hunt.sendGetInfo();
    InstanceXBLogic.sendGetFBInfo();
  }

  private closeAfterRun(): void {
    this.hunt.sendGetInfo();
    this.closeInterfaceAndRestore();
  }

  private showShopButton(): void {
    this.view.getChild('btn_shop').visible = isShopOpen();
  }

  // Map and progress

  /** Redraws the map, unless a move is being shown: the map then changes at its end. */
  private update(): void {
    const { m_fbData, m_data } = this.hunt;
    if (!m_fbData || !m_data || this.isPlaying) return;
    const areAllExplored = !this.hunt.ruins;
    if (areAllExplored) {
      this.closeInterfaceAndRestore();
      return;
    }
    for (const position of POSITIONS) this.fillRow(position);
    this.smallMap.show();
    this.showState();
  }

  /** Puts the four visible rows of the ruins at their places for the time between two moves of the player. */
  private placeRows(): void {
    for (const position of POSITIONS) {
      const row = this.rowAt(position);
      row.setXY(this.rowX, this.aryRowY[position]);
      row.setPage('row', ROW_PAGES[position]);
      const cells = this.cellsAt(position);
      cells.setScale(SCALES[position], SCALES[position]);
      // The farthest row becomes visible only when the rows move.
      cells.alpha = position === FARTHEST ? 0 : 1;
    }
    this.orderRows();
  }

  /** Draws the farthest row first, so that nearer rows cover those behind them. */
  private orderRows(): void {
    const { view } = this;
    const farthestFirst = [...POSITIONS].reverse().map((position) => this.rowAt(position));
    const layersOfRows = farthestFirst.map((row) => view.getChildIndex(row)).sort((a, b) => a - b);
    farthestFirst.forEach((row, i) => view.setChildIndex(row, layersOfRows[i]));
  }

  /** Draws the cells of a row; none behind the last row of the ruins. */
  private fillRow(position: number): void {
    const { ruins } = this.hunt;
    const floor = this.hunt.m_fbData!.curFloor + position;
    this.cellsAt(position).numItems = ruins && floor <= ruins.row ? CELLS_PER_ROW : 0;
  }

  /** Shows how far the ruins are explored. */
  private showState(): void {
    const { m_data } = this.hunt;
    const bar = this.view.getChild('bar_tansuodu');
    bar.max = this.hunt.ruins?.evtcount ?? 1;
    bar.value = m_data?.nowVal ?? 0;
  }

  /** Draws one of the five cells in the row that `component` (1 to 4) shows. */
  private onRenderFubenItem(component: number, index: number, cell: CellView): void {
    const { m_fbData: map } = this.hunt;
    if (!map || !this.hunt.ruins) return;
    const position = this.m_aryComRow.indexOf(component);
    const isFrontRow = position === 0;
    // The player enters the front row next. His column is in the middle.
    const [floor, column] = [map.curFloor + position, map.curIndex + (index - MIDDLE_CELL)];
    cell.name = `cell_${floor}_${column}`;

    // The cell gets the look of its row. Distant rows are scaled down, but their texts keep their size.
    const arrow = cell.getTransition('ani_arrow');
    arrow.stop();
    cell.setPage('c_color', NO_COLOR_PAGE);
    cell.setPage('rowstate', CELL_ROW_PAGES[position]);
    for (const name of ['txt_name', 'text_buff'] as const) cell.getChild(name).fontSize = TEXT_SIZE / SCALES[position];
    const isOutOfReach = isFrontRow && !this.isReachable(index);
    cell.alpha = isOutOfReach ? 0 : 1;

    cell.offAll(this);
    cell.onClick(this, this.onClickContentItem, [floor, column]);
    const content = this.hunt.cellOf(floor, column);
    if (content) this.drawContent(cell, content, { floor, column, isFrontRow });
    else cell.setPage('states', CellPage.NOTHING);
    if (content && isFrontRow) arrow.repeat();
  }

  /** Whether the player can reach a cell of the front row: the one ahead of him, or one beside it. */
  private isReachable(index: number): boolean {
    // While the player moves sideways, the cell that was ahead of him is `myIndex` beside the middle.
    const cellAhead = MIDDLE_CELL + this.myIndex;
    return Math.abs(index - cellAhead) <= 1;
  }

  /** Draws what a cell holds: enemies, a chest, a buff, a shop or only ground. */
  private drawContent(
    cell: CellView,
    { picture, kind, parameter }: Cell,
    { floor, column, isFrontRow }: { floor: number; column: number; isFrontRow: boolean },
  ): void {
    cell.getChild('lod_bg').url = ResConfig.getXunbaoBgIcon(picture);
    const isEnemy = kind === CellKind.ENEMY;
    // If the player's last move, which is still to be shown, leads into this cell, he has beaten the enemies there.
    const isJustBeaten = isEnemy && isFrontRow && column === this.hunt.m_nextData?.fbData?.index;
    const isDone = this.hunt.m_fbData!.isResolved(floor, column) || isJustBeaten;
    const { open, done } = CELL_PAGES[kind];
    cell.setPage('states', isDone ? done : open);
    if (isEnemy) this.drawEnemy(cell, parameter, isFrontRow ? this.healthInFront(column) : FULL_HEALTH);
    if (kind === CellKind.BUFF) {
      cell.getChild('loader_buff').url = iconOf(parameter);
      cell.getChild('text_buff').text = textPropsByNum(parameter);
    }
  }

  /** Health of the enemies in a cell of the front row. They keep the wounds of battles that the player has lost. */
  private healthInFront(column: number): number {
    const team = this.hunt.m_MapNpcHp.get(column);
    return team?.heros.length ? team.hpPercent : FULL_HEALTH;
  }

  /** Draws a group of enemies by its leader, with its health. */
  private drawEnemy(cell: CellView, group: number, health: number): void {
    // "name|hero id"
    const [name, leader] = (this.hunt.m_MapNpcDesc.get(group) ?? '').split('|');
    // The last digit of a group's id is its strength, which has a colour.
    cell.setPage('c_color', group % 10);
    cell.getChild('txt_name').text = name;
    if (leader) showEnemy(cell.getChild('loader_npc'), leader);
    const healthBar = cell.getChild('n49');
    healthBar.max = FULL_HEALTH;
    healthBar.value = health;
  }

  // Moves into the next row

  /** Moves the player into a cell of the front row. If enemies are there, he first chooses a team to fight them. */
  private onClickContentItem(floor: number, column: number): void {
    const { m_fbData, m_nextData } = this.hunt;
    const isMoving = !!m_nextData || this.isPlaying;
    const isFrontRow = floor === m_fbData?.curFloor;
    if (isMoving || !m_fbData || !isFrontRow) return;
    const cell = this.hunt.cellOf(floor, column);
    if (!cell || !canReach(m_fbData.curIndex, column)) return;
    const hasEnemies = cell.kind === CellKind.ENEMY && !m_fbData.isResolved(floor, column);
    if (hasEnemies)
      openPanel(PanelManageIdx.INSTANCE_XB_SELECT_TEAM, {
        tempId: mapRowId(this.hunt.ruins!.id, floor),
        colId: column,
        batId: cell.parameter,
      });
    else InstanceXBLogic.sendStepRow(column);
  }

  /** Shows the player's move after he has seen what he found, unless a window is still open that belongs to it. */
  private continueUnlessOpen(panel: PanelManageIdx): void {
    if (!ManageBasis.PanelManage.IsPanelShow(panel)) this.checkNextRow(true);
  }

  private continueAfterDisplay(): void {
    this.continueUnlessOpen(PanelManageIdx.COMMON_OBTAIN_DIALOG);
  }

  /**
   * Shows the player's move into the next row. If he finds something there that has its own window, first opens only
   * the window. Closing it calls this function again, with `hasSeenFind`.
   */
  private checkNextRow(hasSeenFind: boolean): void {
    const { m_nextData: step, m_fbData: map } = this.hunt;
    if (!step?.fbData || !map || this.isPlaying) return;
    const { index: column } = step.fbData;
    const cell = this.hunt.cellOf(map.curFloor, column);
    const hasFind = !!cell && !map.isResolved(map.curFloor, column);
    const hasOpenedWindow = hasFind && !hasSeenFind && showFind(cell, step);
    if (hasOpenedWindow) return;
    this.isPlaying = true;
    if (cell?.kind === CellKind.BUFF) {
      // The player moves on when the label with the buff has disappeared.
      this.showBuff(cell.parameter, column);
      return;
    }
    if (hasFind && hasSeenFind) prompt(Text.ONWARD);
    this.runNextRow();
  }

  /** Shows a label with the collected buff over its cell, and then the player's move. */
  private showBuff(buff: number, column: number): void {
    const index = column - this.hunt.m_fbData!.curIndex + MIDDLE_CELL;
    const cell = this.cellsAt(0).rowAt(index) as UiComponent | null;
    const place = cell ?? this.view;
    const { x, y } = place.localToStage(place.width / 2, place.height / 2);
    // If the label does not report its end, the player moves on after this time.
    timer.once(MAX_LABEL_MS, this, this.runNextRow);
    CommonLabelController.addController({
      strConName: 'com_iconratelabel',
      strTxName: 'up_taxes',
      x,
      y,
      parent: this,
      scaleX: this.view.scaleX,
      scaleY: this.view.scaleY,
      isCentred: true,
      complete: Callback.of(this, this.runNextRow),
      mapParam: { itemURL: iconOf(buff), itemValue: textPropsByNum(buff), rate: 1 },
    });
  }

  /** Starts the animation of the move. If the run is over, shows its result instead. */
  private runNextRow(): void {
    // `showBuff` calls this function when its label has disappeared, and also by a timer. Only the first call counts.
    timer.clear(this, this.runNextRow);
    const { m_nextData: step, m_fbData: map } = this.hunt;
    const wasShownAlready = !this.isPlaying || Tween.has(this.rowAt(0));
    if (wasShownAlready || !step?.fbData || !map) return;
    if (step.finish) {
      this.finish(step.finish);
      return;
    }

    // The rows slide sideways if the player enters another column, and then move forward.
    const { index: newColumn } = step.fbData;
    const side = Math.sign(newColumn - map.curIndex);
    map.curIndex = newColumn;
    this.drawNewColumn(side);
    const isStraightAhead = side === 0;
    timer.frameOnce(FRAMES_BEFORE_MOVE, this, isStraightAhead ? this.runToNext : this.runToRow);
  }

  /**
   * Draws the rows with the player's new column in the middle. After a step to the `side` (-1 left, 1 right), shifts
   * them by the width of a cell, so that they seem unchanged until they slide.
   */
  private drawNewColumn(side: number): void {
    // In the front row, the same three cells stay visible.
    this.myIndex = -side;
    for (const position of POSITIONS) this.fillRow(position);
    if (!side) return;
    const cellWidth = this.view.getChild('com_row1').getChild('n17').rowAt(0)?.width ?? 0;
    for (const position of [0, 1, 2]) this.rowAt(position).x = this.rowX + side * cellWidth;
  }

  /** Shows or hides a cell gradually while the rows slide. */
  private fadeCell(position: number, index: number, alpha: number): void {
    const cell = this.cellsAt(position).rowAt(index);
    if (cell) Tween.to(cell, { alpha }, SLIDE_MS);
  }

  /** Slides the rows sideways until the player's new column is in the middle, and then moves them forward. */
  private runToRow(): void {
    // `drawNewColumn` has set `myIndex` to -1 for a move to the right.
    const isToRight = this.myIndex < 0;
    // Three of the five cells in the front row are visible. A move to the right changes them from 0, 1, 2 to 1, 2, 3.
    const [disappearing, appearing] = isToRight ? [LEFTMOST_CELL, MIDDLE_CELL + 1] : [RIGHTMOST_CELL, MIDDLE_CELL - 1];
    this.fadeCell(0, disappearing, 0);
    this.fadeCell(0, appearing, 1);
    for (const position of [0, 1, 2]) {
      const isLast = position === 2;
      const onEnd = isLast ? Callback.of(this, this.runToNext) : undefined;
      Tween.to(this.rowAt(position), { x: this.rowX }, SLIDE_MS, undefined, onEnd);
    }
  }

  /** Moves every row one position forward. The front row (position 0) leaves the screen. */
  private runToNext(): void {
    this.myIndex = 0;
    for (const position of [1, 2, 3]) {
      const newPosition = position - 1;
      const scale = SCALES[newPosition];
      Tween.to(this.rowAt(position), { y: this.aryRowY[newPosition] }, SLIDE_MS);
      Tween.to(this.cellsAt(position), { scaleX: scale, scaleY: scale }, SLIDE_MS);
    }
    // The new front row hides its outermost cells, which the player cannot reach.
    for (const outermost of [LEFTMOST_CELL, RIGHTMOST_CELL]) this.fadeCell(1, outermost, 0);
    this.rowAt(FARTHEST).getTransition('ani_fadein').play();
    const frontRow = this.rowAt(0);
    frontRow.getTransition('ani_fadeout').play();
    Tween.to(frontRow, { y: this.leavingY }, LEAVE_MS, undefined, Callback.of(this, this.onTweenEnd));
  }

  private onTweenEnd(): void {
    timer.frameOnce(1, this, this.clearFbData);
  }

  /** Ends the player's move into the next row, after its animation: replaces the old map by the server's new one. */
  private clearFbData(): void {
    const { hunt } = this;
    const newMap = hunt.m_nextData?.fbData;
    this.isPlaying = false;

    // The second row is the new front row, and the component of the row that has left the screen now shows the farthest
    // one.
    const [leftScreen, ...others] = this.m_aryComRow;
    this.m_aryComRow = [...others, leftScreen];
    // Keeps the order for the next time the window opens.
    hunt.m_aryComRow = this.m_aryComRow;

    if (newMap) hunt.updateFBMsg(newMap);
    // The enemies in the new front row have not fought yet, so they have no wounds.
    hunt.m_MapNpcHp.clear();
    this.placeRows();
    this.update();
    // The player's progress has its own request.
    hunt.sendGetInfo();
  }

  /** Ends the run and shows its result. `tab` is the id of the explored ruins, or `ENDED_SHORT`. */
  private finish(tab: number): void {
    const { hunt } = this;
    const { m_finishData: finalMap } = hunt;
    if (finalMap) hunt.updateFBMsg(finalMap);
    hunt.m_fbData!.curFloor = 0;
    hunt.m_nextData = hunt.m_finishData = null;
    this.isPlaying = false;
    openPanel(PanelManageIdx.INSTANCE_XB_RESULT, { tab, curinfos: finalMap?.curinfos ?? [] });
  }

  override onHide(): void {
    super.onHide();
    this.hunt.m_aryComRow = this.m_aryComRow;
  }

  private get hunt() {
    return InstanceXBLogic.inst;
  }
}

/**
 * Opens a window with what the player has found: the contents of a chest, or a shop. Returns whether his move has to
 * wait until the window is closed.
 */
function showFind({ kind }: Cell, { finish: isRunOver, awards }: Step): boolean {
  switch (kind) {
    case CellKind.ENEMY:
      // After a victory, the move has to wait until the player returns from the battle.
      return true;
    case CellKind.CHEST:
      // At the end of a run, the result window shows the rewards.
      if (isRunOver || !awards.length) return false;
      showRewards(awards);
      return true;
    case CellKind.SHOP:
      if (!isShopOpen()) return false;
      openPanel(PanelManageIdx.INSTANCE_XB_SHOP);
      return true;
    default:
      return false;
  }
}

/** Despite its name, `getIsOpenTimesShop` returns true if no shop is open. */
const isShopOpen = () => !TriggerShopLogic.inst.getIsOpenTimesShop();

const openHelp = () => openPanel(PanelManageIdx.INSTANCE_XB_HELP);

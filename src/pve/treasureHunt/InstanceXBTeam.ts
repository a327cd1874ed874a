import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { TriggerShopLogic } from '../../shop/TriggerShopLogic';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { showRewards } from '../../ui/widgets/showRewards';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { showPower, showRevivals } from './huntCounts';
import { HuntRows } from './HuntRows';
import { canReach, type Cell, CellKind, mapRowId } from './huntRules';
import { iconOf, textPropsByNum } from './huntBuffs';
import { SmallMap } from './SmallMap';
import { InstanceXBLogic } from './InstanceXBLogic';

/** Longest time for which the label of a collected buff delays the rows. */
const MAX_LABEL_MS = 4000;
const FRAMES_AFTER_DISPLAY = 30;

interface EnteredCell {
  cell: Cell | null;
  column: number;
  /** The player enters the cell for the first time, so he has not seen yet what is there. */
  isNew: boolean;
}

/**
 * Map of a run: shows the next four rows of the ruins (`HuntRows`). With each move the player enters the front row:
 *
 * 1. `onClickContentItem`: the player taps a cell, which requests the move. Enemies there must be defeated first.
 * 2. `checkNextRow`: the reply has arrived. If the player has found a chest or a shop, its window opens first.
 * 3. `continueMove`: that window is closed, or the player has returned from the battle. A found buff is shown as a label.
 * 4. `runNextRow`: the rows move. At the end of the run, its result opens instead.
 * 5. `clearFbData`: the new map replaces the old one.
 *
 * Until the last step, `m_fbData` is the map before the move, and `m_nextData` is the reply with the new one.
 * `updateFBMsg` then replaces the map and clears the reply.
 */
export class InstanceXBTeam extends QF_Dialog<'FuBen/com_teamlist'> {
  private readonly rows = new HuntRows(this.view, (floor, column) => this.onClickContentItem(floor, column));
  private readonly smallMap = new SmallMap(this.view);

  constructor() {
    super('FuBen/com_teamlist');
    const { view } = this;
    view.getChild('btn_shop').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_XB_SHOP));
    view.getChild('n55').onClick(this, openHelp);
  }

  private get hunt() {
    return InstanceXBLogic.inst;
  }

  override onClickHelp(): void {
    explain(Text.HUNT_HELP, this.m_btnHelp);
  }

  /**
   * Shows the rows of cells ahead of the player. If he has left the window during a move, for example for a battle, the
   * move continues. Otherwise requests the present map.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { hunt } = this;
    hunt.sendGetInfo();
    // The rows may still be moving if the window was closed only for a moment.
    if (!this.rows.isMoving) this.rows.placeRows();
    const hasUnseenMove = !!hunt.m_nextData && !!hunt.m_fbData;
    if (hasUnseenMove) {
      this.showState();
      timer.frameOnce(FRAMES_AFTER_DISPLAY, this, this.continueMove, [
        { unlessOpen: PanelManageIdx.COMMON_OBTAIN_DIALOG },
      ]);
    } else {
      InstanceXBLogic.sendGetFBInfo();
      this.update();
    }

    GameEventManager.on(GameEventType.INSTANCE_XB_UPDATE, this, this.showState);
    GameEventManager.on(GameEventType.INSTANCE_XB_FB_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.INSTANCE_XB_FB_SHOWTIPS, this, openHelp);
    GameEventManager.on(GameEventType.INSTANCE_XB_FINISH, this, this.closeAfterRun);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showShopButton);
    // The reply to a move has arrived.
    GameEventManager.on(GameEventType.INSTANCE_XB_SHOW_NEXT_ROW, this, this.checkNextRow, []);
    // The move continues when the player has closed both the rewards of a chest and the shop.
    const { EVENT_SHOW_ACHIEVE: REWARDS_CLOSED, COMMON_XIANSHI_SHOP_PANEL_CLOSE: SHOP_CLOSED } = GameEventType;
    const { COMMON_OBTAIN_DIALOG: REWARDS, INSTANCE_XB_SHOP: SHOP } = PanelManageIdx;
    GameEventManager.on(REWARDS_CLOSED, this, this.continueMove, [{ unlessOpen: SHOP }]);
    GameEventManager.on(SHOP_CLOSED, this, this.continueMove, [{ unlessOpen: REWARDS }]);

    this.showShopButton();
    showPower(this);
    showRevivals(this);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_XB);
    return true;
  }

  // A move, in the order of its steps

  /**
   * Requests a move into a cell of the front row. If enemies are there, the player first chooses a team to fight them.
   */
  private onClickContentItem(floor: number, column: number): void {
    const { m_fbData: map, m_nextData: unseenMove } = this.hunt;
    const isMoving = !!unseenMove || this.isPlaying;
    const isFrontRow = floor === map?.curFloor;
    if (isMoving || !map || !isFrontRow) return;
    const cell = this.hunt.cellOf(floor, column);
    if (!cell || !canReach(map.curIndex, column)) return;
    const hasEnemies = cell.kind === CellKind.ENEMY && !map.isResolved(floor, column);
    if (hasEnemies)
      openPanel(PanelManageIdx.INSTANCE_XB_SELECT_TEAM, {
        tempId: mapRowId(this.hunt.ruins!.id, floor),
        colId: column,
        batId: cell.parameter,
      });
    else InstanceXBLogic.sendStepRow(column);
  }

  /**
   * The cell that the player enters by the move that is still to be shown. Null if there is no such move, or if it is
   * being shown already.
   */
  private get enteredCell(): EnteredCell | null {
    const { m_nextData: step, m_fbData: map } = this.hunt;
    if (!step?.fbData || !map || this.isPlaying) return null;
    const { index: column } = step.fbData;
    const cell = this.hunt.cellOf(map.curFloor, column);
    return { cell, column, isNew: !!cell && !map.isResolved(map.curFloor, column) };
  }

  /** The reply to a move has arrived. A find with its own window is shown before the rows move. */
  private checkNextRow(): void {
    const entered = this.enteredCell;
    if (!entered) return;
    const { finish: hasRunEnded, awards } = this.hunt.m_nextData!;
    const kind = entered.isNew ? entered.cell!.kind : CellKind.GROUND;
    // After a victory, the player first returns from the battle. `onDisplay` then continues the move.
    if (kind === CellKind.ENEMY) return;
    // At the end of a run, the result window shows the rewards.
    if (kind === CellKind.CHEST && !hasRunEnded && awards.length) showRewards(awards);
    else if (kind === CellKind.SHOP && isShopOpen()) openPanel(PanelManageIdx.INSTANCE_XB_SHOP);
    else this.runAfterBuff(entered);
  }

  /** Continues a move after the player has seen his find, unless another window that belongs to it is still open. */
  private continueMove({ unlessOpen: otherWindow }: { unlessOpen: PanelManageIdx }): void {
    const entered = this.enteredCell;
    if (!entered || ManageBasis.PanelManage.IsPanelShow(otherWindow)) return;
    if (entered.isNew && entered.cell!.kind !== CellKind.BUFF) prompt(Text.ONWARD);
    this.runAfterBuff(entered);
  }

  /** Moves the rows. If the player has entered a cell with a buff, first shows it as a label over this cell. */
  private runAfterBuff({ cell, column }: EnteredCell): void {
    if (cell?.kind !== CellKind.BUFF) {
      this.runNextRow();
      return;
    }
    const { parameter: buff } = cell;
    // The rows move when the label has disappeared, at the latest after `MAX_LABEL_MS`.
    timer.once(MAX_LABEL_MS, this, this.runNextRow);
    const place = this.rows.cellInFront(column) ?? this.view;
    const { x, y } = place.localToStage(place.width / 2, place.height / 2);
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

  /** Moves the rows to the player's new place. If his run is over, shows its result instead. */
  private runNextRow(): void {
    // After a buff, both its label and a timer call this function. Only the first call counts.
    timer.clear(this, this.runNextRow);
    const { hunt } = this;
    const { m_nextData: step, m_fbData: map } = hunt;
    if (this.rows.isMoving || !step?.fbData || !map) return;

    if (step.finish) {
      // The new map of the run's last move.
      const finalMap = hunt.m_finishData!;
      hunt.updateFBMsg(finalMap);
      hunt.m_fbData!.curFloor = 0;
      hunt.m_finishData = null;
      openPanel(PanelManageIdx.INSTANCE_XB_RESULT, { tab: step.finish, curinfos: finalMap.curinfos });
      return;
    }

    const { index: newColumn } = step.fbData;
    const side = Math.sign(newColumn - map.curIndex);
    map.curIndex = newColumn;
    this.rows.move(side, () => this.clearFbData());
  }

  /** Ends the move when the rows have arrived: replaces the old map by the server's new one. */
  private clearFbData(): void {
    const { hunt } = this;
    const newMap = hunt.m_nextData?.fbData;
    if (newMap) hunt.updateFBMsg(newMap);
    // The enemies in the new front row have not fought yet, so they have no wounds.
    hunt.m_MapNpcHp.clear();
    this.update();
    // The player's progress has its own request.
    hunt.sendGetInfo();
  }

  /** Whether a move is being shown: the label of a buff, or the moving rows. Until its end, the map must not change. */
  private get isPlaying(): boolean {
    const isLabelShown = timer.isPending(this, this.runNextRow);
    return isLabelShown || this.rows.isMoving;
  }

  // Drawing

  /** Redraws the map, unless a move is being shown: `clearFbData` then redraws it. */
  private update(): void {
    const { m_fbData, m_data } = this.hunt;
    if (!m_fbData || !m_data || this.isPlaying) return;
    const areAllExplored = !this.hunt.ruins;
    if (areAllExplored) {
      this.closeInterfaceAndRestore();
      return;
    }
    this.rows.drawCells();
    this.smallMap.show();
    this.showState();
  }

  /** Shows how far the ruins are explored. */
  private showState(): void {
    const { m_data } = this.hunt;
    const bar = this.view.getChild('bar_tansuodu');
    bar.max = this.hunt.ruins?.evtcount ?? 1;
    bar.value = m_data?.nowVal ?? 0;
  }

  private showShopButton(): void {
    this.view.getChild('btn_shop').visible = isShopOpen();
  }

  // Lost connection and end of the run

  /** Requests the data again, because a reply may have been lost with the connection. */
  override socketReconnect(): void {
    if (this.isPlaying) return;
    this.hunt.sendGetInfo();
    InstanceXBLogic.sendGetFBInfo();
  }

  /** Called when the player has closed the result of his run. */
  private closeAfterRun(): void {
    this.hunt.sendGetInfo();
    this.closeInterfaceAndRestore();
  }
}

const openHelp = () => openPanel(PanelManageIdx.INSTANCE_XB_HELP);

/** Despite its name, `getIsOpenTimesShop` returns true if no shop is open. */
const isShopOpen = () => !TriggerShopLogic.inst.getIsOpenTimesShop();

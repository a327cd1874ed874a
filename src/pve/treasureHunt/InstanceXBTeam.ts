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
import { canReach, CellKind, mapRowId, type Cell } from './huntRules';
import { iconOf, textPropsByNum } from './huntBuffs';
import { SmallMap } from './SmallMap';
import { InstanceXBLogic, type Step } from './InstanceXBLogic';

/** The player moves on when the label of a collected buff has disappeared, or at the latest after this time. */
const MAX_LABEL_MS = 4000;
const FRAMES_AFTER_DISPLAY = 30;

/**
 * Map of a run: shows the next four rows of the ruins (`HuntRows`). With each move the player enters the front row.
 *
 * A tap on a cell requests the move (`onClickContentItem`); where enemies stand, a battle comes first. The reply calls
 * `checkNextRow`, which first shows what the player has found. Then `runNextRow` moves the rows, and at the end
 * `clearFbData` takes over the new map. The move stays in `m_nextData` until then, so that it can be shown later if the
 * window closes meanwhile.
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

  /**
   * Whether a move is being shown: first the label of a buff, then the moving rows. Until its end, the map must not
   * change.
   */
  private get isPlaying(): boolean {
    return timer.isPending(this, this.runNextRow) || this.rows.isMoving;
  }

  override onClickHelp(): void {
    explain(Text.HUNT_HELP, this.m_btnHelp);
  }

  /**
   * Shows the map. If the player has not seen his last move yet, for example because of a battle, shows it a moment
   * later.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { hunt } = this;
    hunt.sendGetInfo();
    // The rows may still be moving if the window was closed only for a moment.
    if (!this.rows.isMoving) this.rows.placeRows();
    const { m_nextData: unseenMove, m_fbData: mapBeforeMove } = hunt;
    const canShowMove = !!unseenMove && !!mapBeforeMove;
    if (canShowMove) {
      this.showState();
      timer.frameOnce(FRAMES_AFTER_DISPLAY, this, this.continueUnlessOpen, [PanelManageIdx.COMMON_OBTAIN_DIALOG]);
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
    if (cell?.kind === CellKind.BUFF) this.showBuff(cell.parameter, column);
    else {
      if (hasFind && hasSeenFind) prompt(Text.ONWARD);
      this.runNextRow();
    }
  }

  /** Shows a label with the collected buff over its cell. When the label has disappeared, the player moves on. */
  private showBuff(buff: number, column: number): void {
    const place = this.rows.cellInFront(column) ?? this.view;
    const { x, y } = place.localToStage(place.width / 2, place.height / 2);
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

  /** Moves the rows to the player's new place. If his run is over, shows its result instead. */
  private runNextRow(): void {
    // After a buff, both its label and a timer call this function. Only the first call counts.
    timer.clear(this, this.runNextRow);
    const { hunt } = this;
    const { m_nextData: step, m_fbData: map } = hunt;
    if (this.rows.isMoving || !step?.fbData || !map) return;
    if (step.finish) {
      const { m_finishData: finalMap } = hunt;
      if (finalMap) hunt.updateFBMsg(finalMap);
      hunt.m_fbData!.curFloor = 0;
      hunt.m_nextData = hunt.m_finishData = null;
      openPanel(PanelManageIdx.INSTANCE_XB_RESULT, { tab: step.finish, curinfos: finalMap?.curinfos ?? [] });
      return;
    }
    const { index: newColumn } = step.fbData;
    const side = Math.sign(newColumn - map.curIndex);
    map.curIndex = newColumn;
    this.rows.move(side, () => this.clearFbData());
  }

  /** Called when the rows have moved: replaces the old map by the server's new one. */
  private clearFbData(): void {
    const { hunt } = this;
    const newMap = hunt.m_nextData?.fbData;
    // Also clears `m_nextData`: the move has been shown.
    if (newMap) hunt.updateFBMsg(newMap);
    // The enemies in the new front row have not fought yet, so they have no wounds.
    hunt.m_MapNpcHp.clear();
    this.update();
    // The player's progress has its own request.
    hunt.sendGetInfo();
  }
}

const openHelp = () => openPanel(PanelManageIdx.INSTANCE_XB_HELP);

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

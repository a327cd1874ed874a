import { explain } from '../../core/explain';
import { attributeValue, parseAttributes, propName } from '../../core/attr';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { TriggerShopLogic } from '../../shop/TriggerShopLogic';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showRewards } from '../../ui/widgets/showRewards';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { FULL_HEALTH } from '../expedition/expeditionRules';
import { showEnemy } from '../figures';
import { showPower, showRevivals } from './huntCounts';
import { canReach, type Cell, cellAt, CellKind, mapRowId } from './huntRules';
import { InstanceXBLogic } from './InstanceXBLogic';

const ROWS = ['com_row1', 'com_row2', 'com_row3', 'com_row4'] as const;
const CELLS_PER_ROW = 5;
const MIDDLE_CELL = 2;
/** Scale of the cells by row, the front row first. */
const SCALES = [1, 0.9, 0.8, 0.8];
const TEXT_SIZE = 20;
const ROW_STATE_PAGES = [0, 1, 2, 2];
const SLIDE_MS = 500;
const LEAVE_MS = 600;
/** The player moves on when the label of a collected buff has disappeared, or at the latest after this time. */
const MAX_LABEL_MS = 4000;
const FRAMES_AFTER_DISPLAY = 30;
const MAP_LINES = 9;
const MAP_AHEAD = 5;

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

/**
 * Display states (controller pages) of a cell on the small map: `open` while its enemy, chest or shop is still there,
 * `done` afterwards.
 */
const MAP_PAGES: Record<CellKind, [open: number, done: number]> = {
  [CellKind.GROUND]: [1, 1],
  [CellKind.ENEMY]: [5, 7],
  [CellKind.CHEST]: [3, 6],
  [CellKind.BUFF]: [4, 4],
  [CellKind.SHOP]: [2, 8],
};

/** Cell state: enemies defeated or chest opened. Other values above 0 mean that the player has only passed the cell. */
const DEALT_WITH = 1;

type CellView = UiOf<'FuBen/hunt_row.n17_item'>;

/** Map of a run: shows the next four rows. With each move the player enters the front row. */
export class InstanceXBTeam extends QF_Dialog<'FuBen/com_teamlist'> {
  /** Numbers of the components `com_row1` to `com_row4`, the front row first. */
  private m_aryComRow = [1, 2, 3, 4];
  /** Vertical positions of the rows: from the farthest to the front row, then the one below the screen. */
  private readonly rowPositions: number[];
  private readonly rowX: number;
  /**
   * Only three cells of the front row are visible. Distance of the middle one from the middle of the row: 0, except
   * while the player moves sideways.
   */
  private myIndex = 0;
  /** The animation of a move is running; until it ends the map must not change. */
  private isPlaying = false;
  private m_aryFbMap: { row: number; column: number; passed: boolean }[] = [];
  private m_aryFbBuff: { buffId: number; num: number }[] = [];

  constructor() {
    super('FuBen/com_teamlist');
    const { view } = this;
    const [front, second, third, fourth] = ROWS.map((name) => view.getChild(name).y);
    this.rowPositions = [fourth, third, second, front, 2 * front - second];
    this.rowX = view.getChild('com_row1').x;
    ROWS.forEach((name, i) =>
      view
        .getChild(name)
        .getChild('n17')
        .setRenderer(this, (index, cell) => this.onRenderFubenItem(i + 1, index, cell)),
    );
    view.getChild('img_map').setRenderer(this, this.onRenderMapItem);
    view.getChild('list_buff').setRenderer(this, this.drawBuff);
    view.getChild('btn_shop').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_XB_SHOP));
    view.getChild('n55').onClick(this, openHelp);
  }

  override onClickHelp(): void {
    explain(Text.HUNT_HELP, this.m_btnHelp);
  }

  private get hunt() {
    return InstanceXBLogic.inst;
  }

  private get stage(): RowOf<typeof TemplateReader.FB_DRUM> | undefined {
    return TemplateReader.getTemplateById(TemplateReader.FB_DRUM, this.hunt.m_data?.curPass ?? 0);
  }

  private row(position: number) {
    return this.view.getChild(ROWS[this.m_aryComRow[position] - 1]);
  }

  private cellOf(floor: number, column: number): Cell | null {
    const row = TemplateReader.getTemplateById(TemplateReader.FB_DRUM_MAP, mapRowId(this.stage?.id ?? 0, floor));
    return cellAt(row, column);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { hunt } = this;
    hunt.sendGetInfo();
    // A step whose animation had only begun when the window closed is shown again from its start.
    if (!Tween.has(this.row(0))) this.isPlaying = false;
    if (!this.isPlaying) {
      this.m_aryComRow = hunt.m_aryComRow ??= this.m_aryComRow;
      this.myIndex = 0;
      this.placeRows();
    }
    // Without a map the step cannot be shown. The map that is requested now already includes the step.
    if (hunt.m_nextData && hunt.m_fbData) {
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
    GameEventManager.on(GameEventType.EVENT_SHOW_ACHIEVE, this, this.continueUnless, [PanelManageIdx.INSTANCE_XB_SHOP]);
    GameEventManager.on(GameEventType.COMMON_XIANSHI_SHOP_PANEL_CLOSE, this, this.continueUnless, [
      PanelManageIdx.COMMON_OBTAIN_DIALOG,
    ]);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showShop);
    this.showShop();
    showPower(this);
    showRevivals(this);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_XB);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.hunt.m_aryComRow = this.m_aryComRow;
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

  private showShop(): void {
    this.view.getChild('btn_shop').visible = !TriggerShopLogic.inst.getIsOpenTimesShop();
  }

  // Map and progress

  private update(): void {
    const { m_fbData, m_data } = this.hunt;
    if (!m_fbData || !m_data || this.isPlaying) return;
    if (!this.stage) {
      this.closeInterfaceAndRestore();
      return;
    }
    for (const position of [0, 1, 2, 3]) this.fillRow(position);
    this.showMap();
  }

  /** Puts all rows at their places for the time between two steps. */
  private placeRows(): void {
    const { view } = this;
    const places = ROWS.map((name) => view.getChildIndex(view.getChild(name))).sort((a, b) => b - a);
    for (const position of [3, 2, 1, 0]) {
      const row = this.row(position);
      row.setXY(this.rowX, this.rowPositions[3 - position]);
      row.setPage('row', [0, 1, 1, 3][position]);
      const list = row.getChild('n17');
      list.setScale(SCALES[position], SCALES[position]);
      list.alpha = position === 3 ? 0 : 1;
      // Sets the drawing order: near rows cover the rows behind them.
      view.setChildIndex(row, places[position]);
    }
  }

  private fillRow(position: number): void {
    const { stage } = this;
    const floor = this.hunt.m_fbData!.curFloor + position;
    this.row(position).getChild('n17').numItems = stage && floor <= stage.row ? CELLS_PER_ROW : 0;
  }

  private showState(): void {
    const { m_data } = this.hunt;
    const bar = this.view.getChild('bar_tansuodu');
    bar.max = this.stage?.evtcount ?? 1;
    bar.value = m_data?.nowVal ?? 0;
  }

  private showMap(): void {
    const { view, stage } = this;
    const { m_fbData } = this.hunt;
    if (!stage || !m_fbData) return;
    const { curFloor, curIndex, aryFbPass, aryFbBuff } = m_fbData;
    const lastRow = Math.min(stage.row, curFloor + MAP_AHEAD);
    const firstRow = Math.max(1, lastRow - MAP_LINES + 1);
    this.m_aryFbMap = [];
    for (let row = lastRow; row >= firstRow; row--)
      for (let column = 1; column <= stage.list; column++)
        this.m_aryFbMap.push({ row, column, passed: !!aryFbPass.get(row) || row === curFloor });
    const list = view.getChild('img_map');
    const ground = view.getChild('bg_smallmap');
    const cell = list.roomFor(1).width + list.columnGap;
    list.width = stage.list * cell - list.columnGap;
    list.x = ground.x + (ground.width - list.width) / 2;
    list.numItems = this.m_aryFbMap.length;
    // Aligns the tip of the marker with the middle of the player's cell.
    const marker = view.getChild('img_choice');
    marker.setXY(
      list.x + (curIndex - 0.5) * cell - (list.columnGap + marker.width) / 2,
      list.y + (lastRow - curFloor + 0.5) * cell - list.lineGap / 2 - marker.height,
    );
    this.m_aryFbBuff = [...aryFbBuff]
      .filter(([id]) => id > 0)
      .sort(([a], [b]) => a - b)
      .map(([buffId, num]) => ({ buffId, num }));
    view.getChild('list_buff').numItems = this.m_aryFbBuff.length;
    this.showState();
  }

  private onRenderMapItem(index: number, item: UiOf<'FuBen/com_teamlist.img_map_item'>): void {
    const { row, column, passed } = this.m_aryFbMap[index];
    const { kind } = this.cellOf(row, column) ?? { kind: CellKind.GROUND };
    const state = this.hunt.m_fbData?.aryFb.get(row)?.get(column) ?? 0;
    // The player may have passed enemies and chests without dealing with them.
    const isDone = kind === CellKind.SHOP ? state > 0 : state === DEALT_WITH;
    item.setPage('c_state', passed ? MAP_PAGES[kind][Number(isDone)] : 0);
  }

  private drawBuff(index: number, item: UiOf<'FuBen/com_teamlist.list_buff_item'>): void {
    const { buffId, num } = this.m_aryFbBuff[index];
    const buff = TemplateReader.getTemplateById(TemplateReader.HBUFF, buffId);
    ComSlot.setComSlot(item.getChild('img_buff').getChild('com_slot'), `${ComSlot.ITEM}:${buff?.item}:${num}`);
    item.getChild('text_shuxing').text = textPropsByNum(buffId, num);
  }

  /** Draws a cell. Index 0 is the leftmost one; the player's column is in the middle. */
  private onRenderFubenItem(component: number, index: number, cell: CellView): void {
    const { hunt, stage } = this;
    const { m_fbData, m_nextData } = hunt;
    if (!m_fbData || !stage) return;
    const position = this.m_aryComRow.indexOf(component);
    const floor = m_fbData.curFloor + position;
    const column = m_fbData.curIndex + index - MIDDLE_CELL;
    const isDone = m_fbData.isResolved(floor, column);
    const content = this.cellOf(floor, column);
    cell.name = `cell_${floor}_${column}`;
    const arrow = cell.getTransition('ani_arrow');
    arrow.stop();
    cell.setPage('c_color', 0);
    cell.setPage('rowstate', ROW_STATE_PAGES[position]);
    // Distant rows are scaled down, but their texts keep their size.
    for (const name of ['txt_name', 'text_buff'] as const) cell.getChild(name).fontSize = TEXT_SIZE / SCALES[position];
    cell.alpha = position || Math.abs(index - MIDDLE_CELL - this.myIndex) <= 1 ? 1 : 0;
    cell.offAll(this);
    cell.onClick(this, this.onClickContentItem, [floor, column]);
    if (!content) {
      cell.setPage('states', CellPage.NOTHING);
      return;
    }
    cell.getChild('lod_bg').url = ResConfig.getXunbaoBgIcon(content.picture);
    const isBeaten = isDone || (!position && m_nextData?.fbData?.index === column);
    const looks: Record<CellKind, CellPage> = {
      [CellKind.GROUND]: CellPage.GROUND,
      [CellKind.ENEMY]: isBeaten ? CellPage.ENEMY_BEATEN : CellPage.ENEMY,
      [CellKind.CHEST]: isDone ? CellPage.CHEST_OPENED : CellPage.CHEST,
      [CellKind.BUFF]: CellPage.BUFF,
      [CellKind.SHOP]: isDone ? CellPage.SHOP_VISITED : CellPage.SHOP,
    };
    cell.setPage('states', looks[content.kind]);
    if (content.kind === CellKind.ENEMY) this.drawEnemy(cell, content.parameter, position ? 0 : column);
    if (content.kind === CellKind.BUFF) {
      cell.getChild('loader_buff').url = iconOf(content.parameter);
      cell.getChild('text_buff').text = textPropsByNum(content.parameter, 1);
    }
    if (!position) arrow.play(undefined, -1);
  }

  private drawEnemy(cell: CellView, band: number, column: number): void {
    const { m_MapNpcDesc, m_MapNpcHp } = this.hunt;
    const [name, hero] = (m_MapNpcDesc.get(band) ?? '').split('|');
    cell.setPage('c_color', band % 10);
    cell.getChild('txt_name').text = name;
    if (hero) showEnemy(cell.getChild('loader_npc'), hero);
    const bar = cell.getChild('n49');
    bar.max = FULL_HEALTH;
    const wounded = m_MapNpcHp.get(column);
    bar.value = wounded?.heros.length ? wounded.hpPercent : FULL_HEALTH;
  }

  // Moves into the next row

  private onClickContentItem(floor: number, column: number): void {
    const { m_fbData, m_nextData } = this.hunt;
    if (m_nextData || this.isPlaying || !m_fbData || floor !== m_fbData.curFloor) return;
    const cell = this.cellOf(floor, column);
    if (!cell || !canReach(m_fbData.curIndex, column)) return;
    if (cell.kind === CellKind.ENEMY && !m_fbData.isResolved(floor, column))
      openPanel(PanelManageIdx.INSTANCE_XB_SELECT_TEAM, {
        tempId: mapRowId(this.stage!.id, floor),
        colId: column,
        batId: cell.parameter,
      });
    else InstanceXBLogic.sendStepRow(column);
  }

  private continueUnless(panel: PanelManageIdx): void {
    if (!ManageBasis.PanelManage.IsPanelShow(panel)) this.checkNextRow(true);
  }

  private continueAfterDisplay(): void {
    this.continueUnless(PanelManageIdx.COMMON_OBTAIN_DIALOG);
  }

  /**
   * Shows what the player has found, and then the move. With `forced`, the player has already seen what he has found.
   */
  private checkNextRow(forced: boolean): void {
    const { m_nextData: step, m_fbData } = this.hunt;
    if (!step?.fbData || !m_fbData || this.isPlaying) return;
    const floor = m_fbData.curFloor;
    const column = step.fbData.index;
    const cell = this.cellOf(floor, column);
    const isNew = !!cell && !m_fbData.isResolved(floor, column);
    if (isNew && !forced) {
      if (cell.kind === CellKind.ENEMY) return;
      // A chest that ends the run is shown in the result window.
      if (cell.kind === CellKind.CHEST && !step.finish && step.awards.length) {
        showRewards(step.awards);
        return;
      }
      if (cell.kind === CellKind.SHOP && !TriggerShopLogic.inst.getIsOpenTimesShop()) {
        openPanel(PanelManageIdx.INSTANCE_XB_SHOP);
        return;
      }
    }
    this.isPlaying = true;
    if (cell?.kind === CellKind.BUFF) {
      this.showBuff(cell.parameter, column);
      return;
    }
    if (forced && isNew) prompt(Text.ONWARD);
    this.runNextRow();
  }

  private showBuff(buff: number, column: number): void {
    const index = column - this.hunt.m_fbData!.curIndex + MIDDLE_CELL;
    const cell = this.row(0).getChild('n17').rowAt(index) as UiComponent | null;
    const { x, y } = (cell ?? this.view).localToStage((cell ?? this.view).width / 2, (cell ?? this.view).height / 2);
    const onEnd = Callback.of(this, this.runNextRow);
    timer.once(MAX_LABEL_MS, this, this.runNextRow);
    CommonLabelController.addController({
      strConName: 'com_iconratelabel',
      strTxName: 'up_taxes',
      x,
      y,
      parent: this,
      scaleX: this.view.scaleX,
      scaleY: this.view.scaleY,
      complete: onEnd,
      mapParam: { itemURL: iconOf(buff), itemValue: textPropsByNum(buff, 1), rate: 1 },
    });
  }

  private runNextRow(): void {
    timer.clear(this, this.runNextRow);
    const { hunt } = this;
    const { m_nextData: step, m_fbData } = hunt;
    if (!this.isPlaying || !step?.fbData || !m_fbData || Tween.has(this.row(0))) return;
    if (step.finish) {
      this.finish(step.finish);
      return;
    }
    const from = m_fbData.curIndex;
    const side = Math.sign(step.fbData.index - from);
    m_fbData.curIndex = step.fbData.index;
    this.myIndex = -side;
    for (const position of [0, 1, 2, 3]) this.fillRow(position);
    if (!side) {
      timer.frameOnce(3, this, this.runToNext);
      return;
    }
    const width = this.view.getChild('com_row1').getChild('n17').rowAt(0)?.width ?? 0;
    for (const position of [0, 1, 2]) this.row(position).x = this.rowX + side * width;
    timer.frameOnce(3, this, this.runToRow);
  }

  /** Slides the rows sideways until the player's column is in the middle again. */
  private runToRow(): void {
    const cells = this.row(0).getChild('n17');
    const [goes, comes] = this.myIndex < 0 ? [0, 3] : [4, 1];
    for (const [index, alpha] of [
      [goes, 0],
      [comes, 1],
    ]) {
      const cell = cells.rowAt(index);
      if (cell) Tween.to(cell, { alpha }, SLIDE_MS);
    }
    for (const position of [0, 1, 2])
      Tween.to(
        this.row(position),
        { x: this.rowX },
        SLIDE_MS,
        undefined,
        position === 2 ? Callback.of(this, this.runToNext) : undefined,
      );
  }

  /** Moves every row forward; the front row leaves the screen. */
  private runToNext(): void {
    this.myIndex = 0;
    const { rowPositions: aryRowY } = this;
    for (const position of [1, 2, 3]) {
      const row = this.row(position);
      const list = row.getChild('n17');
      const scale = SCALES[position - 1];
      Tween.to(row, { y: aryRowY[4 - position] }, SLIDE_MS);
      Tween.to(list, { scaleX: scale, scaleY: scale }, SLIDE_MS);
    }
    for (const index of [0, CELLS_PER_ROW - 1]) {
      const cell = this.row(1).getChild('n17').rowAt(index);
      if (cell) Tween.to(cell, { alpha: 0 }, SLIDE_MS);
    }
    this.row(3).getTransition('ani_fadein').play();
    this.row(0).getTransition('ani_fadeout').play();
    Tween.to(this.row(0), { y: aryRowY[4] }, LEAVE_MS, undefined, Callback.of(this, this.onTweenEnd));
  }

  private onTweenEnd(): void {
    timer.frameOnce(1, this, this.clearFbData);
  }

  /** Takes over the server's map. The row component that has left the screen becomes the farthest one. */
  private clearFbData(): void {
    const { hunt } = this;
    const map = hunt.m_nextData?.fbData;
    this.isPlaying = false;
    this.m_aryComRow = hunt.m_aryComRow = [...this.m_aryComRow.slice(1), this.m_aryComRow[0]];
    if (map) hunt.updateFBMsg(map);
    hunt.m_MapNpcHp.clear();
    this.placeRows();
    this.update();
    hunt.sendGetInfo();
  }

  private finish(tab: number): void {
    const { hunt } = this;
    const curinfos = hunt.m_finishData?.curinfos ?? [];
    if (hunt.m_finishData) hunt.updateFBMsg(hunt.m_finishData);
    hunt.m_fbData!.curFloor = 0;
    hunt.m_nextData = hunt.m_finishData = null;
    this.isPlaying = false;
    openPanel(PanelManageIdx.INSTANCE_XB_RESULT, { tab, curinfos });
  }
}

const openHelp = () => openPanel(PanelManageIdx.INSTANCE_XB_HELP);

function iconOf(buff: number): string {
  const item = TemplateReader.getTemplateById(TemplateReader.HBUFF, buff)?.item;
  return ResConfig.getUItemIconUrl(item || 10001);
}

/** Text of the attributes that `count` buffs of one kind give together. */
function textPropsByNum(buff: number, count: number): string {
  const text = TemplateReader.getTemplateById(TemplateReader.HBUFF, buff)?.prop ?? '';
  return Object.entries(parseAttributes(text))
    .map(([key, entry]) => {
      const total = { ...entry, Per: entry.Per * count, base: entry.base * count };
      return propName(key, entry.type) + attributeValue(total);
    })
    .join(', ');
}

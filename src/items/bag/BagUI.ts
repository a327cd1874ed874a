import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { MOVED_ROW_LOCK_MS } from '../../core/keepRows';
import { ManageBasis } from '../../core/ManageBasis';
import { itemName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import type { UiObject } from '../../engine/ui/UiObject';
import type { TempleInfoData } from '../../player/TempleInfoData';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import type { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BagData } from '../BagData';
import type { BagItem } from '../BagItem';
import { BagLogic } from '../BagLogic';
import { EquipData } from '../EquipData';
import { BAG_SEEN } from '../equipDots';
import { itemRow } from '../itemRow';
import { BagEquipDetailPopup, Anchor } from '../lord/BagEquipDetailPopup';
import { POSITIONS } from '../lordSuits';
import { placeName } from '../names';
import { BagEquips, type PlacedItem } from './BagEquips';
import { hideItemTips, showItemTip } from './itemTip';
import { useItem } from './itemUse';
import { isReadyToMerge } from '../bagOrder';

const { API } = Proto;
const TAB_TITLES: TextId[] = [105136, Text.FRAGMENTS, 105138, 105137];
/** Distance between the upper edge of the page and the middle of an item's tip (a window with details), in pixels. */
const TIP_MIDDLE = 280;
/** Distance between the fingertip of the pointing hand and the anchor of its picture, as a share of its height. */
const FINGERTIP = 0.43;
/** Anchor of the pointing hand, as shares of the picture's width and height. */
const HAND_ANCHOR = { x: 0.33, y: 0.64 };

/** Operation of a button, as numbered in the column `btns` of the items. */
enum Operation {
  use = 1,
  go,
  wear,
  decompose,
  sell,
}
const OPERATION_TITLES: Record<number, TextId> = {
  [Operation.use]: Text.USE,
  [Operation.go]: 105139,
  [Operation.wear]: 4001002,
  [Operation.decompose]: 4001001,
  [Operation.sell]: 105141,
};

const ASK_TO_DISMANTLE_TEXT = 4001099;
/** Lowest quality for which the player must confirm that a piece is dismantled. */
const ASKED_FROM = 4;

const GIVES_AWAY: readonly number[] = [Operation.decompose, Operation.sell];

/** Pages of the controller `c_none`: the items of a tab, or a note that there are none. */
enum ListPage {
  ITEMS,
  NO_EQUIPMENT,
  NO_ITEMS,
}
/** Selected row of a list without a selection. */
const NO_ROW = -1;
/** Page of the controller `c_BtnValue`, whose pages are the number of buttons for an item. */
const NO_BUTTONS = 0;
/** Value of `type` from `getSetEquipParam`: the player has a piece for the place that he should fill next. */
const HAS_PIECE = 1;

/** Fields of the record of `BAG_DLG` that the bag page uses. */
type BagRecord = Partial<TempleInfoData> & { focusid?: number | string; focusUid?: number | string };
type Cell = UiOf<'Common/Com_Slot_Select'>;

/**
 * The bag page: the player's items and equipment in four tabs, with buttons to use, wear or sell the selected item.
 * `BagEquips` draws the worn equipment beside the list.
 *
 * `update` lists the items of the tab again after each change, and decides which of them is selected. `updateInfo`
 * shows the buttons for the selected item, as the column `btns` of its table row says.
 */
export class BagUI extends Page<'Bag/Bag'> {
  private readonly equips = this.view.getChild('comEquip');
  private readonly worn = new BagEquips(this);
  private m_data: BagRecord = {};
  private m_nSelectType = BagData.BAG_TYPE_CONSUME;
  /** Place of a suit whose pieces are listed, such as 2 for the helmet; 0 lists the pieces for all places. */
  private m_nSelectEquipType = 0;
  private m_aryItem: BagItem[] = [];
  private m_nSelectItemId = 0;
  /** Id of the item that stays selected when the list changes. */
  private m_nLastSelectId = 0;
  /** Id of the item that the buttons apply to. */
  private buttonItemId: number | undefined;
  /**
   * Time when the selection last moved to another item without a tap, for example because the selected item was used
   * up.
   */
  private selectionMovedAt = -MOVED_ROW_LOCK_MS;
  /** Unique id of a piece to select when the list is drawn next. */
  private m_nSelectUid = 0;
  private waveAni: UiMovieClip | null = null;
  private m_equipPopup: BagEquipDetailPopup | null = null;

  constructor() {
    super('Bag/Bag');
    // The tutorial finds this page by its name.
    this.name = 'BagUI';
    this.init();
  }

  /** Prepares the lists and buttons of the page. Called once. */
  init(): void {
    const { view, equips } = this;
    const types = view.getChild('lst_type');
    types.setRenderer(this, this.onRenderTypeItem);
    types.on('clickitem', this, this.onClickTypeItem);
    const places = view.getChild('lst_eType');
    places.setRenderer(this, this.onRenderEquipType);
    places.on('clickitem', this, this.onClickEquipType);
    const items = view.getChild('lst_item');
    // Creates only as many rows as are visible.
    items.setVirtual();
    items.setRenderer(this, this.onRenderItemItem);
    items.on('clickitem', this, (cell: UiObject, info: PointerInfo) => this.onClickItem(items.itemIndexOf(cell), info));
    view.getChild('com_forward').onClick(this, () => this.worn.onClickTurnToSmithy());
    for (const ground of [view.getChild('img_bg'), equips]) ground.onClick(this, this.hideDetails);
  }

  // Opening

  /** Opens the bag page, and selects the item or opens the window that another panel has asked for. */
  override onDisplay(record: BagRecord | null = null): boolean {
    super.onDisplay();
    this.hideDetails();
    this.m_data = record ?? {};
    EquipData.inst.m_curSelectSuitId = 1;
    const isReturn = !!record?.isBack?.();
    if (isReturn) this.update();
    else this.initBagData();
    this.worn.show();

    // What another panel has asked for.
    const { jumpStr, focusid, focusUid } = this.m_data;
    // `callLater` waits until this page is open: while it opens, the panel around it hides all other panels.
    if (jumpStr === 'jumpSetStone') timer.callLater(this, () => this.worn.jumpSetStone());
    if (jumpStr === 'JumpSetEquip') this.JumpSetEquip();
    if (focusid && !isReturn) timer.callLater(this, this.selectItemById);
    if (focusUid && !isReturn) timer.callLater(this, this.selectItemByUId);
    this.listen();
    return true;
  }

  /** Updates the worn equipment and the red dots while the page is open. */
  private listen(): void {
    const { worn } = this;
    GameEventManager.on(GameEventType.PLAYER_HEAD_UPDATE, this, () => worn.setHeadIcon());
    GameEventManager.on(GameEventType.LORD_UPDATE_EQUIP, this, () => worn.initEquipData());
    GameEventManager.on(GameEventType.LORD_UPDATE_EQUIP, this, () => worn.showGains());
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, (change) => worn.propUpdate(change));
    GameEventManager.on(GameEventType.BAG_EQUIP_RED_UPDATE, this, this.eventRedUpdate);
    GameEventManager.on(GameEventType.BAG_EQUIP_INTENSIFY_RED_UPDATE, this, () => worn.eventIntensifyRedp());
    GameEventManager.on(GameEventType.BAG_OBITEM_CLOSE, this, this.hideDetails);
    for (const code of [
      API.ProtoSmithy_UninstallEquipmentReq,
      API.ProtoSmithy_IntensifyOnePartReq,
      API.ProtoSmithy_IntensifyAllPartReq,
    ]) {
      GameEventManager.onMsg(code, this, () => worn.initEquipData());
    }
  }

  // List of items

  initBagData(): void {
    this.m_nLastSelectId = 0;
    this.showList(Number(this.m_data.tab) || BagData.BAG_TYPE_CONSUME);
  }

  /**
   * Shows a tab from its first row. `place` limits equipment to one place of a suit, such as the helmet; 0 shows all.
   */
  private showList(type: number, place = 0): void {
    const { view } = this;
    this.m_nSelectType = type;
    this.m_nSelectEquipType = place;
    const places = view.getChild('lst_eType');
    // The first row means all places.
    places.numItems = GameDataConfig.LORD_EQUIPPOSITION_COUNT + 1;
    places.selectedIndex = place;
    const selectsFirst = true;
    this.update(selectsFirst);
  }

  /** Lists the items of the current tab. The selected item stays selected; with `reset`, the first one is selected. */
  update(reset = false): void {
    const list = this.view.getChild('lst_item');
    const { m_nSelectUid: requestedPiece } = this;
    const isNewChoice = reset || requestedPiece > 0;
    this.m_aryItem = this.itemsOfTab();
    const row = this.rowToSelect(list.selectedIndex, reset);
    const item = this.m_aryItem[row] as BagItem | undefined;
    // A request for a piece stays until the list contains that piece.
    if (item?.uid === requestedPiece) this.m_nSelectUid = 0;
    if (!isNewChoice) this.noticeMovedSelection(item);
    this.drawList(row);
    // Does not scroll to the same item again: the player may be looking at another part of the list while items arrive.
    const isNewlySelected = isNewChoice || item?.itemID !== this.m_nLastSelectId;
    if (item && isNewlySelected) list.scrollToView(row);
    this.drawTabs();
    this.updateInfo();
  }

  /** Draws the items of the current tab, with one of them selected. */
  private drawList(selectedRow: number): void {
    const { view } = this;
    // Set the component of the rows first: a new page of the controller `c_equipTab` resizes the list, which draws its
    // rows at once.
    const list = view.getChild('lst_item');
    const rowComponent = this.isEquipmentTab ? 'ui://Common/Com_EquipSlot' : 'ui://Common/Com_Slot_Select';
    if (list.defaultItem !== rowComponent) {
      list.numItems = 0;
      list.defaultItem = rowComponent;
    }
    view.setPage('c_equipTab', this.isEquipmentTab);
    const emptyPage = this.isEquipmentTab ? ListPage.NO_EQUIPMENT : ListPage.NO_ITEMS;
    view.setPage('c_none', this.m_aryItem.length ? ListPage.ITEMS : emptyPage);
    list.numItems = this.m_aryItem.length;
    list.selectedIndex = selectedRow;
  }

  private get isEquipmentTab(): boolean {
    return this.m_nSelectType === BagData.BAG_TYPE_EQUIP;
  }

  private itemsOfTab(): BagItem[] {
    if (!this.isEquipmentTab) return BagData.inst.getItemArrayByBagType(this.m_nSelectType);
    const pieces = BagData.inst.getEquipArrayByPos(this.m_nSelectEquipType);
    return pieces.sort((a, b) => Number(b.temItem?.quality) - Number(a.temItem?.quality));
  }

  /**
   * Notes the time if the selection has moved to another item without a tap, so that a tap on a button which was meant
   * for the previous item is ignored. Without a previous item there were no buttons.
   */
  private noticeMovedSelection(item: BagItem | undefined): void {
    const hadButtons = this.buttonItemId !== undefined;
    if (hadButtons && this.keyOf(item) !== this.buttonItemId) this.selectionMovedAt = timer.now;
  }

  /**
   * Row to select after the list has changed: that of the requested piece, else the first one with `reset`, else that
   * of the last selected item. `NO_ROW` if the list is empty.
   */
  private rowToSelect(previousRow: number, reset: boolean): number {
    const items = this.m_aryItem;
    const requestedRow = this.m_nSelectUid ? items.findIndex(({ uid }) => uid === this.m_nSelectUid) : NO_ROW;
    if (requestedRow !== NO_ROW) return requestedRow;
    if (!items.length) return NO_ROW;
    return reset ? 0 : this.rowOfLastSelected(previousRow);
  }

  /** Row of the last selected item. If the player has no more of it, the item that follows in its row is selected. */
  private rowOfLastSelected(previousRow: number): number {
    const items = this.m_aryItem;
    const wasSelected = (item: BagItem | undefined) => item?.itemID === this.m_nLastSelectId;
    // Several pieces of equipment can have the same item id, so the same row is checked first.
    if (wasSelected(items[previousRow])) return previousRow;
    const movedRow = items.findIndex(wasSelected);
    if (movedRow !== NO_ROW) return movedRow;
    return items[previousRow] ? previousRow : 0;
  }

  private drawTabs(): void {
    const types = this.view.getChild('lst_type');
    types.numItems = TAB_TITLES.length;
    types.selectedIndex = this.m_nSelectType;
  }

  private onRenderTypeItem(index: number, tab: UiOf<'Bag/Bag.lst_type_item'>): void {
    const { inst } = EquipData;
    tab.getChild('title').text = TemplateReader.getLanguageById(TAB_TITLES[index]);
    tab.showRedPoint(index === BagData.BAG_TYPE_CONSUME && (inst.haveCanUse() || inst.haveCanMerge()));
  }

  onClickTypeItem(): void {
    this.hideDetails();
    this.showList(this.view.getChild('lst_type').selectedIndex);
  }

  private onRenderEquipType(index: number, item: UiOf<'Bag/Bag.lst_eType_item'>): void {
    item.getChild('title').text = index ? placeName(index) : TemplateReader.getLanguageById(Text.ALL_KINDS);
  }

  onClickEquipType(): void {
    this.onClickEquipPos(this.view.getChild('lst_eType').selectedIndex);
  }

  onClickEquipPos(position: number): void {
    this.hideDetails();
    this.showList(BagData.BAG_TYPE_EQUIP, position);
  }

  /** Draws an item of the list. A dot shows that it can be used or, if it is a fragment, merged. */
  private onRenderItemItem(index: number, cell: Cell): void {
    const { itemID, itemNum, isWear, temItem } = this.m_aryItem[index];
    const { inst } = EquipData;
    const hasCount = !this.isEquipmentTab;
    const slot = ComSlot.setComSlot(cell, `${ComSlot.ITEM}:${itemID}:${itemNum}`, hasCount).setOnClick(false);
    if (this.isEquipmentTab) {
      slot.setIsWear(isWear === 1);
      cell.showRedPoint(false);
      return;
    }
    const isFragment = Number(temItem?.funid) === GameDataConfig.ITEM_USE_FUNID_108;
    const isUsable = isFragment ? inst.checkCanMerge(itemID) : inst.checkCanUse(itemID);
    // Most items are usable. The quiet gold dot of this package does not turn the whole bag red.
    cell.showRedPoint(isUsable, 0, 0, 0, 'Bag');
  }

  protected override belongingsChanged(): void {
    this.update();
    this.worn.initEquipData();
    this.worn.eventIntensifyRedp();
  }

  eventRedUpdate(): void {
    this.drawTabs();
    this.view.getChild('lst_item').refreshVirtualList();
    this.worn.initEquipData();
  }

  // The selected item

  private get selected(): BagItem | undefined {
    return this.m_aryItem[this.view.getChild('lst_item').selectedIndex];
  }

  /** Identifies an item in the list. Several pieces of equipment can have the same item id. */
  private keyOf(item: BagItem | undefined): number | undefined {
    return this.isEquipmentTab ? item?.uid : item?.itemID;
  }

  /** Shows the name of the selected item and the buttons for it. */
  updateInfo(): void {
    const { equips, selected } = this;
    this.buttonItemId = this.keyOf(selected);
    equips.getChild('text_item').text = selected?.temItem?.name ?? '';
    if (selected) this.updateButton(selected);
    else equips.setPage('c_BtnValue', NO_BUTTONS);
  }

  /** Shows up to two buttons for an item, such as "Use" and "Sell". Its column `btns` has the form "kind:state,…". */
  updateButton(item: BagItem): void {
    const { equips } = this;
    this.playBtnAni(false);
    this.m_nSelectItemId = this.m_nLastSelectId = item.itemID;
    const operations = splitList(item.temItem?.btns).map((entry) => entry.split(':'));
    equips.setPage('c_BtnValue', operations.length);
    operations.forEach(([operation, state], index) => {
      const kind = Number(operation);
      const button = equips.getChild(index === 0 ? 'btn_left' : 'btn_right');
      button.title = TemplateReader.getLanguageById(OPERATION_TITLES[kind]);
      button.enabled = state === 'enable';
      button.setPage('c_away', GIVES_AWAY.includes(kind));
      button.offAll(this).onClick(this, (info: PointerInfo) => {
        info.stop();
        if (!this.hasSelectionJustMoved) this.onClickOpertion(kind, item);
      });
    });
  }

  /** The second of two quick taps on a button was meant for the previous item, which the first tap has used up. */
  private get hasSelectionJustMoved(): boolean {
    return timer.now < this.selectionMovedAt + MOVED_ROW_LOCK_MS;
  }

  /** Starts or stops the animation of the buttons, which shows the player what to do with the item. */
  playBtnAni(playing: boolean): void {
    for (const name of ['btn_left', 'btn_right'] as const) this.equips.getChild(name).setPage('c_ani', playing);
  }

  /** Called when the player taps a button for an item. Items that he cannot use in the bag lead to another window. */
  onClickOpertion(kind: Operation, item: BagItem): void {
    const row = item.temItem;
    if (!row) return;
    this.hideDetails();
    const isUse = kind === Operation.use;
    const isFragment = row.funid === GameDataConfig.ITEM_USE_FUNID_108;
    if (kind === Operation.wear) this.onClickWornEquip(item);
    else if (kind === Operation.decompose) this.onClickResolveEquip(item.uid);
    else if (kind === Operation.sell) this.onClickItemSell();
    else if (isUse && isFragment) this.openMergeWindow(row, item);
    else if (isUse && row.type === GameDataConfig.ITEM_TYPE_USE) this.onClickItemUse();
    else {
      const { PanelManage } = ManageBasis;
      // The item's row names the panel that helps the player to use it.
      PanelManage.Jump(row.pl_id, row.pl_param, PanelManage.getPanelById(PanelManageIdx.BAG_DLG));
    }
  }

  private openMergeWindow(row: RowOf<'Item'>, { itemID, itemNum }: BagItem): void {
    if (isReadyToMerge(row, itemNum)) openPanel(PanelManageIdx.BAG_MERGE_WND, { tab: itemID });
    else prompt(Text.TOO_FEW_TO_UNLOCK);
  }

  onClickItemUse(): void {
    useItem(this.m_nSelectItemId, () => ManageBasis.PanelManage.hidePanel(PanelManageIdx.BAG_DLG));
  }

  onClickItemSell(): void {
    openPanel(PanelManageIdx.BAG_SELL, { itemID: this.m_nSelectItemId });
  }

  onClickWornEquip(item: BagItem): void {
    BagLogic.inst.wornEquip(item);
    GameEventManager.event(GameEventType.EQUIPDETAIL_WEAR_OR_REMOVE);
  }

  /** Dismantles a piece. Asks first if it is a good one, because its random attributes cannot be restored. */
  onClickResolveEquip(uid: number): void {
    const piece = BagData.inst.getItemInfo(uid);
    // Only shows a message if the piece is still worn.
    const dismantle = () => BagLogic.sendDecomposeEquipmentReq(uid);
    const isSimplePiece = Number(piece?.temItem?.quality) < ASKED_FROM;
    if (!piece || piece.isWear || isSimplePiece) {
      dismantle();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(ASK_TO_DISMANTLE_TEXT, [itemName(piece.itemID)]),
      okHandler: Callback.of(this, dismantle),
    });
  }

  // Details of items and equipment

  onClickItem(index: number, info?: PointerInfo): void {
    info?.stop();
    const item = this.m_aryItem[index];
    if (item) this.showItem(item);
  }

  private showItem(item: BagItem): void {
    if (this.isEquipmentTab) this.showDetail(item);
    else this.showItemInfo(item.itemID);
    this.updateInfo();
  }

  showItemInfo(itemID: number): void {
    showItemTip(itemID, Callback.of(this, this.placeTip));
  }

  /** Places the tip of an item over the equipment side of the page. */
  private placeTip(panel: QF_Window | null, isShown: boolean): void {
    if (!panel || !isShown) return;
    // The mask would block taps on the bag.
    panel.currRemoveMask();
    const { equips } = this;
    const tip = panel.view!;
    const centre = equips.localToStage(equips.width / 2, TIP_MIDDLE);
    const scale = equips.stageScale * Math.min(equips.width / tip.width, 1);
    tip.setXY(centre.x, centre.y);
    tip.setScale(scale, scale);
  }

  showDetail(item: PlacedItem): void {
    hideItemTips();
    this.m_equipPopup ??= new BagEquipDetailPopup(this.popupPlaces());
    this.addChild(this.m_equipPopup);
    this.m_equipPopup.onDisplay(item);
  }

  /**
   * Positions of the detail views: of a worn piece, of two pieces side by side, and of a single piece from the list.
   * The key of a worn piece is its place in the suit. All worn pieces are shown at the same position.
   */
  private popupPlaces(): Map<number, UiObject> {
    const { view } = this;
    const wornPosition = view.getChild('g_pos_left1');
    return new Map<number, UiObject>(POSITIONS.map((place) => [place, wornPosition]))
      .set(Anchor.left, view.getChild('g_comPos_left'))
      .set(Anchor.right, view.getChild('g_comPos_right'))
      .set(Anchor.alone, view.getChild('g_pos_tips'));
  }

  /** Called for a tap beside the details of an item. */
  onClickTouMing(): void {
    this.hideDetails();
  }

  /** Hides the details of items, and the hand that points to a button. */
  hideDetails(): void {
    hideItemTips();
    if (this.waveAni) this.waveAni.visible = false;
    if (this.m_equipPopup?.visible) this.m_equipPopup.closeInterface();
  }

  // Selecting the item or place that another panel has asked for

  /** Selects the item that another panel has asked for, else `itemID`, and draws attention to its buttons. */
  selectItemById(itemID = 0): void {
    const id = Number(this.m_data.focusid) || itemID;
    const temItem = itemRow(id);
    if (!temItem) return;
    this.showList(BagData.getIdxByItem({ temItem }));
    const row = this.m_aryItem.findIndex((item) => item.itemID === id);
    if (row !== NO_ROW) this.selectRow(row);
  }

  /** Selects an item, and shows its description and what the player can do with it. */
  private selectRow(row: number): void {
    const list = this.view.getChild('lst_item');
    list.selectedIndex = row;
    list.scrollToView(row);
    this.updateInfo();
    this.showItemInfo(this.m_aryItem[row].itemID);
    this.playBtnAni(true);
  }

  selectItemByUId(): void {
    const piece = BagData.inst.getItemInfo(Number(this.m_data.focusUid));
    if (!piece?.temItem) return;
    this.m_nSelectUid = piece.uid;
    this.showList(BagData.BAG_TYPE_EQUIP);
    this.showItem(piece);
  }

  /** Selects the place of a suit to fill next, such as the helmet, and points to the button to tap for it. */
  JumpSetEquip(): void {
    const { suitIdx: suitIndex, posId: place, type } = EquipData.inst.getSetEquipParam();
    EquipData.inst.m_curSelectSuitId = suitIndex + 1;
    this.worn.initEquipData();
    this.onClickEquipPos(place);
    const hasPiece = type === HAS_PIECE;
    this.pointTo(hasPiece ? this.equips.getChild('btn_right') : this.wayToSmithy);
  }

  /** The button that leads to the smithy, which only an empty list has. */
  private get wayToSmithy(): UiObject | null {
    return this.m_aryItem.length ? null : this.view.getChild('com_forward');
  }

  /** Shows an animated hand whose finger points to the middle of `target`, or hides it. */
  private pointTo(target: UiObject | null): void {
    this.waveAni ??= UiPackage.create('Guide', 'ani_add1') as UiMovieClip | null;
    const hand = this.waveAni;
    if (!hand) return;
    hand.visible = !!target;
    if (!target) return;
    const centre = target.localToStage(target.width / 2, target.height / 2);
    const { x, y } = this.view.stageToLocal(centre.x, centre.y);
    hand.touchable = false;
    hand.setPivot(HAND_ANCHOR.x, HAND_ANCHOR.y, true);
    hand.setXY(x, y + FINGERTIP * hand.height);
    this.view.addChild(hand);
  }

  /**
   * Usable items cause a red dot only until the player has seen the bag on that day, so the first closing removes it.
   */
  override onHide(): void {
    super.onHide();
    this.hideDetails();
    EquipData.inst.m_curSelectSuitId = 0;
    const { CharData } = ManageBasis;
    const wasSeenToday = CharData.m_isViewBagDlg;
    if (wasSeenToday) return;
    GameLocalStorage.setItem(BAG_SEEN, String(CharData.time));
    CharData.m_isViewBagDlg = true;
    GameEventManager.event(GameEventType.BAG_EQUIP_RED_UPDATE);
  }
}

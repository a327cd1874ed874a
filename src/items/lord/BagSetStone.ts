import type { ComPublicData } from '../../core/ComPublicData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { RowOf } from '../../core/TemplateReader';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { hitsAny, cancelOutsideClick } from '../../engine/ui/onlyCloses';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BagData } from '../BagData';
import type { BagItem } from '../BagItem';
import { BagLogic } from '../BagLogic';
import { EquipData } from '../EquipData';
import { GEMS_BESIDE_SET } from '../gemRules';
import { drawGem } from '../gemCell';
import { examinedPrice } from '../gemDots';
import { gemKinds } from '../gems';
import { itemRow } from '../itemRow';
import { suitName } from '../names';

const { API } = Proto;
const HIGHEST_LEVEL = 10;
/** Value used instead of the kind of a gem: no socket is selected. */
const NONE = 0;

/** Item id of the gem with the lowest level of a kind. The fourth digit is the kind, the last two are the level. */
const lowestGem = (kind: number): number => Number(`110${kind}01`);

/** Kind of a gem, such as ruby. */
type Kind = 1 | 2 | 3 | 4 | 5 | 6;

/** Page of the controller `diamond` with the list of gems for a socket. */
const GEMS_LISTED = 1;
/** Pages of the controller `c_show`: the buttons for the gem in a socket. */
enum Actions {
  HIDDEN,
  SHOWN,
}

/**
 * Window with the gems of a suit. A suit has one socket for each kind of gem, such as rubies, and the gem in it gives
 * an attribute.
 *
 * A tap on an empty socket lists the gems that fit. A tap on a filled one shows buttons that remove, change or upgrade
 * its gem. After a gem has been set, `onGemSet` selects the next socket that the player can fill.
 */
export class BagSetStone extends QF_Window<'Bag/Com_StoneInfo'> {
  private readonly kinds = gemKinds() as Kind[];
  private suits: number[] = [];
  private suit = 1;
  private kind: Kind | typeof NONE = NONE;
  /**
   * Kind of the socket that was selected automatically. The player is then asked to tap it, and this tap must not close
   * its list.
   */
  private autoSelectedKind: Kind | typeof NONE = NONE;
  private gems: BagItem[] = [];

  constructor() {
    super('Bag/Com_StoneInfo');
    const { view } = this;
    const suits = view.getChild('lst_fun');
    suits.setRenderer(this, this.drawSuit);
    suits.on('clickitem', this, () => this.chooseSuit(suits.selectedIndex));
    const gems = view.getChild('lst_diamonds');
    gems.setRenderer(this, (index: number, cell: UiOf<'Bag/Com_StoneInfo.lst_diamonds_item'>) =>
      drawGem(cell, this.gems[index]),
    );
    gems.on('clickitem', this, (cell: never) =>
      this.act(() => BagLogic.sendSmithySetStone(this.suit, this.gems[gems.itemIndexOf(cell)].itemID)),
    );
    for (const kind of this.kinds) this.prepareSocket(kind);
    view.getChild('btn_drop').onClick(this, () =>
      this.act(() => {
        const itemID = lowestGem(this.kind);
        openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum: 1 });
      }),
    );
  }

  /** Adds listeners to the socket for a kind of gem, and to the buttons that remove, change or upgrade its gem. */
  private prepareSocket(kind: Kind): void {
    const socket = this.view.getChild(`btn_stone${kind}`);
    socket.onSwitch(this, (info: PointerInfo) => {
      info.stop();
      this.onClickSocket(kind);
    });
    const actions = socket.getChild('btn_unload');
    const on = (name: 'btn_remove' | 'btn_change' | 'btn_update', action: (gem: number) => void) =>
      actions.getChild(name).onClick(this, (info: PointerInfo) => {
        info.stop();
        this.act(() => action(this.gemOf(kind)));
      });
    on('btn_remove', (gem) => BagLogic.sendSmithyTakeStone(this.suit, gem));
    on('btn_change', () => this.showGems(true));
    on('btn_update', (gem) => this.upgrade(gem));
  }

  /** Id of the gem in the socket for a kind; 0 if the socket is empty. */
  private gemOf(kind: number): number {
    return EquipData.inst.getCurSuitStone(this.suit, kind);
  }

  /** Opens the window for the suit that is selected in the bag. */
  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    this.suit = EquipData.inst.m_curSelectSuitId || 1;
    this.deselectSocket();
    this.fill();
    stage.on('down', this, this.closeActionsBeside);
    GameEventManager.onMsg(API.ProtoSmithy_SmithyTakeStoneReq, this, this.fill);
    GameEventManager.onMsg(API.ProtoSmithy_SmithySetStoneReq, this, this.onGemSet);
    GameEventManager.on(GameEventType.SMITHY_STONECOMBINE_SUCCESS, this, () => {
      this.fill();
      // `false` makes `SmithyLogic` show the new gem as a reward, because this window does not show it.
      return false;
    });
    for (const event of [GameEventType.LORD_UPDATE_EQUIP, GameEventType.BAG_UPDATE_GEM])
      GameEventManager.on(event, this, this.drawSuits);
    return true;
  }

  /** Updates gems and red dots when items or silver change. The selected socket and its open buttons stay. */
  protected override belongingsChanged(): void {
    this.fill();
    if (this.kind !== NONE) this.markActions(this.kind);
  }

  override onHide(): void {
    super.onHide();
    this.deselectSocket();
  }

  private fill(): void {
    this.drawSuits();
    this.drawSockets();
    this.drawGems();
  }

  // Tabs of the suits

  /** Draws a tab for each suit that the player has unlocked. */
  private drawSuits(): void {
    const { view } = this;
    const { inst } = EquipData;
    this.suits = inst.suitIds.filter((suit) => inst.isOpenBySuitId(suit));
    const list = view.getChild('lst_fun');
    list.numItems = this.suits.length;
    list.selectedIndex = this.suits.indexOf(this.suit);
    view.setPage('c_type', Math.max(list.selectedIndex, 0));
    view.getChild('text_stonelimited1').text = suitName(this.suit);
  }

  private drawSuit(index: number, tab: UiOf<'Bag/Com_StoneInfo.lst_fun_item'>): void {
    const suit = this.suits[index];
    const gemCount = this.kinds.filter((kind) => EquipData.inst.getCurSuitStone(suit, kind) > 0).length;
    const countText = ComFunConfig.frameColorCurrAndNeed(gemCount, GameDataConfig.STONE_TYPE_COUNT);
    tab.getChild('title').text = suitName(suit);
    tab.getChild('text_num').text = `(${countText})`;
    tab.showRedPoint(EquipData.inst.getRedStongBySuit(suit));
  }

  private chooseSuit(index: number): void {
    this.suit = this.suits[index];
    this.deselectSocket();
    this.fill();
  }

  // Gem sockets

  /** Draws all sockets and lists the attributes that the gems in them give. */
  private drawSockets(): void {
    const { view } = this;
    for (const kind of this.kinds) this.drawSocket(kind);
    const attributes = this.kinds.flatMap((kind) => {
      const gemRow = this.rowOfGem(kind);
      // A gem gives one attribute.
      return gemRow ? [EquipData.parseProp(gemRow.data)[0]] : [];
    });
    const isEmpty = attributes.length === 0;
    view.setPage('c_item', isEmpty);
    const list = view.getChild('lis_prop');
    list.itemRenderer = (index: number, line: UiOf<'Bag/Com_StoneInfo.lis_prop_item'>) => {
      const [name, value] = ComFunConfig.StringToPropStr(attributes[index]);
      line.getChild('text_prop').text = name;
      line.getChild('text_value').text = value;
    };
    list.numItems = attributes.length;
  }

  private rowOfGem(kind: Kind): RowOf<'Item'> | undefined {
    const gem = this.gemOf(kind);
    return gem ? itemRow(gem) : undefined;
  }

  /** Draws a socket with its gem or, if it is empty, with the name of the gems that fit. */
  private drawSocket(kind: Kind): void {
    const socket = this.view.getChild(`btn_stone${kind}`);
    const gemRow = this.rowOfGem(kind);
    socket.setPage('c_item', !gemRow);
    const slot = socket.getChild('com_icon');
    const name = socket.getChild('text_name');
    if (gemRow) {
      ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${this.gemOf(kind)}:0`).setOnClick(false);
      name.text = gemRow.name;
      name.color = ComFunConfig.getColorOfQuality(gemRow.quality);
    } else {
      ComSlot.clear(slot);
      slot.getChild('lod_bg').url = 'ui://Bag/img_stone_bg';
      name.text = ComFunConfig.getStoneName(kind);
      name.color = GameDataConfig.RGB_C_CREAM;
    }
    socket.getChild('img_red').visible = EquipData.inst.getRedStone(this.suit, kind);
  }

  /**
   * Selects a socket. If it has a gem, shows the buttons for the gem; otherwise lists the gems that fit. A second tap
   * on an empty socket closes the list.
   */
  private onClickSocket(kind: Kind): void {
    const wasSelectedByPlayer = this.kind === kind && this.autoSelectedKind !== kind;
    const closesList = wasSelectedByPlayer && this.isGemListOpen;
    this.autoSelectedKind = NONE;
    this.closeActions();
    this.kind = kind;
    for (const other of this.kinds) this.view.getChild(`btn_stone${other}`).selected = other === kind;
    const hasGem = !!itemRow(this.gemOf(kind));
    this.showGems(!hasGem && !closesList);
    if (!hasGem) return;
    this.view.getChild(`btn_stone${kind}`).getChild('btn_unload').setPage('c_show', Actions.SHOWN);
    this.markActions(kind);
  }

  private get isGemListOpen(): boolean {
    return this.view.getController('diamond').selectedIndex === GEMS_LISTED;
  }

  /** Draws red dots on the buttons with which the gem in a socket can be improved. */
  private markActions(kind: Kind): void {
    const gem = this.gemOf(kind);
    const actions = this.view.getChild(`btn_stone${kind}`).getChild('btn_unload');
    const update = actions.getChild('btn_update');
    update.enabled = Number(itemRow(gem)?.level) < HIGHEST_LEVEL;
    update.showRedPoint(EquipData.inst.isCanMergeStone(gem));
    actions.getChild('btn_change').showRedPoint(EquipData.inst.isCanChangeStone(gem));
  }

  private deselectSocket(): void {
    this.closeActions();
    this.kind = NONE;
    for (const kind of this.kinds) this.view.getChild(`btn_stone${kind}`).selected = false;
    this.showGems(false);
  }

  private closeActions(): void {
    for (const kind of this.kinds)
      this.view.getChild(`btn_stone${kind}`).getChild('btn_unload').setPage('c_show', Actions.HIDDEN);
  }

  /** Closes the buttons for a gem when the player taps beside them. This tap does nothing else. */
  private closeActionsBeside(info: PointerInfo): void {
    const openSocket = this.kinds
      .map((kind) => this.view.getChild(`btn_stone${kind}`))
      .find((socket) => socket.getChild('btn_unload').getController('c_show').selectedIndex === Actions.SHOWN);
    if (!openSocket || hitsAny(info, openSocket.node)) return;
    cancelOutsideClick(info, openSocket.node);
    this.closeActions();
  }

  private act(action: () => void): void {
    this.closeActions();
    action();
  }

  /**
   * Upgrades a gem with gems from the bag, including lower ones. Shows where to get gems or silver if there is too
   * little.
   */
  private upgrade(gem: number): void {
    const { inst } = EquipData;
    const showSources = (itemID: number, demandNum: number) =>
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum });
    if (!inst.isStoneAutoUpEnough(gem)) showSources(gem, GEMS_BESIDE_SET);
    else if (!inst.isEnoughMoney()) showSources(GameDataConfig.RESOURCE_ID_SILVER, examinedPrice());
    else BagLogic.sendSmithyStoneEquipReq(this.suit, gem);
  }

  // The gems to choose from

  /** Opens or closes the list of gems for the selected socket. */
  private showGems(isOpen: boolean): void {
    this.view.setPage('diamond', isOpen);
    this.drawGems();
    this.view.getChild('lst_diamonds').scrollPane?.scrollTop();
  }

  private drawGems(): void {
    this.gems = this.kind === NONE ? [] : BagData.inst.getDiamondsAryByFunid(this.kind);
    this.view.getChild('lst_diamonds').numItems = this.gems.length;
    const isEmpty = this.gems.length === 0;
    this.view.setPage('c_none', isEmpty);
  }

  /**
   * After a gem has been set, selects the next empty socket that can be filled, unless there is a better gem for the
   * current one.
   */
  private onGemSet(): void {
    this.fill();
    // `gems` has those for the current socket. A higher id means a higher level.
    const hasBetterGem = this.kind !== NONE && this.gems.some(({ itemID }) => itemID > this.gemOf(this.kind));
    if (hasBetterGem) return;
    const fillableKind = this.kinds.find(
      (kind) => !this.gemOf(kind) && BagData.inst.getDiamondsAryByFunid(kind).length,
    );
    if (!fillableKind) return;
    this.onClickSocket(fillableKind);
    // The player's next tap on the socket counts as the first, so the list stays open. `onClickSocket` resets this
    // field.
    this.autoSelectedKind = fillableKind;
  }
}

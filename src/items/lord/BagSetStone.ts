import type { ComPublicData } from '../../core/ComPublicData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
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
import { GEMS_BESIDE_SET } from '../equipRules';
import { drawGem } from '../gemCell';
import { examinedPrice } from '../gemDots';
import { gemKinds } from '../gems';
import { itemRow } from '../itemRow';
import { suitName } from '../names';

const { API } = Proto;
const HIGHEST = 10;
const NONE = 0;

type Kind = 1 | 2 | 3 | 4 | 5 | 6;

/** Window with the gems of a suit, one socket for each kind. */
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
    for (const kind of this.kinds) {
      const socket = view.getChild(`btn_stone${kind}`);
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
    view
      .getChild('btn_drop')
      .onClick(this, () =>
        this.act(() =>
          openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: Number(`110${this.kind}01`), demandNum: 1 }),
        ),
      );
  }

  private gemOf(kind: number): number {
    return EquipData.inst.getCurSuitStone(this.suit, kind);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    this.suit = EquipData.inst.m_curSelectSuitId || 1;
    this.deselectSocket();
    this.fill();
    stage.on('down', this, this.pressed);
    GameEventManager.onMsg(API.ProtoSmithy_SmithyTakeStoneReq, this, this.fill);
    GameEventManager.onMsg(API.ProtoSmithy_SmithySetStoneReq, this, this.onGemSet);
    GameEventManager.on(GameEventType.SMITHY_STONECOMBINE_SUCCESS, this, () => {
      this.fill();
      // This window does not show the new gem. `false` makes `SmithyLogic` show it as a reward.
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
    const set = this.kinds.filter((kind) => EquipData.inst.getCurSuitStone(suit, kind) > 0).length;
    tab.getChild('title').text = suitName(suit);
    tab.getChild('text_num').text = `(${ComFunConfig.frameColorCurrAndNeed(set, GameDataConfig.STONE_TYPE_COUNT)})`;
    tab.showRedPoint(EquipData.inst.getRedStongBySuit(suit));
  }

  private chooseSuit(index: number): void {
    this.suit = this.suits[index];
    this.deselectSocket();
    this.fill();
  }

  // Gem sockets

  private drawSockets(): void {
    const { view } = this;
    const set: string[] = [];
    for (const kind of this.kinds) {
      const socket = view.getChild(`btn_stone${kind}`);
      const gem = this.gemOf(kind);
      const row = gem ? itemRow(gem) : undefined;
      socket.setPage('c_item', row ? 0 : 1);
      const slot = socket.getChild('com_icon');
      const name = socket.getChild('text_name');
      if (row) {
        ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${gem}:0`).setOnClick(false);
        set.push(EquipData.parseProp(row.data)[0]);
      } else {
        ComSlot.clear(slot);
        slot.getChild('lod_bg').url = 'ui://Bag/img_stone_bg';
      }
      name.text = row ? row.name : ComFunConfig.getStoneName(kind);
      name.color = row ? ComFunConfig.getColorOfQuality(row.quality) : GameDataConfig.RGB_C_CREAM;
      socket.getChild('img_red').visible = EquipData.inst.getRedStone(this.suit, kind);
    }
    view.setPage('c_item', set.length ? 0 : 1);
    const list = view.getChild('lis_prop');
    list.itemRenderer = (index: number, line: UiOf<'Bag/Com_StoneInfo.lis_prop_item'>) => {
      [line.getChild('text_prop').text, line.getChild('text_value').text] = ComFunConfig.StringToPropStr(set[index]);
    };
    list.numItems = set.length;
  }

  private onClickSocket(kind: Kind): void {
    const row = itemRow(this.gemOf(kind));
    const closes =
      this.kind === kind && kind !== this.autoSelectedKind && this.view.getController('diamond').selectedIndex === 1;
    this.autoSelectedKind = NONE;
    this.closeActions();
    this.kind = kind;
    for (const each of this.kinds) this.view.getChild(`btn_stone${each}`).selected = each === kind;
    this.showGems(!row && !closes);
    if (!row) return;
    this.view.getChild(`btn_stone${kind}`).getChild('btn_unload').setPage('c_show', 1);
    this.markActions(kind);
  }

  private markActions(kind: Kind): void {
    const gem = this.gemOf(kind);
    const actions = this.view.getChild(`btn_stone${kind}`).getChild('btn_unload');
    const update = actions.getChild('btn_update');
    update.enabled = Number(itemRow(gem)?.level) < HIGHEST;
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
    for (const kind of this.kinds) this.view.getChild(`btn_stone${kind}`).getChild('btn_unload').setPage('c_show', 0);
  }

  /** A tap beside the buttons of a gem closes them. */
  private pressed(info: PointerInfo): void {
    const open = this.kinds
      .map((kind) => this.view.getChild(`btn_stone${kind}`))
      .find((socket) => socket.getChild('btn_unload').getController('c_show').selectedIndex);
    if (!open || hitsAny(info, open.node)) return;
    cancelOutsideClick(info, open.node);
    this.closeActions();
  }

  private act(action: () => void): void {
    this.closeActions();
    action();
  }

  /** Upgrades a gem with gems from the bag, including lower ones. */
  private upgrade(gem: number): void {
    const { inst } = EquipData;
    const showNeed = (itemID: number, demandNum: number) =>
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum });
    if (!inst.isStoneAutoUpEnough(gem)) showNeed(gem, GEMS_BESIDE_SET);
    else if (!inst.isEnoughMoney()) showNeed(GameDataConfig.RESOURCE_ID_SILVER, examinedPrice());
    else BagLogic.sendSmithyStoneEquipReq(this.suit, gem);
  }

  // The gems to choose from

  private showGems(shown: boolean): void {
    this.view.setPage('diamond', shown);
    this.drawGems();
    this.view.getChild('lst_diamonds').scrollPane?.scrollTop();
  }

  private drawGems(): void {
    this.gems = this.kind === NONE ? [] : BagData.inst.getDiamondsAryByFunid(this.kind);
    this.view.getChild('lst_diamonds').numItems = this.gems.length;
    this.view.setPage('c_none', this.gems.length ? 0 : 1);
  }

  /**
   * After a gem has been set, selects the next empty socket that can be filled, unless there is a better gem for the
   * current one.
   */
  private onGemSet(): void {
    this.fill();
    if (this.kind !== NONE && this.gems.some(({ itemID }) => itemID > this.gemOf(this.kind))) return;
    const next = this.kinds.find((kind) => !this.gemOf(kind) && BagData.inst.getDiamondsAryByFunid(kind).length);
    if (!next) return;
    this.onClickSocket(next);
    this.autoSelectedKind = next;
  }
}

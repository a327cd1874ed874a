import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { Prop } from '../../core/readProps';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { propChanges } from '../../player/props';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import type { CommonLabelControllerParam } from '../../ui/widgets/CommonLabelControllerParam';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { BagItem } from '../BagItem';
import { BagLogic } from '../BagLogic';
import { EquipData } from '../EquipData';
import { EQUIP_RED_TYPE } from '../EQUIP_RED_TYPE';
import { gemKinds } from '../gems';
import { itemRow } from '../itemRow';
import { type ForgeHint, SmithyData } from '../SmithyData';

/** Unlock level of suits that are not in the game yet. */
const UNRELEASED_LEVEL = 999;
/** Pieces and gems of this quality and above glow where they are worn. */
const GLOWS_FROM = 5;
const PLACES = [1, 2, 3, 4, 5, 6, 7, 8] as const;

/** A piece for the detail view, with the place where it is worn and the level of that place. */
export type PlacedItem = BagItem & { pos?: number; intensify?: number };

/** Members of `BagUI` that this part of the page uses. */
interface Bag {
  readonly view: UiOf<'Bag/Bag'>;
  onClickTouMing(): void;
  onClickEquipPos(position: number): void;
  showDetail(item: PlacedItem): void;
}

/** The part of the bag page that shows the player's character with the worn equipment. */
export class BagEquips {
  private readonly view: UiOf<'Bag/Bag'>;
  private readonly equips: UiOf<'Bag/Bag.comEquip'>;
  private suits: number[] = [];
  private shownProps: Prop[] = [];
  /** False until the equipment has arrived after the login. Only later changes of its attributes are shown as gains. */
  private hasProps = false;
  private readonly gemKinds = gemKinds();

  constructor(private readonly bag: Bag) {
    this.view = bag.view;
    this.equips = this.view.getChild('comEquip');
    this.initEquip();
  }

  initEquip(): void {
    const { equips } = this;
    equips.getChild('lod_bg').url = 'ui://Bag/img_bgItem';
    equips.getChild('btn_detail').onClick(this, this.onClickDetail);
    equips.getChild('btn_strengthen').onClick(this, this.onClickIntensify);
    equips.getChild('btn_help').onClick(this, this.onClickHelp);
    const suits = equips.getChild('lst_suit');
    suits.setRenderer(this, this.onRenderSuitListItem);
    suits.on('clickitem', this, this.onCkickSuitItem);
    const gems = equips.getChild('lst_stone');
    gems.setRenderer(this, this.onRenderStoneItem);
    gems.on('clickitem', this, this.onCkickStoneItem);
    this.view.getChild('lst_stoneAni').setRenderer(this, this.onRenderStoneAni);
    for (const place of PLACES) equips.getChild(`btn_equip_${place}`).getChild('icon').url = `ui://Bag/equip_${place}`;
  }

  private get suit(): number {
    return EquipData.inst.m_curSelectSuitId;
  }

  initEquipData(): void {
    const { equips, suit } = this;
    const { inst } = EquipData;
    const open = inst.isOpenBySuitId();
    const shown = open || inst.openSuitId.length > 0;
    equips.getChild('btn_strengthen').visible = open && FunctionManage.inst.IsOpen(FunctionManageIdx.EQUIP_INTENSIFY);
    equips.setPage('c_open', !shown ? 1 : inst.isGemOpen(suit) ? 2 : 0);
    if (shown) this.lordEquipUpdate();
    else
      equips.getChild('text_locked').text = TemplateReader.getLanguageById(Text.PLACE_OPENS_AT_LEVEL, [
        FunctionManage.inst.getOpenLV(inst.m_suitArr[0]),
      ]);
  }

  lordEquipUpdate(): void {
    this.updateSuit();
    this.onRenderEquip();
  }

  setHeadIcon(): void {
    this.view.getChild('lod_hero').url = ResConfig.getHeroHalfUrl(CharData.getHeadId);
  }

  // Drawing the selected suit

  updateSuit(): void {
    const { inst } = EquipData;
    this.equips.getChild('lst_stone').numItems = GameDataConfig.STONE_TYPE_COUNT;
    this.view.getChild('lst_stoneAni').numItems = inst.isGemOpen(this.suit) ? GameDataConfig.STONE_TYPE_COUNT : 0;
    this.suits = inst.suitIds.filter(
      (suit) =>
        Number(TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, inst.m_suitArr[suit - 1])?.lv) <
        UNRELEASED_LEVEL,
    );
    const list = this.equips.getChild('lst_suit');
    list.numItems = this.suits.length;
    list.selectedIndex = this.suits.indexOf(this.suit);
  }

  onRenderSuitListItem(index: number, tab: UiOf<'Bag/Bag.comEquip.lst_suit_item'>): void {
    const suit = this.suits[index];
    const { inst } = EquipData;
    const open = inst.isOpenBySuitId(suit);
    tab.data = suit;
    tab.setPage('c_type', suit - 1);
    tab.setPage('c_num', open ? 0 : 2);
    tab.getChild('title').text = ComFunConfig.frameColorCurrAndNeed(
      inst.wornPieces(suit).length,
      GameDataConfig.LORD_EQUIPPOSITION_COUNT,
    );
    tab.getChild('text_lock').text = TemplateReader.getLanguageById(Text.PLACE_OPENS_AT_LEVEL, [
      FunctionManage.inst.getOpenLV(inst.m_suitArr[suit - 1]),
    ]);
    tab.getChild('img_dot').visible = open && inst.getRedByRedType(EQUIP_RED_TYPE.RED_EQUIP_TAB, suit);
  }

  onCkickSuitItem(): void {
    const list = this.equips.getChild('lst_suit');
    const suit = this.suits[list.selectedIndex];
    if (EquipData.inst.isOpenBySuitId(suit, true)) EquipData.inst.m_curSelectSuitId = suit;
    this.bag.onClickTouMing();
    this.initEquipData();
  }

  // Gems of the selected suit

  onRenderStoneItem(index: number, slot: UiOf<'Common/slot_small'>): void {
    const kind = this.gemKinds[index];
    const gem = EquipData.inst.getCurSuitStone(this.suit, kind);
    const gemItem = gem && itemRow(gem);
    ComSlot.setComSlot(slot, gemItem ? `${ComSlot.ITEM}:${gem}:0` : `${ComSlot.TYPE_ADD}:10001:0`).setOnClick(false);
    slot.showRedPoint(EquipData.inst.getRedStone(this.suit, kind));
  }

  onRenderStoneAni(index: number, cell: UiOf<'Bag/Bag.lst_stoneAni_item'>): void {
    const gem = EquipData.inst.getCurSuitStone(this.suit, this.gemKinds[index]);
    cell.getChild('lod_ani').url = glowOf(itemRow(gem));
  }

  onCkickStoneItem(): void {
    openPanel(PanelManageIdx.BAG_SET_STONE);
  }

  jumpSetStone(): void {
    if (EquipData.inst.isOpenBySuitId(this.suit, true) && FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.GEM))
      this.onCkickStoneItem();
  }

  // Places of the selected suit

  onRenderEquip(): void {
    for (const place of PLACES) this.drawPlace(place);
  }

  private drawPlace(place: (typeof PLACES)[number]): void {
    const { view, equips, suit } = this;
    const { inst } = EquipData;
    const piece = inst.getCurSuitEquip(suit, place);
    const red = inst.getRedByRedType(EQUIP_RED_TYPE.RED_POS, suit, place);
    const forge = SmithyData.checkEquipForge(piece, place);
    const glow = view.getChild(`lod_Equip${place}`);
    const empty = equips.getChild(`btn_equip_${place}`);
    const worn = equips.getChild(`btn_equip${place}`);
    for (const hint of [empty.getChild('btn_jump'), worn.getChild('btn_jump')]) {
      hint.offAll(this);
      if (forge) hint.onClick(this, this.onClickForge, [forge]);
    }
    empty.visible = !piece;
    worn.visible = glow.visible = !!piece;
    glow.showRedPoint(red);
    const picture = empty.getChild('icon');
    picture.offAll(this);
    picture.touchable = inst.isOpenBySuitId();
    if (picture.touchable)
      picture.onClick(this, (info: PointerInfo) => {
        info.stop();
        this.bag.onClickEquipPos(place);
      });
    if (!piece) {
      empty.showRedPoint(red);
      empty.setPage('c_forging', forge && inst.isOpenBySuitId(suit));
      ComSlot.clear(worn);
      return;
    }
    const level = inst.getCurSuitIntensify(suit, place);
    (piece as PlacedItem).intensify = level;
    ComSlot.setComSlot(worn, `${ComSlot.ITEM}:${piece.itemID}:0`, false).setOnClick(false);
    glow.getChild('icon').url = this.getAniUrl(piece);
    worn.setPage('status', 2);
    worn.setPage('c_forging', forge ? 1 : 0);
    const levelText = worn.getChild('text_lv');
    levelText.text = `+${level}`;
    levelText.visible = FunctionManage.inst.IsOpen(FunctionManageIdx.EQUIP_INTENSIFY);
    worn.getChild('btn_remove').offAll(this).onClick(this, this.onClickRemoveEquip, [piece]);
    worn
      .getChild('loader_content')
      .offAll(this)
      .onClick(this, (info: PointerInfo) => {
        this.bag.onClickEquipPos(place);
        this.onClickSelectEquip(piece, place, info);
      });
  }

  getAniUrl(piece: BagItem): string {
    return glowOf(piece.temItem);
  }

  /**
   * Shows the details of a worn piece. From now on, the better pieces for its place count as seen and cause no red dot.
   */
  onClickSelectEquip(piece: PlacedItem, position: number, info?: PointerInfo): void {
    info?.stop();
    EquipData.inst.setRedPIgnored(this.suit, position);
    this.bag.showDetail({ ...piece, pos: position });
  }

  onClickRemoveEquip(piece: BagItem, info?: PointerInfo): void {
    info?.stop();
    BagLogic.sendUninstallEquipmentReq(piece.uid, this.suit);
    GameEventManager.event(GameEventType.EQUIPDETAIL_WEAR_OR_REMOVE);
  }

  // Buttons to other windows

  onClickForge({ sid, ruleId, curQuality }: ForgeHint, info?: PointerInfo): void {
    info?.stop();
    openPanel(PanelManageIdx.SMITHY_DLG, { sid, ruleId, quality: curQuality });
  }

  onClickTurnToSmithy(): void {
    openPanel(PanelManageIdx.SMITHY_DLG);
  }

  onClickIntensify(): void {
    openPanel(PanelManageIdx.BAG_INTENSIFY, { suitId: this.suit });
  }

  onClickDetail(): void {
    openPanel(PanelManageIdx.BAG_PROPERTY_POPUP);
  }

  onClickHelp(): void {
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      LgID: Text.EQUIPMENT_HELP,
      button: this.equips.getChild('btn_help'),
    });
  }

  // Floating texts

  /** Shows the attributes that have changed with the equipment as floating text over the player's character. */
  showGains(): void {
    const { shownProps: before, hasProps: known } = this;
    this.readProps();
    const aryItem = propChanges(before, this.shownProps);
    if (known && aryItem.length)
      this.float('g_attr_pos', { strConName: 'Com_FloatText', strTxName: 'fadeIn', mapParam: { aryItem } });
  }

  readProps(): void {
    this.hasProps = EquipData.inst.haveInit;
    this.shownProps = EquipData.inst
      .getPropforProp(0)
      .map(({ name, type, Per, base }) => ({ key: name, kind: type, share: Per * 10000, flat: base }));
  }

  propUpdate({ resID, lastValue, value }: { resID: number; lastValue: number; value: number }): void {
    // Show only losses of power here: the game shows a gain in power in every window.
    if (resID !== SysGameConfig.PLAYER_MAX_POWER || !(value < lastValue)) return;
    this.float('g_attr_pos_power', {
      strConName: 'Com_power',
      strTxName: 'fade_in',
      mapParam: { currentNumber: lastValue, targetNumber: value },
    });
  }

  private float(mark: 'g_attr_pos' | 'g_attr_pos_power', label: Partial<CommonLabelControllerParam>): void {
    CommonLabelController.addController({ ...label, ...this.view.getChild(mark).localToStage(0, 0) });
  }

  eventIntensifyRedp(): void {
    this.equips.getChild('btn_strengthen').showRedPoint(EquipData.inst.haveCanIntensify(this.suit));
  }
}

function glowOf(item: RowOf<'Item'> | undefined): string {
  return Number(item?.quality) >= GLOWS_FROM ? 'ui://Head/ani_inSide' : '';
}

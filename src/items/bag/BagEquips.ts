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
import { SuitTab } from '../lord/lordRecords';
import { type ForgeHint, checkEquipForge } from '../forgeHints';

/** Unlock level of suits that are not in the game yet. */
const UNRELEASED_LEVEL = 999;
const FIRST_SUIT = 1;
/** Pieces and gems of this quality and above glow where they are worn. */
const GLOWS_FROM = 5;
/** The places of a suit, such as 2 for the helmet. */
const PLACES = [1, 2, 3, 4, 5, 6, 7, 8] as const;
type Place = (typeof PLACES)[number];

/** Pages of the controller `c_open`: what the equipment side of the bag shows. */
enum EquipmentPage {
  SUITS,
  /** The player's level has not unlocked equipment yet. */
  LOCKED,
  SUITS_WITH_GEMS,
}
/** Page of the controller `status`: a worn piece with the button that takes it off. */
const WITH_REMOVE_BUTTON = 2;

/** A piece for the detail view, with the place where it is worn and the level of that place. */
export type PlacedItem = BagItem & { pos?: number; intensify?: number };

/** Members of `BagUI` that this part of the page uses. */
interface Bag {
  readonly view: UiOf<'Bag/Bag'>;
  hideDetails(): void;
  onClickEquipPos(position: number): void;
  showDetail(item: PlacedItem): void;
}

/**
 * The part of the bag page that shows the player's character with the worn equipment. The player has several suits, and
 * a tab for each. A suit has eight places, such as the helmet, and sockets for gems.
 *
 * `initEquipData` draws the selected suit, when the bag opens and after each change. `drawPlace` draws a place: the
 * worn piece, or an empty place with a way to a piece that fits.
 */
export class BagEquips {
  private readonly view: UiOf<'Bag/Bag'>;
  private readonly equips: UiOf<'Bag/Bag.comEquip'>;
  private suits: number[] = [];
  /** Attributes of all worn equipment, to show what has changed after the player puts on or takes off a piece. */
  private shownProps: Prop[] = [];
  /** False until the equipment has arrived after the login. Only later changes of its attributes are shown as gains. */
  private hasProps = false;
  private readonly gemKinds = gemKinds();

  constructor(private readonly bag: Bag) {
    this.view = bag.view;
    this.equips = this.view.getChild('comEquip');
    this.initEquip();
  }

  /** Prepares the suits, their places and gems, and the buttons around them. Called once. */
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
    // This list lies over the gems and lets them glow.
    this.view.getChild('lst_stoneAni').setRenderer(this, this.onRenderStoneAni);
    for (const place of PLACES) equips.getChild(`btn_equip_${place}`).getChild('icon').url = `ui://Bag/equip_${place}`;
  }

  private get suit(): number {
    return EquipData.inst.m_curSelectSuitId;
  }

  /** Shows the character with his equipment when the bag is opened. */
  show(): void {
    this.initEquipData();
    this.rememberAttributes();
    this.setHeadIcon();
    this.eventIntensifyRedp();
  }

  /** Shows the selected suit, or the player level from which on there is equipment. */
  initEquipData(): void {
    const { equips, suit } = this;
    const { inst } = EquipData;
    const canWearEquipment = inst.isOpenBySuitId();
    equips.getChild('btn_strengthen').visible =
      canWearEquipment && FunctionManage.inst.IsOpen(FunctionManageIdx.EQUIP_INTENSIFY);
    // Suits that the server has sent are shown even if the player may not upgrade them yet.
    const hasSuits = canWearEquipment || inst.openSuitId.length > 0;
    if (!hasSuits) {
      equips.setPage('c_open', EquipmentPage.LOCKED);
      equips.getChild('text_locked').text = openingText(FIRST_SUIT);
      return;
    }
    equips.setPage('c_open', inst.isGemOpen(suit) ? EquipmentPage.SUITS_WITH_GEMS : EquipmentPage.SUITS);
    this.lordEquipUpdate();
  }

  lordEquipUpdate(): void {
    this.updateSuit();
    this.onRenderEquip();
  }

  setHeadIcon(): void {
    this.view.getChild('lod_hero').url = ResConfig.getHeroHalfUrl(CharData.getHeadId);
  }

  // Drawing the selected suit

  /** Draws the gems of the selected suit and the tabs of all suits that are in the game. */
  updateSuit(): void {
    const { inst } = EquipData;
    const { STONE_TYPE_COUNT: gemCount } = GameDataConfig;
    this.equips.getChild('lst_stone').numItems = gemCount;
    const glows = this.view.getChild('lst_stoneAni');
    glows.numItems = inst.isGemOpen(this.suit) ? gemCount : 0;
    this.suits = inst.suitIds.filter(isReleased);
    const list = this.equips.getChild('lst_suit');
    list.numItems = this.suits.length;
    list.selectedIndex = this.suits.indexOf(this.suit);
  }

  /** Draws the tab of a suit: the number of worn pieces, or the level from which on the player can use the suit. */
  onRenderSuitListItem(index: number, tab: UiOf<'Bag/Bag.comEquip.lst_suit_item'>): void {
    const suit = this.suits[index];
    const { inst } = EquipData;
    const isOpen = inst.isOpenBySuitId(suit);
    tab.data = suit;
    tab.setPage('c_type', suit - 1);
    tab.setPage('c_num', isOpen ? SuitTab.PIECES : SuitTab.LOCKED);
    tab.getChild('title').text = ComFunConfig.frameColorCurrAndNeed(
      inst.wornPieces(suit).length,
      GameDataConfig.LORD_EQUIPPOSITION_COUNT,
    );
    tab.getChild('text_lock').text = openingText(suit);
    tab.getChild('img_dot').visible = isOpen && inst.getRedByRedType(EQUIP_RED_TYPE.RED_EQUIP_TAB, suit);
  }

  /** Shows another suit. If it is still locked, tells the player when it opens and keeps the present one. */
  onCkickSuitItem(): void {
    const list = this.equips.getChild('lst_suit');
    const suit = this.suits[list.selectedIndex];
    if (EquipData.inst.isOpenBySuitId(suit, true)) EquipData.inst.m_curSelectSuitId = suit;
    this.bag.hideDetails();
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

  /** The two components of a place, of which one is visible, and the glow over its piece. */
  private partsOf(place: Place) {
    const { view, equips } = this;
    return {
      emptyPlace: equips.getChild(`btn_equip_${place}`),
      wornPiece: equips.getChild(`btn_equip${place}`),
      glow: view.getChild(`lod_Equip${place}`),
    };
  }

  /** Draws a place of the selected suit, such as the helmet: the worn piece or, if there is none, an empty place. */
  private drawPlace(place: Place): void {
    const { suit } = this;
    const { inst } = EquipData;
    const { emptyPlace, wornPiece, glow } = this.partsOf(place);
    const piece = inst.getCurSuitEquip(suit, place);
    const hasDot = inst.getRedByRedType(EQUIP_RED_TYPE.RED_POS, suit, place);
    emptyPlace.visible = !piece;
    wornPiece.visible = glow.visible = !!piece;
    glow.showRedPoint(hasDot);

    // A tap on an empty place lists the pieces that the player can wear there.
    const picture = emptyPlace.getChild('icon');
    picture.offAll(this);
    picture.touchable = inst.isOpenBySuitId();
    if (picture.touchable)
      picture.onClick(this, (info: PointerInfo) => {
        info.stop();
        this.bag.onClickEquipPos(place);
      });

    if (piece) this.drawWornPiece(piece, place);
    else {
      emptyPlace.showRedPoint(hasDot);
      ComSlot.clear(wornPiece);
    }
    this.drawSmithyButtons(place);
  }

  /** Shows a button to the smithy on a place if the player can forge a better piece for it. */
  private drawSmithyButtons(place: Place): void {
    const { suit } = this;
    const { emptyPlace, wornPiece } = this.partsOf(place);
    const piece = EquipData.inst.getCurSuitEquip(suit, place);
    const forgeHint = checkEquipForge(piece, place);
    for (const button of [emptyPlace.getChild('btn_jump'), wornPiece.getChild('btn_jump')]) {
      button.offAll(this);
      if (forgeHint) button.onClick(this, this.onClickForge, [forgeHint]);
    }
    if (piece) wornPiece.setPage('c_forging', !!forgeHint);
    else emptyPlace.setPage('c_forging', !!forgeHint && EquipData.inst.isOpenBySuitId(suit));
  }

  /** Draws a worn piece with the level of its place. A tap on it opens its details. */
  private drawWornPiece(piece: PlacedItem, place: Place): void {
    const { wornPiece: slot, glow } = this.partsOf(place);
    const level = EquipData.inst.getCurSuitIntensify(this.suit, place);
    // The details of the piece show this level.
    piece.intensify = level;
    ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${piece.itemID}:0`, false).setOnClick(false);
    glow.getChild('icon').url = this.getAniUrl(piece);
    slot.setPage('status', WITH_REMOVE_BUTTON);
    const levelText = slot.getChild('text_lv');
    levelText.text = `+${level}`;
    levelText.visible = FunctionManage.inst.IsOpen(FunctionManageIdx.EQUIP_INTENSIFY);
    slot.getChild('btn_remove').offAll(this).onClick(this, this.onClickRemoveEquip, [piece]);
    const picture = slot.getChild('loader_content');
    picture.offAll(this).onClick(this, (info: PointerInfo) => {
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
    const { shownProps: before, hasProps: wasLoaded } = this;
    this.rememberAttributes();
    const aryItem = propChanges(before, this.shownProps);
    if (wasLoaded && aryItem.length)
      this.float('g_attr_pos', { strConName: 'Com_FloatText', strTxName: 'fadeIn', mapParam: { aryItem } });
  }

  /** Remembers the attributes of all worn equipment, to which `showGains` compares the next ones. */
  private rememberAttributes(): void {
    this.hasProps = EquipData.inst.haveInit;
    this.shownProps = EquipData.inst
      .getPropforProp(0)
      .map(({ name, type, Per, base }) => ({ key: name, kind: type, share: Per * 10000, flat: base }));
  }

  /** Shows losses of power, for example after the player has taken off a piece. Gains are shown in every window. */
  propUpdate({ resID, lastValue, value }: { resID: number; lastValue: number; value: number }): void {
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

/** Whether a suit is in the game yet. */
function isReleased(suit: number): boolean {
  const unlockingFeature = TemplateReader.getTemplateById(
    TemplateReader.FUNCTION_LV,
    EquipData.inst.m_suitArr[suit - 1],
  );
  return Number(unlockingFeature?.lv) < UNRELEASED_LEVEL;
}

/** Says at which player level a suit opens. */
function openingText(suit: number): string {
  const level = FunctionManage.inst.getOpenLV(EquipData.inst.m_suitArr[suit - 1]);
  return TemplateReader.getLanguageById(Text.PLACE_OPENS_AT_LEVEL, [level]);
}

function glowOf(item: RowOf<'Item'> | undefined): string {
  return Number(item?.quality) >= GLOWS_FROM ? 'ui://Head/ani_inSide' : '';
}

import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { ChatLink } from '../../social/chatLinks';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSelectItem } from '../../ui/widgets/ComSelectItem';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BagData } from '../BagData';
import { itemRow } from '../itemRow';
import { nameItem, placeName } from '../names';
import type { ShownPiece } from './lordRecords';
import { Section, drawSection, showsLevel } from './pieceSections';
import { setOf } from '../setBonuses';

const SET_TEXT = 4001067;
/** Distances in the window: above the first section, and below the last one. */
const SECTIONS_TOP = 144;
const BELOW_SECTIONS = 20;
const MOST_HEIGHT = 560;

const isOpen = (id: FunctionManageIdx) => FunctionManage.inst.IsOpen(id);

/**
 * Window with a piece of equipment. The first section has the attributes of the piece, fixed and random ones. The
 * second has the bonuses for wearing several pieces of the same set. The third has the attributes from the level of the
 * place where the piece is worn, such as the helmet.
 *
 * The piece can be the player's own, another player's from a chat message (`isShare`), or an item that the player may
 * get. He can share his own pieces in the chat.
 */
export class BagEquipDetailCom extends QF_Window<'Common/Com_EquipInfo1'> {
  private readonly share = ComSelectItem.setSelectItem(
    this.view.getChild('btn_selectShare'),
    () => this.shareWorld(),
    () => this.shareLegion(),
  );
  private piece!: ShownPiece;

  constructor(autoCenter = true, maskAlpha: number | boolean = QF_Window.WINDOW_MASK_DEFAULT_alpha) {
    super('Common/Com_EquipInfo1', { autoCenter, maskAlpha: Number(maskAlpha) });
    if (!maskAlpha) this.removeMask();
    const { view } = this;
    view.onClick(this, (info: PointerInfo) => info.stop());
    view
      .getChild('lst_contain')
      .setRenderer(this, (kind: Section, section: UiOf<'Common/equip_section'>) =>
        drawSection(this.piece, kind, section),
      );
  }

  private get row() {
    return itemRow(this.piece.itemID);
  }

  /** Shows a piece of equipment, given as a `ShownPiece`. */
  override onDisplay(record?: object | null): boolean {
    const piece = record as ShownPiece;
    if (!itemRow(piece.itemID)) return false;
    this.piece = piece;
    super.onDisplay();
    this.visible = true;
    this.fill();
    this.share.onDisplay();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.share.onHide();
    this.visible = false;
  }

  /** Don't centre this window in the bag page: there, `BagEquipDetailPopup` sets its position. */
  override resize(): void {
    if (this.m_isAutoCentered) super.resize();
  }

  setControlStatus(name: string, page: number): void {
    this.view.setPage(name, page);
  }

  /** Updates the piece after a change of the bag. A piece that is no longer in the bag stays as it was shown. */
  EquipUpdate(): void {
    const piece = BagData.inst.getItemInfo(this.piece.uid ?? 0);
    if (!piece) return;
    Object.assign(this.piece, piece);
    this.drawSetName();
  }

  /** Shows the piece with its sections. Pieces of other players (`isShare`) cannot be shared in the chat. */
  private fill(): void {
    const { view, piece, row } = this;
    const { isShare } = piece;
    view.setPage('c_share', !!isShare);
    const marksWorn = Number(piece.isWear) === 1 && !isShare;
    view.setPage('c1', marksWorn);
    view.getChild('btn_selectShare').visible = !!piece.uid && !isShare && isOpen(FunctionManageIdx.CHAT_USE);
    this.setGrade(Number(row?.quality));

    // The picture of the piece with the level of its place.
    const icon = view.getChild('com_icon');
    const entry = `${ComSlot.ITEM}:${piece.itemID}:${BagData.inst.getItemNum(piece.itemID)}`;
    ComSlot.setComSlot(icon, entry, false).setOnClick(false);
    const levelText = icon.getChild('text_lv');
    levelText.visible = showsLevel(piece);
    levelText.text = `+${Math.max(piece.intensify ?? 0, 0)}`;
    nameItem(view.getChild('text_name'), row);
    view.getChild('text_type').text = placeName(Number(row?.funid));
    this.drawSetName();

    // Two sections, or three if places can have levels. The window is as high as they need.
    const list = view.getChild('lst_contain');
    const hasLevelSection = piece.isShare ? showsLevel(piece) : isOpen(FunctionManageIdx.EQUIP_INTENSIFY);
    const lastSection = hasLevelSection ? Section.PLACE_LEVEL : Section.SET_BONUSES;
    list.numItems = lastSection + 1;
    list.scrollToView(0);
    const sectionsHeight = list.children.reduce((sum, section) => sum + section.height + list.lineGap, 0);
    view.height = Math.min(SECTIONS_TOP + sectionsHeight + BELOW_SECTIONS, MOST_HEIGHT);
  }

  private drawSetName(): void {
    const name = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, setOf(this.piece.itemID))?.name;
    this.view.getChild('text_suitName').text = name ? TemplateReader.getLanguageById(SET_TEXT, [name]) : '';
  }

  // Sharing the piece in the chat

  private shareWorld(): void {
    this.shareIn(
      ManageBasis.CrossServerLogic.isCrossService()
        ? ChatTypeInterface.CHAT_TYPE_FW_CROWW
        : ChatTypeInterface.CHAT_TYPE_WORLD,
    );
  }

  private shareLegion(): void {
    if (ManageBasis.classes.LegionData.inst.legionID) this.shareIn(ChatTypeInterface.CHAT_TYPE_LEGION);
    else prompt(Text.NO_LEGION);
  }

  /** Sends a link to the piece to a channel of the chat. */
  private shareIn(strChannel: ChatTypeInterface): void {
    const { CharData } = ManageBasis;
    const { uid = 0, itemID } = this.piece;
    ChatLogic.sendChatLinkInfo({
      chatLinkID: ChatLink.EQUIPMENT,
      strChannel,
      linkValue: [CharData.playerUid, uid, itemID].join(':'),
      linkText: CharData.charName,
    });
  }
}

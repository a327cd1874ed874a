import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import type { UiList } from '../../engine/ui/UiList';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { ChatLink } from '../../social/chatLinks';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSelectItem } from '../../ui/widgets/ComSelectItem';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BagData } from '../BagData';
import { EquipData } from '../EquipData';
import { intensifyRowId, setOf } from '../equipRules';
import { itemRow } from '../itemRow';
import { nameItem, placeName } from '../names';
import type { EquipDetailData } from './lordRecords';

const SET_TEXT = 4001067;
const FIXED_COLOR = '#fff7e7';
/** Heights in a section: its heading, and the least height of its content. */
const HEADING_HEIGHT = 34;
const LEAST_CONTENT_HEIGHT = 34;
/** Distances in the window: above the first section, and below the last one. */
const SECTIONS_TOP = 144;
const BELOW_SECTIONS = 20;
const MOST_HEIGHT = 560;

/** Pages of the controller `c_kind`: the sections, from the top. */
enum Section {
  ATTRIBUTES,
  SET_BONUSES,
  PLACE_LEVEL,
}
/** Pages of the controller `c_state` of a section. */
enum SectionState {
  SHOWN,
  /** A note replaces the content: the level of a place counts only while the piece is worn. */
  NOT_WORN,
}

export type ShownPiece = Partial<EquipDetailData> & Pick<EquipDetailData, 'itemID'>;

/** An attribute of a piece. */
interface Line {
  name: string;
  value: string;
  color: string;
}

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
    view.getChild('lst_contain').setRenderer(this, this.drawSection);
  }

  private get row() {
    return itemRow(this.piece.itemID);
  }

  /** Number of the suit in which the piece is worn; 0 if it is not worn. */
  private get suitTab(): number {
    return Number(this.piece.tab) || 0;
  }

  /** Level of the place where the piece is worn; -1 if it is unknown. */
  private get level(): number {
    return this.piece.intensify ?? -1;
  }

  private get isWorn(): boolean {
    return Number(this.piece.isWear) === 1;
  }

  /** Whether to show the level of the place in which the piece is worn. */
  private get showsLevel(): boolean {
    if (!this.isWorn) return false;
    return this.piece.isShare ? this.level >= 0 : isOpen(FunctionManageIdx.EQUIP_INTENSIFY);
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
    const marksWorn = this.isWorn && !isShare;
    view.setPage('c1', marksWorn);
    view.getChild('btn_selectShare').visible = !!piece.uid && !isShare && isOpen(FunctionManageIdx.CHAT_USE);
    this.setGrade(Number(row?.quality));

    // The picture of the piece with the level of its place.
    const icon = view.getChild('com_icon');
    const entry = `${ComSlot.ITEM}:${piece.itemID}:${BagData.inst.getItemNum(piece.itemID)}`;
    ComSlot.setComSlot(icon, entry, false).setOnClick(false);
    const levelText = icon.getChild('text_lv');
    levelText.visible = this.showsLevel;
    levelText.text = `+${Math.max(this.level, 0)}`;
    nameItem(view.getChild('text_name'), row);
    view.getChild('text_type').text = placeName(Number(row?.funid));
    this.drawSetName();

    // Two sections, or three if places can have levels. The window is as high as they need.
    const list = view.getChild('lst_contain');
    const hasLevelSection = piece.isShare ? this.showsLevel : isOpen(FunctionManageIdx.EQUIP_INTENSIFY);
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

  // Drawing the sections

  /** Draws a section with the piece's own attributes, the bonuses of its set, or those from the level of its place. */
  private drawSection(kind: Section, section: UiOf<'Common/equip_section'>): void {
    const { bRand: showsHighestValues } = this.piece;
    const lacksLevel = kind === Section.PLACE_LEVEL && !this.showsLevel;
    section.setPage('c_kind', kind);
    section.setPage('c_max', !!showsHighestValues);
    section.setPage('c_state', lacksLevel ? SectionState.NOT_WORN : SectionState.SHOWN);
    const list = section.getChild(kind === Section.SET_BONUSES ? 'lst_suitPro' : 'lst_prop');
    if (kind === Section.ATTRIBUTES) this.drawLines(list, [...this.fixedLines(), ...this.randomLines()]);
    else if (kind === Section.SET_BONUSES) this.drawBonuses(list);
    else this.drawLevel(list);
    list.resizeToFit();
    section.height = HEADING_HEIGHT + Math.max(list.height, LEAST_CONTENT_HEIGHT);
  }

  private drawLines(list: UiList, lines: Line[]): void {
    list.itemRenderer = (index: number, line: UiOf<'Common/equip_line'>) => {
      const { name, value, color } = lines[index];
      Object.assign(line.getChild('text_prop'), { text: name, color });
      Object.assign(line.getChild('text_value'), { text: value, color });
      line.getChild('text_valuePercent').text = '';
    };
    list.numItems = lines.length;
  }

  private fixedLines(): Line[] {
    return EquipData.parseEquipProp(this.row?.data).prop.map((text) => {
      const [name, value] = ComFunConfig.StringToPropStr(text);
      return { name, value, color: FIXED_COLOR };
    });
  }

  /**
   * The random attributes of an existing piece. For an item that the player may get, says how many it will have, or
   * shows their highest possible values.
   */
  private randomLines(): Line[] {
    const { uid, randProp, bRand: showsHighestValues } = this.piece;
    const isExistingPiece = !!uid;
    if (isExistingPiece) return this.linesOf(randProp ?? []);
    // "fixed attributes;group,…": each random attribute is chosen from a group.
    const groups = splitList((this.row?.data ?? '').split(';')[1]);
    return showsHighestValues ? this.linesOf(EquipData.inst.rendMaxProp(groups)) : lineWithNumber(groups.length);
  }

  /** Lines for random attributes. Those that have their highest value are marked. */
  private linesOf(attributes: EquipDetailData['randProp']): Line[] {
    return attributes.map(({ prop, isMax }) => {
      const [name, value] = ComFunConfig.StringToPropStr(prop);
      return {
        name: TemplateReader.getLanguageById(Text.RANDOM) + name,
        value: value + (isMax ? TemplateReader.getLanguageById(Text.HIGHEST_VALUE) : ''),
        color: EquipData.inst.getRandPropColor(this.piece.itemID, prop),
      };
    });
  }

  /** Lists the bonuses for wearing 2, 4, 6 or 8 pieces of the same set, and highlights those that the player has. */
  private drawBonuses(list: UiList): void {
    const set = setOf(this.piece.itemID);
    const quality = Number(this.row?.quality);
    const bonuses = bonusesOf(set, quality);
    // For another player's piece, the other worn pieces are unknown: show no bonus as active.
    const activeBonuses = this.suitTab && !this.piece.isShare ? EquipData.inst.getPropforSuit(this.suitTab) : [];
    const isActive = (pieceCount: number) =>
      activeBonuses.some((bonus) => bonus.tempSuitId === set && bonus.num === pieceCount && bonus.quality === quality);
    list.itemRenderer = (index: number, line: UiOf<'Common/equip_bonus'>) => {
      const { pieceCount, texts } = bonuses[index];
      // Only the first attribute of a bonus is shown.
      const { name, Per: percentage, base: flatValue } = EquipData.StringToAttributes(texts[0]);
      const neededPiecesText = EquipData.inst.txtSuiNum[pieceCount];
      line.setPage('c_need', !isActive(pieceCount));
      line.getChild('text_sEffect').text = `${name} ${percentage}${flatValue}`;
      line.getChild('text_need').text = TemplateReader.getLanguageById(neededPiecesText);
    };
    list.numItems = bonuses.length;
  }

  /** Lists the attributes that the level of the piece's place gives. */
  private drawLevel(list: UiList): void {
    const levelId = intensifyRowId(this.suitTab, Math.max(this.level, 0));
    const levelRow = TemplateReader.getTemplateById<string>(TemplateReader.EQUIPPOSITION, levelId);
    const place = Number(this.row?.funid);
    const texts = EquipData.parseProp(String(levelRow?.[`prop${place}`] ?? ''));
    list.itemRenderer = (index: number, line: UiOf<'Common/equip_line'>) => {
      const { name, Per, base } = EquipData.StringToAttributes(texts[index]);
      Object.assign(line.getChild('text_prop'), { text: name, color: FIXED_COLOR });
      line.getChild('text_valuePercent').text = Per;
      Object.assign(line.getChild('text_value'), { text: base || '+0', color: FIXED_COLOR });
    };
    list.numItems = texts.length;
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

/** The line "2 random attributes", or no line if there are none. */
function lineWithNumber(attributeCount: number): Line[] {
  const name = TemplateReader.getLanguageById(Text.RANDOM_ATTRIBUTES, [attributeCount]);
  return attributeCount ? [{ name, value: '', color: FIXED_COLOR }] : [];
}

/** Bonuses for wearing several pieces of a set in this quality, by the number of pieces. */
function bonusesOf(set: number, quality: number) {
  return Object.entries(EquipData.parseSuitProp(set)[quality] ?? {})
    .map(([pieceCount, texts]) => ({ pieceCount: Number(pieceCount), texts }))
    .filter(({ texts }) => texts.length)
    .sort((a, b) => a.pieceCount - b.pieceCount);
}

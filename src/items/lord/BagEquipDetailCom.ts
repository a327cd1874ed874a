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
const EQUIPMENT_LINK = 6;
const FIXED_COLOR = '#fff7e7';
const HEAD = 34;
const SECTIONS_TOP = 144;
const BELOW = 20;
const MOST_HEIGHT = 560;

export type ShownPiece = Partial<EquipDetailData> & Pick<EquipDetailData, 'itemID'>;

interface Line {
  name: string;
  value: string;
  color: string;
}

const isOpen = (id: FunctionManageIdx) => FunctionManage.inst.IsOpen(id);

/**
 * Window with a piece of equipment: its attributes, its set bonuses, and the attributes from the level of its place.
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

  private get showsLevel(): boolean {
    return this.piece.isShare
      ? this.isWorn && this.level >= 0
      : this.isWorn && isOpen(FunctionManageIdx.EQUIP_INTENSIFY);
  }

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

  private fill(): void {
    const { view, piece, row } = this;
    view.setPage('c_share', piece.isShare ? 1 : 0);
    if (piece.isShare) view.setPage('c1', 0);
    else if (piece.isShare === undefined) view.setPage('c1', this.isWorn);
    view.getChild('btn_selectShare').visible = !!piece.uid && !piece.isShare && isOpen(FunctionManageIdx.CHAT_USE);
    this.setGrade(Number(row?.quality));
    const icon = view.getChild('com_icon');
    ComSlot.setComSlot(
      icon,
      `${ComSlot.ITEM}:${piece.itemID}:${BagData.inst.getItemNum(piece.itemID)}`,
      false,
    ).setOnClick(false);
    const level = icon.getChild('text_lv');
    level.visible = this.showsLevel;
    level.text = `+${Math.max(this.level, 0)}`;
    nameItem(view.getChild('text_name'), row);
    view.getChild('text_type').text = placeName(Number(row?.funid));
    this.drawSetName();
    const list = view.getChild('lst_contain');
    const withLevel = piece.isShare ? this.showsLevel : isOpen(FunctionManageIdx.EQUIP_INTENSIFY);
    list.numItems = withLevel ? 3 : 2;
    list.scrollToView(0);
    const content = list.children.reduce((sum, section) => sum + section.height + list.lineGap, 0);
    view.height = Math.min(SECTIONS_TOP + content + BELOW, MOST_HEIGHT);
  }

  private drawSetName(): void {
    const name = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, setOf(this.piece.itemID))?.name;
    this.view.getChild('text_suitName').text = name ? TemplateReader.getLanguageById(SET_TEXT, [name]) : '';
  }

  // Drawing the sections

  private drawSection(index: number, section: UiOf<'Common/equip_section'>): void {
    section.setPage('c_kind', index);
    section.setPage('c_max', this.piece.bRand ? 1 : 0);
    section.setPage('c_state', 0);
    const list = section.getChild(index === 1 ? 'lst_suitPro' : 'lst_prop');
    if (index === 0) this.drawLines(list, [...this.fixedLines(), ...this.randomLines()]);
    else if (index === 1) this.drawBonuses(list);
    else {
      section.setPage('c_state', this.showsLevel ? 0 : 1);
      this.drawLevel(list);
    }
    list.resizeToFit();
    section.height = HEAD + Math.max(list.height, HEAD);
  }

  private drawLines(list: UiList, lines: Line[]): void {
    list.itemRenderer = (index: number, line: UiOf<'Common/equip_line'>) => {
      const { name, value, color } = lines[index];
      for (const [child, text] of [
        ['text_prop', name],
        ['text_value', value],
      ] as const)
        Object.assign(line.getChild(child), { text, color });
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

  private randomLines(): Line[] {
    const { piece, row } = this;
    const groups = splitList((row?.data ?? '').split(';')[1]);
    if (!piece.uid && !piece.bRand)
      return groups.length
        ? [
            {
              name: TemplateReader.getLanguageById(Text.RANDOM_ATTRIBUTES, [groups.length]),
              value: '',
              color: FIXED_COLOR,
            },
          ]
        : [];
    const rolls = piece.uid ? (piece.randProp ?? []) : EquipData.inst.rendMaxProp(groups);
    return rolls.map(({ prop, isMax }) => {
      const [name, value] = ComFunConfig.StringToPropStr(prop);
      const color = EquipData.inst.getRandPropColor(piece.itemID, prop);
      return {
        name: TemplateReader.getLanguageById(Text.RANDOM) + name,
        value: value + (isMax ? TemplateReader.getLanguageById(Text.HIGHEST_VALUE) : ''),
        color,
      };
    });
  }

  private drawBonuses(list: UiList): void {
    const set = setOf(this.piece.itemID);
    const quality = Number(this.row?.quality);
    const bonuses = Object.entries(EquipData.parseSuitProp(set)[quality] ?? {})
      .filter(([, texts]) => texts.length)
      .sort(([a], [b]) => Number(a) - Number(b));
    // For another player's piece, the other worn pieces are unknown: show no bonus as active.
    const active = this.suitTab && !this.piece.isShare ? EquipData.inst.getPropforSuit(this.suitTab) : [];
    list.itemRenderer = (index: number, line: UiOf<'Common/equip_bonus'>) => {
      const [count, [text]] = bonuses[index];
      const { name, Per, base } = EquipData.StringToAttributes(text);
      const isActive = active.some(
        (bonus) => bonus.tempSuitId === set && bonus.num === Number(count) && bonus.quality === quality,
      );
      line.setPage('c_need', isActive ? 0 : 1);
      line.getChild('text_sEffect').text = `${name} ${Per}${base}`;
      line.getChild('text_need').text = TemplateReader.getLanguageById(EquipData.inst.txtSuiNum[Number(count)]);
    };
    list.numItems = bonuses.length;
  }

  private drawLevel(list: UiList): void {
    const row = TemplateReader.getTemplateById<string>(
      TemplateReader.EQUIPPOSITION,
      intensifyRowId(this.suitTab, Math.max(this.level, 0)),
    );
    const texts = EquipData.parseProp(String(row?.[`prop${Number(this.row?.funid)}`] ?? ''));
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

  private shareIn(strChannel: ChatTypeInterface): void {
    const { CharData } = ManageBasis;
    const { uid = 0, itemID } = this.piece;
    ChatLogic.sendChatLinkInfo({
      chatLinkID: EQUIPMENT_LINK,
      strChannel,
      linkValue: [CharData.playerUid, uid, itemID].join(':'),
      linkText: CharData.charName,
    });
  }
}

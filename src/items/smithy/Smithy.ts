import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { drawAttributes } from '../attributeLines';
import { BagData } from '../BagData';
import { EquipData } from '../EquipData';
import { itemRow } from '../itemRow';
import { nameItem } from '../names';
import { SmithyData } from '../SmithyData';
import type { SmithyDlgData, SuitRow } from './smithyRecords';

const { API } = Proto;
const HELP_TEXT = 9900137;

/** Dialog with the equipment sets that can be forged, and the pieces of the selected set. */
export class Smithy extends QF_Dialog<'Smithy/Smithy'> {
  private record: Partial<SmithyDlgData> = {};
  private suits: SuitRow[] = [];
  private current: SuitRow | undefined;
  private rules: number[] = [];

  constructor() {
    super('Smithy/Smithy');
    const { view } = this;
    const suits = view.getChild('lst_suit');
    suits.setRenderer(this, this.drawSuit);
    suits.on('clickitem', this, () => this.select(this.suits[suits.selectedIndex]));
    view.getChild('lst_equip').setRenderer(this, this.drawEquip);
    view.getChild('btn_cGem').onClick(this, this.onClickGem);
    view
      .getChild('btn_suit')
      .onClick(this, () => openPanel(PanelManageIdx.SMITHY_SUITPROPERTY_WND, { suitInfo: this.current }));
  }

  override onDisplay(record: SmithyDlgData | null = null): boolean {
    super.onDisplay(record);
    this.record = record ?? {};
    this.suits = TemplateReader.getTemplateArray(TemplateReader.EQUIPSUIT).filter((row) => row.open === 1);
    this.select(this.suits.find((row) => row.sid === Number(this.record.sid)) ?? this.suits[0]);
    ComFunConfig.SaveLocalUserData('Smithy_RedDot', false);
    GameEventManager.on(GameEventType.BAG_GET_MATERIAL, this, this.refresh);
    for (const code of [API.ProtoSmithy_SmithySynthesisReq, API.ProtoSmithy_SmithyForgingEquipReq])
      GameEventManager.onMsg(code, this, this.refresh);
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const { ruleId, quality } = this.record;
    if (!Number(ruleId)) return;
    // Open the window of this forging rule only once, because the dialog may be shown again later.
    this.record.ruleId = 0;
    openPanel(PanelManageIdx.SMITHY_FORGE_WND, { PartID: Number(ruleId), quality });
  }

  override onClickHelp(): void {
    super.onClickHelp();
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private refresh(): void {
    this.view.getChild('lst_equip').numItems = this.rules.length;
    this.drawSuits();
  }

  private drawSuits(): void {
    const list = this.view.getChild('lst_suit');
    list.numItems = this.suits.length;
    if (this.current) list.selectedIndex = this.suits.indexOf(this.current);
  }

  private drawSuit(index: number, tab: UiOf<'Smithy/set_tab'>): void {
    const { sid, name } = this.suits[index];
    tab.getChild('text_name').text = name;
    tab.showRedPoint(SmithyData.inst.aryRedSuit().includes(sid));
  }

  private select(suit: SuitRow | undefined): void {
    this.current = suit;
    this.rules = splitList(suit?.rulesids).map(Number);
    this.view.getChild('text_propDes').text = suit?.describe ?? '';
    this.refresh();
    if (this.rules.length) this.view.getChild('lst_equip').scrollToView(0);
  }

  private drawEquip(index: number, card: UiOf<'Smithy/piece_card'>): void {
    const PartID = this.rules[index];
    const best = BagData.ItemTemplateDataToArray(
      TemplateReader.getTemplateById(TemplateReader.EQUIPRULE, PartID)?.equipid,
    ).at(-1);
    const EquipID = Number(best?.itemID);
    const row = itemRow(EquipID);
    card.visible = !!row;
    if (!row) {
      report(`forging rule ${PartID} makes an unknown piece`);
      return;
    }
    ComSlot.setComSlot(card.getChild('com_equipIcon'), `${ComSlot.ITEM}:${EquipID}:0`);
    nameItem(card.getChild('text_name'), row);
    drawAttributes(card.getChild('lst_textProp'), EquipData.parseEquipProp(row.data).prop);
    const button = card.getChild('btn_forge');
    button.showRedPoint(SmithyData.inst.aryRedEquip().includes(PartID));
    button.offAll(this).onClick(this, () => {
      if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
      openPanel(PanelManageIdx.SMITHY_FORGE_WND, { EquipID, PartID, wear: false, suitId: Number(this.current?.sid) });
    });
  }

  private onClickGem(): void {
    if (FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.GEM)) openPanel(PanelManageIdx.SMITHY_MERGEGEM_WND);
  }
}

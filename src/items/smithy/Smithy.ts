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
import { ownHeroHalo } from '../../hero/heroes/ownHeroHalo';
import { CharData } from '../../player/CharData';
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

/**
 * Dialog with the equipment sets that can be forged, such as "Legionary", and the pieces of the selected set, such as
 * its helmet. The button of a piece opens `SmithyForge`, where the player forges it.
 */
export class Smithy extends QF_Dialog<'Smithy/Smithy'> {
  /** What the dialog was opened for: a set (`sid`), or a forging rule (`ruleId`) whose window opens at once. */
  private record: Partial<SmithyDlgData> = {};
  private sets: SuitRow[] = [];
  private selectedSet: SuitRow | undefined;
  /** Ids of the forging rules of the selected set, one for each piece. */
  private rules: number[] = [];

  constructor() {
    super('Smithy/Smithy');
    const { view } = this;
    const sets = view.getChild('lst_suit');
    sets.setRenderer(this, this.drawSet);
    sets.on('clickitem', this, () => this.select(this.sets[sets.selectedIndex]));
    view.getChild('lst_equip').setRenderer(this, this.drawPiece);
    view.getChild('btn_cGem').onClick(this, this.onClickGem);
    view
      .getChild('btn_suit')
      .onClick(this, () => openPanel(PanelManageIdx.SMITHY_SUITPROPERTY_WND, { suitInfo: this.selectedSet }));
  }

  /** Lists the sets that can be forged. Selects the set that the dialog was opened for, otherwise the first one. */
  override onDisplay(record: SmithyDlgData | null = null): boolean {
    super.onDisplay(record);
    this.record = record ?? {};
    this.sets = TemplateReader.getTemplateArray(TemplateReader.EQUIPSUIT).filter((row) => row.open === 1);
    const wantedSet = this.sets.find((row) => row.sid === Number(this.record.sid));
    this.select(wantedSet ?? this.sets[0]);

    // The hero of the player's portrait wears what is forged here.
    const hero = CharData.getHeadId;
    ComFunConfig.createHeroSpineAni(this.view.getChild('lod_hero'), null, hero);
    this.view.getChild('lod_halo').url = ownHeroHalo(hero);

    // The player has seen the smithy's red dot.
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

  /** Shows the pieces of a set. */
  private select(set: SuitRow | undefined): void {
    this.selectedSet = set;
    this.rules = splitList(set?.rulesids).map(Number);
    this.view.getChild('text_propDes').text = set?.describe ?? '';
    this.refresh();
    if (this.rules.length) this.view.getChild('lst_equip').scrollToView(0);
  }

  /** Draws the pieces and the sets, whose red dots change when the player gets materials or has forged a piece. */
  private refresh(): void {
    this.view.getChild('lst_equip').numItems = this.rules.length;
    const list = this.view.getChild('lst_suit');
    list.numItems = this.sets.length;
    if (this.selectedSet) list.selectedIndex = this.sets.indexOf(this.selectedSet);
  }

  private drawSet(index: number, tab: UiOf<'Smithy/set_tab'>): void {
    const { sid, name } = this.sets[index];
    tab.getChild('text_name').text = name;
    tab.showRedPoint(SmithyData.inst.aryRedSuit().includes(sid));
  }

  /** Draws the best piece that a forging rule can make, with its attributes and the button to forge it. */
  private drawPiece(index: number, card: UiOf<'Smithy/piece_card'>): void {
    const ruleId = this.rules[index];
    const pieces = TemplateReader.getTemplateById(TemplateReader.EQUIPRULE, ruleId)?.equipid;
    // The pieces of a rule are listed from the lowest quality to the highest.
    const bestPiece = Number(BagData.ItemTemplateDataToArray(pieces).at(-1)?.itemID);
    const row = itemRow(bestPiece);
    card.visible = !!row;
    if (!row) {
      report(`forging rule ${ruleId} makes an unknown piece`);
      return;
    }
    ComSlot.setComSlot(card.getChild('com_equipIcon'), `${ComSlot.ITEM}:${bestPiece}:0`);
    nameItem(card.getChild('text_name'), row);
    drawAttributes(card.getChild('lst_textProp'), EquipData.parseEquipProp(row.data).prop);
    const button = card.getChild('btn_forge');
    button.showRedPoint(SmithyData.inst.aryRedEquip().includes(ruleId));
    button.offAll(this).onClick(this, this.openForge, [bestPiece, ruleId]);
  }

  private openForge(EquipID: number, PartID: number): void {
    if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
    openPanel(PanelManageIdx.SMITHY_FORGE_WND, { EquipID, PartID, wear: false, suitId: Number(this.selectedSet?.sid) });
  }

  private onClickGem(): void {
    if (FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.GEM)) openPanel(PanelManageIdx.SMITHY_MERGEGEM_WND);
  }

  override onClickHelp(): void {
    super.onClickHelp();
    explain(HELP_TEXT, this.m_btnHelp);
  }
}

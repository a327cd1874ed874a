import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { leftButtonAnswer } from '../../core/leftButtonAnswer';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { report } from '../../engine/report';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ResouMapData } from '../../fieldmap/ResouMapData';
import { MONSTER_ID_BASE } from '../../fieldmap/rules';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BagData, ownedCount } from '../BagData';
import type { RewardItem } from '../BagItem';
import { EquipData } from '../EquipData';
import { itemRow, qualityOf } from '../itemRow';
import { nameItem } from '../names';
import { SmithyData } from '../SmithyData';
import { SmithyLogic } from '../SmithyLogic';
import {
  chancesInHundredths,
  chooseMaterials,
  materialOf,
  pieceOf,
  QUALITIES,
  sortDropLevels,
  withQuality,
} from './forging';
import { lockWindow } from './lockWindow';
import type { SmithyForgeData } from './smithyRecords';

const { API } = Proto;
const MISSING_TEXT = 4001072;
/** Id of the text "Any quality". The ids of the texts for the single qualities follow it. */
const ANY_QUALITY_TEXT = 703077;
const BETTER_AT_HAND_TEXT = 4001068;
const PLACE_FILLED_TEXT = 703103;
const FORGE_ANYWAY_TEXT = 703104;
const BACK_TEXT = 703105;
const FIRST_SUIT = 1;
const MOST_STEPS_DOWN = 200;
const PLACES = GameDataConfig.LORD_EQUIPPOSITION_COUNT;
const MATERIALS = [0, 1, 2, 3] as const;

const hasEnough = ({ itemID, itemNum }: RewardItem) => ownedCount(itemID) >= itemNum;
const slotText = (id: number | string) => `${ComSlot.ITEM}:${id}:0`;

/** Window to forge a piece: its materials, the chances of each quality, and where to get more materials. */
export class SmithyForge extends QF_Window<'Smithy/Forge'> {
  private record!: SmithyForgeData;
  private rule: RowOf<typeof TemplateReader.EQUIPRULE> | undefined;
  private materials: RewardItem[] = [];
  private selected = 0;
  /** Ids of the selected material in all its qualities. */
  private choices: number[] = [];
  private levels: number[] = [];
  private betterAtHand = false;

  constructor() {
    super('Smithy/Forge');
    const { view } = this;
    const toggleTips = (info: PointerInfo) => {
      info.stop();
      this.showTips(!view.getController('c_prop').selectedIndex);
    };
    view.getChild('com_equpi').getChild('com_itemCircle').onSwitch(this, toggleTips);
    view.getChild('btn_detail').onSwitch(this, toggleTips);
    view.getChild('com_propEquipTips').onClick(this, (info: PointerInfo) => info.stop());
    view.getChild('com_window').onClick(this, this.closeTips);
    view.getChild('btn_spread').onSwitch(this, this.onClickSpread);
    const qualities = view.getChild('com_tipsQuilty').getChild('list');
    qualities.itemRenderer = (index: number, item: UiOf<'Smithy/Forge.com_tipsQuilty.list_item'>) => {
      item.getChild('title').text = TemplateReader.getLanguageById((ANY_QUALITY_TEXT + 1 + index) as TextId);
      item.getChild('title').color = ComFunConfig.getColorOfQuality(index + 1);
    };
    qualities.numItems = GameDataConfig.MAX_EQUIP_QUALITY;
    qualities.on('clickitem', this, () => this.choose(withQuality(this.materials, qualities.selectedIndex + 1)));
    MATERIALS.forEach((i) => {
      const material = view.getChild(`com_material${i}`);
      material.onClick(this, this.select, [i]);
    });
    const choices = view.getChild('lst_changMaterial');
    choices.setRenderer(this, this.drawChoice);
    choices.on('clickitem', this, () => this.onClickChoice(this.choices[choices.selectedIndex]));
    view.getChild('lst_droplv').setRenderer(this, this.drawLevel);
    view
      .getChild('btn_combine')
      .onClick(this, () => openPanel(PanelManageIdx.SMITHY_MERGEMATERIAL_WND, { itemID: this.selectedId }));
    view
      .getChild('btn_buy')
      .onClick(this, () =>
        openPanel(PanelManageIdx.SMITHY_GETMATERIAL_WND, { suitId: this.shopSet, type: 1, itemID: this.selectedId }),
      );
    view
      .getChild('btn_preview')
      .onClick(this, () => openPanel(PanelManageIdx.SMITHY_RANDPROPERTY_WND, { itemId: this.record.EquipID }));
    view.getChild('btn_forge').onClick(this, this.onClickForge);
  }

  private get selectedId(): number {
    return Number(this.materials[this.selected]?.itemID);
  }

  private get shopSet(): number {
    return this.record.suitId > 0 ? this.record.suitId : Math.floor(this.record.PartID / 10);
  }

  override onDisplay(record: SmithyForgeData): boolean {
    super.onDisplay(record);
    if (!record.isSceneBack || !this.record) this.record = record;
    lockWindow(this, false);
    if (!this.fill()) return false;
    GameEventManager.onMsg(API.ProtoSmithy_SmithyForgingEquipReq, this, this.forged);
    GameEventManager.onMsg(API.ProtoSmithy_SmithySynthesisReq, this, this.updateMaterials);
    GameEventManager.on(GameEventType.BAG_GET_MATERIAL, this, this.updateMaterials);
    return true;
  }

  override onHide(): void {
    const flash = this.view.getChild('ani_forge1');
    // The request is usually sent after the animation. If the window closes earlier, for example because a battle
    // starts, send the request now.
    if (flash.visible) this.sendForge();
    super.onHide();
    this.view.getChild('lst_changMaterial').numItems = 0;
    flash.playing = false;
  }

  private fill(): boolean {
    const { record, view } = this;
    this.rule = TemplateReader.getTemplateById(TemplateReader.EQUIPRULE, record.PartID);
    const pieces = BagData.ItemTemplateDataToArray(this.rule?.equipid);
    record.EquipID ||= Number(pieces.at(-1)?.itemID);
    const piece = itemRow(record.EquipID);
    if (!this.rule || !piece) {
      report(`forging rule ${record.PartID} makes an unknown piece`);
      return false;
    }
    view.getChild('ani_forge1').visible = false;
    this.closeTips();
    view.getChild('com_propEquipTips').getChild('title').text = piece.name;
    this.drawPieces(pieces.map(({ itemID }) => itemID));
    const savedMaterials = SmithyData.inst.getMaterial(record.PartID);
    const beat = Number(record.quality) >= 0 ? Number(record.quality) : undefined;
    this.materials = savedMaterials && beat === undefined ? savedMaterials : this.bestAtHand(beat);
    this.select(0);
    return true;
  }

  private bestAtHand(beat?: number): RewardItem[] {
    return chooseMaterials(
      BagData.ItemTemplateDataToArray(this.rule?.rules),
      qualityOf(this.record.EquipID!),
      ownedCount,
      beat,
    );
  }

  // Materials

  /**
   * After a change of the bag, selects other materials if those that were sufficient are used up now. Materials that
   * the player has selected without owning them stay.
   */
  private updateMaterials(): void {
    if (this.view.getChild('btn_forge').enabled && !this.materials.every(hasEnough)) this.materials = this.bestAtHand();
    this.refresh();
  }

  private refresh(): void {
    this.drawMaterials();
    this.drawChoices();
  }

  private choose(materials: RewardItem[]): void {
    this.materials = materials;
    this.view.setPage('c_spread', 0);
    this.refresh();
  }

  private drawMaterials(): void {
    const { view, materials } = this;
    SmithyData.inst.setMaterial(this.record.PartID, materials);
    const highestQuality = qualityOf(this.record.EquipID!);
    this.betterAtHand = false;
    for (const i of MATERIALS) {
      const cell = view.getChild(`com_material${i}`);
      const material = materials[i];
      cell.visible = !!material;
      if (!material) continue;
      const { itemID, itemNum } = material;
      const better = QUALITIES.some(
        (quality) =>
          quality > Number(itemID.at(-1)) &&
          quality <= highestQuality &&
          ownedCount(materialOf(itemID, quality)) >= itemNum,
      );
      this.betterAtHand ||= better;
      ComSlot.setComSlot(cell.getChild('com_itemCircle'), slotText(itemID)).setOnClick(false);
      cell.getChild('text_num').text = ComFunConfig.frameColorCurrAndNeed2(ownedCount(itemID), itemNum);
      cell.setPage('c_lack', !hasEnough(material));
      nameItem(cell.getChild('text_name'), itemRow(itemID));
      cell.getChild('img_red').visible = better;
    }
    const ready = materials.every(hasEnough);
    const forge = view.getChild('btn_forge');
    forge.enabled = ready;
    forge.setPage('c_ani', ready);
    this.drawLevels();
    this.drawChances();
  }

  private select(index: number): void {
    this.selected = index;
    for (const i of MATERIALS) this.view.getChild(`com_material${i}`).selected = i === index;
    this.refresh();
  }

  private drawChoices(): void {
    this.choices = QUALITIES.map((quality) => Number(materialOf(this.selectedId, quality))).filter(itemRow);
    const list = this.view.getChild('lst_changMaterial');
    list.numItems = this.choices.length;
    const chosen = this.choices.indexOf(this.selectedId);
    if (chosen < 0) list.clearSelection();
    else list.selectedIndex = chosen;
  }

  private drawChoice(index: number, cell: UiOf<'Smithy/material_grade'>): void {
    const id = this.choices[index];
    const need = this.materials[this.selected].itemNum;
    const enough = ownedCount(id) >= need;
    ComSlot.setComSlot(cell.getChild('com_slot'), slotText(id)).setOnClick(false);
    cell.getChild('text_num').text = ComFunConfig.frameColorCurrAndNeed(ownedCount(id), need);
    const missing = cell.getChild('text_day');
    missing.text = TemplateReader.getLanguageById(MISSING_TEXT);
    missing.color = GameDataConfig.RGB_C_JINGSHIHONGColor;
    cell.setPage('c_card', enough ? 0 : 1);
    cell.setPage('is_show', enough ? 0 : 1);
    cell.showRedPoint(enough && id > this.selectedId);
  }

  private onClickChoice(id: number): void {
    const { itemNum } = this.materials[this.selected];
    if (ownedCount(id) < itemNum) openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: id, demandNum: itemNum });
    this.choose(this.materials.map((one, i) => (i === this.selected ? { ...one, itemID: String(id) } : one)));
  }

  // Chances of the qualities

  private drawChances(): void {
    const { view, materials } = this;
    const chances = chancesInHundredths(
      String(this.rule?.weight),
      materials.map(({ itemID, itemNum }) => ({ quality: qualityOf(itemID), count: itemNum })),
    );
    for (const quality of QUALITIES) {
      view.getChild(`text_color${quality}`).text = `${chances[quality] / 100}%`;
      view.getChild(`bar_posi${quality}`).value = chances[quality] / 100;
    }
    const best = QUALITIES.findLast((quality) => chances[quality] > 0) ?? qualityOf(this.record.EquipID!);
    const piece = pieceOf(this.record.EquipID!, best);
    const shown = view.getChild('com_equpi');
    nameItem(shown.getChild('text_name'), itemRow(piece));
    ComSlot.setComSlot(shown.getChild('com_itemCircle'), slotText(piece)).setOnClick(false);
    const tips = view.getChild('com_propEquipTips');
    ComSlot.setComSlot(tips.getChild('btn_item'), slotText(piece)).setOnClick(false);
    tips.getChild('window').getChild('lod_bg_b').url = ResConfig.getWindowGrade(best);
  }

  private drawPieces(ids: string[]): void {
    const list = this.view.getChild('com_propEquipTips').getChild('lst_prop');
    list.itemRenderer = (index: number, line: UiOf<'Smithy/Forge.com_propEquipTips.lst_prop_item'>) => {
      const row = itemRow(ids[index]);
      const random = splitList((row?.data ?? '').split(';')[1]).length;
      line.setPage('c_obtain', ownedCount(ids[index]) ? 1 : 0);
      line.getChild('title').text = TemplateReader.getLanguageById((ANY_QUALITY_TEXT + Number(row?.quality)) as TextId);
      line.getChild('title').color = ComFunConfig.getColorOfQuality(row?.quality ?? 1);
      line.getChild('text_prop').text = [
        ...EquipData.parseEquipProp(row?.data).prop.map((text) => ComFunConfig.StringToPropStr(text).join(' ')),
        ...(random ? [TemplateReader.getLanguageById(Text.RANDOM_ATTRIBUTES, [random])] : []),
      ].join(', ');
    };
    list.numItems = ids.length;
  }

  private showTips(shown: boolean): void {
    this.view.setPage('c_prop', shown);
    this.view.getChild('com_propEquipTips').getChild('lst_prop').scrollToView(0);
  }

  private closeTips(): void {
    this.view.setPage('c_prop', 0);
    this.view.setPage('c_spread', 0);
  }

  private onClickSpread(info: PointerInfo): void {
    info.stop();
    this.view.getChild('com_tipsQuilty').getChild('list').clearSelection();
    this.view.setPage('c_spread', this.view.getController('c_spread').selectedIndex ? 0 : 1);
  }

  // Sources of the materials

  /** Highest monster level that the player may attack. */
  static getCurrMonMaxIdx(): number {
    let level = CharData.huntWildLv + 1;
    for (let i = 0; i < MOST_STEPS_DOWN; i++) {
      const row = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, MONSTER_ID_BASE + level);
      if (row && ResouMapData.IsTechUnlocked(row.tid)) break;
      level--;
    }
    return level;
  }

  private drawLevels(): void {
    const sources = TemplateReader.getDropFromById(itemRow(this.selectedId)?.drop ?? 0) ?? [];
    const levels = splitList(sources.find(({ dropData }) => dropData.monsterLvS)?.dropData.monsterLvS, '_').map(Number);
    this.levels = levels.length ? sortDropLevels(levels, SmithyForge.getCurrMonMaxIdx()) : [];
    this.view.setPage('c_monster', levels.length ? 0 : 1);
    this.view.getChild('lst_droplv').numItems = levels.length;
  }

  private drawLevel(index: number, item: UiOf<'Smithy/Forge.lst_droplv_item'>): void {
    const level = this.levels[index];
    const open = level <= SmithyForge.getCurrMonMaxIdx();
    // -1 means monsters of every level.
    item.getChild('title').text = TemplateReader.getLanguageById(level < 0 ? Text.ALL : Text.LEVEL_IN_FULL, [level]);
    item.setPage('c_lv', open ? 0 : 1);
    item.touchable = open;
    item
      .offAll(this)
      .onClick(this, () =>
        ManageBasis.PanelManage.Jump('4:507', `itemId:${this.selectedId},monsterLvS:${level},close:1,reopen:0`),
      );
  }

  // Forging the piece

  private onClickForge(): void {
    const { inst } = BagData;
    const place = this.record.PartID % 10;
    const emptyElsewhere = () =>
      Array.from({ length: PLACES }, (_, i) => i + 1).some(
        (other) => other !== place && !EquipData.inst.getCurSuitEquip(FIRST_SUIT, other),
      );
    if (
      !SysGameConfig.GUIDE_ONGOING &&
      inst.getEquipCountByFunid(place) &&
      inst.getEquipCount() < PLACES &&
      emptyElsewhere()
    ) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        content: TemplateReader.getLanguageById(PLACE_FILLED_TEXT),
        ...leftButtonAnswer(FORGE_ANYWAY_TEXT, Callback.of(this, this.askAndForge)),
        rightBtn: TemplateReader.getLanguageById(BACK_TEXT),
        okHandler: Callback.of(this, this.closeInterfaceAndRestore),
      });
    } else this.askAndForge();
  }

  private askAndForge(): void {
    this.view.setPage('c_prop', 0);
    if (this.betterAtHand && !SysGameConfig.GUIDE_ONGOING) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        content: TemplateReader.getLanguageById(BETTER_AT_HAND_TEXT),
        okHandler: Callback.of(this, this.forge),
      });
    } else this.forge();
  }

  private forge(): void {
    lockWindow(this, true);
    const flash = this.view.getChild('ani_forge1');
    flash.visible = true;
    flash.setPlaySettings(0, -1, 1, -1, Callback.of(this, this.sendForge));
    flash.playing = true;
  }

  private sendForge(): void {
    this.view.getChild('ani_forge1').visible = false;
    lockWindow(this, false);
    SmithyLogic.sendSmithyForgingEquipReq({
      equipId: this.record.PartID,
      items: this.materials.map(({ itemID }) => Number(itemID)),
    });
    if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESS);
  }

  private forged(): void {
    this.updateMaterials();
    if (BagData.inst.getEquipCount() < PLACES) this.closeInterfaceAndRestore();
  }
}

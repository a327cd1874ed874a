import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { leftButtonAnswer } from '../../core/leftButtonAnswer';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { report } from '../../engine/report';
import type { UiOf } from '../../engine/ui/UiComponent';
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
  inBestCommonQuality,
  inLowestQualityAbove,
  materialOf,
  pieceOf,
  QUALITIES,
  withQuality,
} from './forging';
import { lockWindow } from './lockWindow';
import type { SmithyForgeData } from './smithyRecords';
import { POSITIONS } from '../lordSuits';
import { listPieces, nameQuality, showPiece } from './forgedPiece';
import { showMonsterLevels } from './monsterLevels';

const { API } = Proto;
const MISSING_TEXT = 4001072;
const BETTER_AT_HAND_TEXT = 4001068;
const PLACE_FILLED_TEXT = 703103;
const FORGE_ANYWAY_TEXT = 703104;
const BACK_TEXT = 703105;
const FIRST_SUIT = 1;
const PLACES = GameDataConfig.LORD_EQUIPPOSITION_COUNT;
const MATERIALS = [0, 1, 2, 3] as const;

const hasEnough = ({ itemID, itemNum }: RewardItem) => ownedCount(itemID) >= itemNum;
const slotText = (id: number | string) => `${ComSlot.ITEM}:${id}:0`;

/**
 * Window to forge a piece of equipment. A piece needs up to four materials, and the player chooses the quality of each:
 * the last digit of a material's id is its quality. The qualities of the materials decide the chances for the quality
 * of the piece.
 *
 * `drawMaterials` shows the chosen materials and everything that follows from them, after each choice and each change
 * of the bag. `onClickForge` asks questions if necessary, and `forge` plays an animation. At its end, `sendForge` sends
 * the request.
 */
export class SmithyForge extends QF_Window<'Smithy/Forge'> {
  private record!: SmithyForgeData;
  private rule: RowOf<typeof TemplateReader.EQUIPRULE> | undefined;
  /** The materials for the piece, each in the quality that the player has chosen. */
  private materials: RewardItem[] = [];
  /** Index of the selected material. */
  private selected = 0;
  /** Ids of the selected material in all its qualities. */
  private choices: number[] = [];
  /** Whether the player owns a material in a better quality than the chosen one. */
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
    // Taps elsewhere in the window close the tips.
    view.getChild('com_propEquipTips').onClick(this, (info: PointerInfo) => info.stop());
    view.getChild('com_window').onClick(this, this.closeTips);
    view.getChild('btn_spread').onSwitch(this, this.onClickSpread);

    const qualities = view.getChild('com_tipsQuilty').getChild('list');
    qualities.itemRenderer = (index: number, item: UiOf<'Smithy/Forge.com_tipsQuilty.list_item'>) => {
      nameQuality(item.getChild('title'), index + 1);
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

  /** Item id of the selected material. */
  private get selectedId(): number {
    return Number(this.materials[this.selected]?.itemID);
  }

  /** The set whose materials the shop window offers. */
  private get shopSet(): number {
    return this.record.suitId > 0 ? this.record.suitId : Math.floor(this.record.PartID / 10);
  }

  /**
   * Shows a piece to forge with its materials. After a return from another scene, the window shows the same piece as
   * before.
   */
  override onDisplay(record: SmithyForgeData): boolean {
    super.onDisplay(record);
    if (!record.isSceneBack || !this.record) this.record = record;
    const isForging = false;
    lockWindow(this, isForging);
    if (!this.fill()) return false;
    GameEventManager.onMsg(API.ProtoSmithy_SmithyForgingEquipReq, this, this.forged);
    GameEventManager.onMsg(API.ProtoSmithy_SmithySynthesisReq, this, this.updateMaterials);
    GameEventManager.on(GameEventType.BAG_GET_MATERIAL, this, this.updateMaterials);
    return true;
  }

  /** Called when the window closes. A piece that the player has decided to forge is still forged. */
  override onHide(): void {
    const flash = this.view.getChild('ani_forge1');
    // The request is usually sent after the animation. If the window closes earlier, for example because a battle
    // starts, send the request now.
    if (flash.visible) this.sendForge();
    flash.visible = false;
    super.onHide();
    this.view.getChild('lst_changMaterial').numItems = 0;
    flash.playing = false;
  }

  /**
   * Shows the piece that the window was opened for, with the materials for it. Returns false if the tables do not
   * contain it.
   */
  private fill(): boolean {
    const { record, view } = this;
    this.rule = TemplateReader.getTemplateById(TemplateReader.EQUIPRULE, record.PartID);
    const piecesByQuality = BagData.ItemTemplateDataToArray(this.rule?.equipid);
    record.EquipID ||= Number(piecesByQuality.at(-1)?.itemID);
    const piece = itemRow(record.EquipID);
    if (!this.rule || !piece) {
      report(`forging rule ${record.PartID} makes an unknown piece`);
      return false;
    }
    view.getChild('ani_forge1').visible = false;
    this.closeTips();
    view.getChild('com_propEquipTips').getChild('title').text = piece.name;
    listPieces(view, piecesByQuality);
    // The materials of the last time are chosen again, unless the new piece must exceed a quality.
    const qualityToExceed = Number(record.quality) >= 0 ? Number(record.quality) : undefined;
    const lastMaterials = SmithyData.inst.getMaterial(record.PartID);
    this.materials = lastMaterials && qualityToExceed === undefined ? lastMaterials : this.bestAtHand(qualityToExceed);
    this.select(0);
    return true;
  }

  private bestAtHand(qualityToExceed?: number): RewardItem[] {
    const materials = BagData.ItemTemplateDataToArray(this.rule?.rules);
    const highestQuality = qualityOf(this.record.EquipID!);
    return qualityToExceed === undefined
      ? inBestCommonQuality(materials, highestQuality, ownedCount)
      : inLowestQualityAbove(qualityToExceed, materials, highestQuality, ownedCount);
  }

  // Materials

  /**
   * After a change of the bag, selects other materials if those that were sufficient are used up now. Materials that
   * the player has selected without owning them stay.
   */
  private updateMaterials(): void {
    const couldForge = this.view.getChild('btn_forge').enabled;
    if (couldForge && !this.materials.every(hasEnough)) this.materials = this.bestAtHand();
    this.refresh();
  }

  private refresh(): void {
    this.drawMaterials();
    this.drawChoices();
  }

  private choose(materials: RewardItem[]): void {
    this.materials = materials;
    this.showQualityChoice(false);
    this.refresh();
  }

  /** Shows the chosen materials, and what the player can forge with them. He needs enough of each. */
  private drawMaterials(): void {
    const { view, materials } = this;
    // Chosen again when the window is next opened for this piece.
    SmithyData.inst.setMaterial(this.record.PartID, materials);
    // The player is asked before he forges the piece if he has better materials.
    this.betterAtHand = MATERIALS.some((i) => materials[i] && this.hasBetter(materials[i]));
    for (const i of MATERIALS) {
      view.getChild(`com_material${i}`).visible = !!materials[i];
      if (materials[i]) this.drawMaterial(i, materials[i]);
    }
    const canForge = materials.every(hasEnough);
    const forgeButton = view.getChild('btn_forge');
    forgeButton.enabled = canForge;
    forgeButton.setPage('c_ani', canForge);
    // Lists the monsters that leave the selected material behind.
    showMonsterLevels(view, this.selectedId);
    this.drawChances();
  }

  private drawMaterial(i: (typeof MATERIALS)[number], material: RewardItem): void {
    const { itemID, itemNum } = material;
    const cell = this.view.getChild(`com_material${i}`);
    ComSlot.setComSlot(cell.getChild('com_itemCircle'), slotText(itemID)).setOnClick(false);
    cell.getChild('text_num').text = ComFunConfig.frameColorCurrAndNeed2(ownedCount(itemID), itemNum);
    cell.setPage('c_lack', !hasEnough(material));
    nameItem(cell.getChild('text_name'), itemRow(itemID));
    cell.getChild('img_red').visible = this.hasBetter(material);
  }

  /** Whether the player has enough of this material in a better quality, up to that of the shown piece. */
  private hasBetter({ itemID, itemNum }: RewardItem): boolean {
    const chosenQuality = Number(itemID.at(-1));
    const highestQuality = qualityOf(this.record.EquipID!);
    return QUALITIES.some(
      (quality) =>
        quality > chosenQuality && quality <= highestQuality && ownedCount(materialOf(itemID, quality)) >= itemNum,
    );
  }

  private select(index: number): void {
    this.selected = index;
    for (const i of MATERIALS) this.view.getChild(`com_material${i}`).selected = i === index;
    this.refresh();
  }

  /** Lists the selected material in all its qualities. */
  private drawChoices(): void {
    this.choices = QUALITIES.map((quality) => Number(materialOf(this.selectedId, quality))).filter(itemRow);
    const list = this.view.getChild('lst_changMaterial');
    list.numItems = this.choices.length;
    const chosen = this.choices.indexOf(this.selectedId);
    if (chosen < 0) list.clearSelection();
    else list.selectedIndex = chosen;
  }

  /** Draws the selected material in one of its qualities: how much the player has of it, and whether this is enough. */
  private drawChoice(index: number, cell: UiOf<'Smithy/material_grade'>): void {
    const material = this.choices[index];
    const neededCount = this.materials[this.selected].itemNum;
    const isEnough = ownedCount(material) >= neededCount;
    ComSlot.setComSlot(cell.getChild('com_slot'), slotText(material)).setOnClick(false);
    cell.getChild('text_num').text = ComFunConfig.frameColorCurrAndNeed(ownedCount(material), neededCount);
    const missingText = cell.getChild('text_day');
    missingText.text = TemplateReader.getLanguageById(MISSING_TEXT);
    missingText.color = GameDataConfig.RGB_C_JINGSHIHONGColor;
    cell.setPage('c_card', !isEnough);
    cell.setPage('is_show', !isEnough);
    // The last digit of a material's id is its quality.
    const isBetter = material > this.selectedId;
    cell.showRedPoint(isEnough && isBetter);
  }

  /** Chooses another quality of the selected material. If the player has too few, also shows where to get them. */
  private onClickChoice(chosenMaterial: number): void {
    const { itemNum: neededCount } = this.materials[this.selected];
    if (ownedCount(chosenMaterial) < neededCount)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: chosenMaterial, demandNum: neededCount });
    this.choose(
      this.materials.map((material, i) =>
        i === this.selected ? { ...material, itemID: String(chosenMaterial) } : material,
      ),
    );
  }

  // Chances of the qualities

  /** Shows the chance of each quality with the chosen materials, and the piece in the best quality that is possible. */
  private drawChances(): void {
    const { view, materials } = this;
    const chances = chancesInHundredths(
      String(this.rule?.weight),
      materials.map(({ itemID, itemNum }) => ({ quality: qualityOf(itemID), count: itemNum })),
    );
    for (const quality of QUALITIES) {
      const percent = chances[quality] / 100;
      view.getChild(`text_color${quality}`).text = `${percent}%`;
      view.getChild(`bar_posi${quality}`).value = percent;
    }
    const shownPiece = this.record.EquipID!;
    const bestQuality = QUALITIES.findLast((quality) => chances[quality] > 0) ?? qualityOf(shownPiece);
    showPiece(view, pieceOf(shownPiece, bestQuality), bestQuality);
  }

  private showTips(shown: boolean): void {
    this.view.setPage('c_prop', shown);
    this.view.getChild('com_propEquipTips').getChild('lst_prop').scrollToView(0);
  }

  private closeTips(): void {
    this.view.setPage('c_prop', false);
    this.showQualityChoice(false);
  }

  /** Opens or closes the list in which the player chooses one quality for all materials. */
  private showQualityChoice(isOpen: boolean): void {
    this.view.setPage('c_spread', isOpen);
  }

  private onClickSpread(info: PointerInfo): void {
    info.stop();
    this.view.getChild('com_tipsQuilty').getChild('list').clearSelection();
    this.showQualityChoice(!this.view.getController('c_spread').selectedIndex);
  }

  // Forging the piece

  /** Forges the piece. A new player is warned if he should first get a piece for an empty place of his suit. */
  private onClickForge(): void {
    if (SysGameConfig.GUIDE_ONGOING || !this.needsOtherPieceFirst()) {
      this.askAndForge();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(PLACE_FILLED_TEXT),
      ...leftButtonAnswer(FORGE_ANYWAY_TEXT, Callback.of(this, this.askAndForge)),
      rightBtn: TemplateReader.getLanguageById(BACK_TEXT),
      okHandler: Callback.of(this, this.closeInterfaceAndRestore),
    });
  }

  /** Whether the player has few pieces, one of them for the same place as this one, and another place is still empty. */
  private needsOtherPieceFirst(): boolean {
    // The last digit of a forging rule's id is the place of the piece, such as the helmet.
    const place = this.record.PartID % 10;
    const hasPieceForPlace = BagData.inst.getEquipCountByFunid(place) > 0;
    const hasFewPieces = BagData.inst.getEquipCount() < PLACES;
    const hasOtherEmptyPlace = () =>
      POSITIONS.some((other) => other !== place && !EquipData.inst.getCurSuitEquip(FIRST_SUIT, other));
    return hasPieceForPlace && hasFewPieces && hasOtherEmptyPlace();
  }

  /** Forges the piece. If the player has better materials than the chosen ones, he is asked before. */
  private askAndForge(): void {
    this.view.setPage('c_prop', false);
    if (this.betterAtHand && !SysGameConfig.GUIDE_ONGOING) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        content: TemplateReader.getLanguageById(BETTER_AT_HAND_TEXT),
        okHandler: Callback.of(this, this.forge),
      });
    } else this.forge();
  }

  private forge(): void {
    lockWindow(this, true);
    this.view.getChild('ani_forge1').playOnce(Callback.of(this, this.sendForge));
  }

  private sendForge(): void {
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

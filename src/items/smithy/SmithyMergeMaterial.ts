import { ComFunConfig } from '../../core/ComFunConfig';
import { costCount } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BagData } from '../BagData';
import { itemRow } from '../itemRow';
import { nameItem } from '../names';
import { Merge, SmithyLogic } from '../SmithyLogic';
import { materialOf } from './forging';
import type { SmithyMergeMaterialData } from './smithyRecords';

const HIGHEST = GameDataConfig.MAX_EQUIP_QUALITY;

/** Window to merge a material into its higher qualities. */
export class SmithyMergeMaterial extends QF_Window<'Smithy/MergeMaterial'> {
  /** Id of the material with 0 in place of its quality. */
  private base = '';

  constructor() {
    super('Smithy/MergeMaterial');
    const { view } = this;
    const list = view.getChild('lst_material');
    list.setVirtual();
    list.setRenderer(this, this.drawQuality);
    list.on('clickitem', this, this.showTarget);
    view.getChild('btn_merge').onClick(this, this.merge, [Merge.ONE]);
    view.getChild('btn_allMerge').onClick(this, this.merge, [Merge.MANY]);
    view.getChild('btn_allMergeup').onClick(this, this.merge, [Merge.ALL_QUALITIES]);
  }

  /** The quality to make. At least 2, because there is nothing to merge into the lowest quality. */
  private get target(): number {
    return Math.max(this.view.getChild('lst_material').selectedIndex, 1) + 1;
  }

  /** Shows the material that the window was opened for, in all its qualities. */
  override onDisplay(record: SmithyMergeMaterialData): boolean {
    // The material's id with quality 0.
    this.base = materialOf(record.itemID, 0);
    const row = itemRow(this.base);
    if (!row) return false;
    super.onDisplay(record);
    const { view } = this;
    ComSlot.setComSlot(view.getChild('com_icon'), `${ComSlot.ITEM}:${materialOf(this.base, HIGHEST)}:0`);
    nameItem(view.getChild('text_title'), row);
    view.getChild('text_tips').text = row.desc;
    this.refresh();
    view.getChild('lst_material').selectedIndex = 0;
    this.showTarget();
    GameEventManager.onMsg(Proto.API.ProtoSmithy_SmithySynthesisReq, this, this.refresh);
    return true;
  }

  protected override belongingsChanged(): void {
    this.refresh();
  }

  private refresh(): void {
    this.view.getChild('lst_material').numItems = HIGHEST;
  }

  /** Shows the arrow to the quality that will be made. Page 0 has the arrow from quality 1 to quality 2. */
  private showTarget(): void {
    this.view.setPage('showKK', this.target - 2);
  }

  /** Draws the material in one of its qualities: how much the player has, and how much the next quality needs. */
  private drawQuality(index: number, cell: UiOf<'Smithy/MergeMaterial.lst_material_item'>): void {
    const quality = index + 1;
    const id = materialOf(this.base, quality);
    const ownedCount = BagData.inst.getItemNum(id);
    ComSlot.setComSlot(cell.getChild('com_icon'), `${ComSlot.ITEM}:${id}:0`).setOnClick(false);
    cell.getChild('text_num').text =
      quality < HIGHEST ? ComFunConfig.frameColorCurrAndNeed(ownedCount, this.needFor(quality + 1)) : `${ownedCount}/-`;
  }

  /** Number of materials of the quality below that make one of this quality. */
  private needFor(quality: number): number {
    return costCount(itemRow(materialOf(this.base, quality))?.data);
  }

  private merge(type: Merge): void {
    const { target } = this;
    const ownedBelow = BagData.inst.getItemNum(materialOf(this.base, target - 1));
    const isTooFew = type !== Merge.ALL_QUALITIES && ownedBelow < this.needFor(target);
    if (isTooFew) prompt(Text.TOO_FEW_TO_MERGE);
    else SmithyLogic.sendSmithySynthesisReq(materialOf(this.base, target), type);
  }
}

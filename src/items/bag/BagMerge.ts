import type { ComPublicData } from '../../core/ComPublicData';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BagData } from '../BagData';
import { BagLogic } from '../BagLogic';
import { itemRow } from '../itemRow';
import { Amount } from './amount';
import { showItemTip } from './itemTip';

const HELD_TEXT = 105533;
const NEEDED_TEXT = 105534;

/** Window to merge fragments into complete items. */
export class BagMerge extends QF_Window<'Common/Win2_CombItem'> {
  private readonly amount = new Amount(this.view, this, this.updata);
  /** Id of the fragments. */
  private m_itemID = 0;
  /** Number of fragments for one complete item. */
  private m_needNum = 1;
  /** Id of the complete item. */
  private m_tarItemId = 0;
  private m_haveNum = 0;
  /** Number of complete items for which the player has enough fragments. */
  private m_maxNum = 0;

  constructor() {
    super('Common/Win2_CombItem');
    this.view.getChild('btn_combine').onClick(this, this.onClickCombine);
    this.view.getChild('Com_proItem').onClick(this, () => showItemTip(this.m_tarItemId));
  }

  /** Opens the window for the fragments whose item id is in `record.tab`. */
  override onDisplay(record: ComPublicData): boolean {
    const fragment = itemRow(record.tab);
    if (!fragment) return false;
    super.onDisplay(record);
    const { view } = this;
    // The column `data` has the form "needed fragments,type:item:count". The item is what they are merged into.
    const [neededCount, product = ''] = fragment.data.split(',');
    this.m_itemID = fragment.id;
    this.m_needNum = Number(neededCount);
    this.m_tarItemId = Number(product.split(':')[1]);
    this.updateCounts();
    ComSlot.setComSlot(view.getChild('Com_needItem'), `${ComSlot.ITEM}:${fragment.id}:0`);
    ComSlot.setComSlot(view.getChild('Com_proItem'), product).setOnClick(false);
    view.getChild('text_need').text = TemplateReader.getLanguageById(NEEDED_TEXT, [this.m_needNum]);
    this.amount.value = 1;
    return true;
  }

  protected override belongingsChanged(): void {
    this.updateCounts();
    this.updata();
  }

  private updateCounts(): void {
    this.m_haveNum = BagData.inst.getItemNum(this.m_itemID);
    this.m_maxNum = Math.floor(this.m_haveNum / this.m_needNum);
    this.view.getChild('text_have').text = TemplateReader.getLanguageById(HELD_TEXT, [this.m_haveNum]);
  }

  updata(step = 0): void {
    this.amount.value += step;
    this.amount.limitTo(Math.max(this.m_maxNum, 1));
  }

  /** Merges the fragments, or shows where to get more if there are too few for a single item. */
  onClickCombine(): void {
    const fragmentCount = this.amount.value * this.m_needNum;
    if (this.m_haveNum < fragmentCount) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: this.m_itemID, demandNum: fragmentCount });
      return;
    }
    BagLogic.sendUseItem({ itemID: this.m_itemID, itemNum: fragmentCount });
    this.closeInterface();
  }
}

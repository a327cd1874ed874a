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
  private m_itemID = 0;
  private m_needNum = 1;
  private m_tarItemId = 0;
  private m_haveNum = 0;
  private m_maxNum = 0;

  constructor() {
    super('Common/Win2_CombItem');
    this.view.getChild('btn_combine').onClick(this, this.onClickCombine);
    this.view.getChild('Com_proItem').onClick(this, () => showItemTip(this.m_tarItemId));
  }

  override onDisplay(record: ComPublicData): boolean {
    const item = itemRow(record.tab);
    if (!item) return false;
    super.onDisplay(record);
    const { view } = this;
    const [need, product = ''] = item.data.split(',');
    this.m_itemID = item.id;
    this.m_needNum = Number(need);
    this.m_tarItemId = Number(product.split(':')[1]);
    this.updateCounts();
    ComSlot.setComSlot(view.getChild('Com_needItem'), `${ComSlot.ITEM}:${item.id}:0`);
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

  onClickCombine(): void {
    const total = this.amount.value * this.m_needNum;
    if (this.m_haveNum < total) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: this.m_itemID, demandNum: total });
      return;
    }
    BagLogic.sendUseItem({ itemID: this.m_itemID, itemNum: total });
    this.closeInterface();
  }
}

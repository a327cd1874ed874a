import { ComFunConfig } from '../core/ComFunConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { BagLogic } from '../items/BagLogic';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { ResourceAutoUse } from './panelRecords';
import { MessageBoxKind } from '../core/MessageBoxKind';

const ENOUGH_TEXT = 702019;
const TOO_FEW_TEXT = 702212;
const ASK_TOO_FEW_TEXT = 702211;

/** Window that shows the packs chosen for a missing resource, and uses them all at once. */
export class BuildResourceAutoAddWindow extends QF_Window<'Home/BuildResAutoAddLayer'> {
  private choice = new ResourceAutoUse();

  constructor() {
    super('Home/BuildResAutoAddLayer');
    this.view.getChild('list_item').setRenderer(this, (index, row) => {
      const { itemID, itemNum } = this.choice.aryItemUse[index];
      row.getChild('text_name').text = itemRow(itemID)?.name ?? '';
      ComSlot.setComSlot(row.getChild('com_icon'), `${ComSlot.ITEM}:${itemID}:${itemNum}`);
    });
    this.view.getChild('btn_use').onClick(this, this.onUse);
  }

  private get stock(): number {
    return CharData.getResValue(Number(this.choice.needResType));
  }

  private get missing(): number {
    return Number(this.choice.needResValue) - this.stock;
  }

  /** Whether the player's packs contain as much as he needs. */
  private get isEnough(): boolean {
    return this.choice.maxValue >= this.missing;
  }

  override onDisplay(record: ResourceAutoUse): boolean {
    super.onDisplay(record);
    this.choice = record;
    this.view.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(Number(record.needResType));
    this.view.getChild('list_item').numItems = record.aryItemUse.length;
    this.belongingsChanged();
    return true;
  }

  /** Shows the player's stock of the resource, how much he needs, and whether his packs are enough for that. */
  protected override belongingsChanged(): void {
    const { view, stock } = this;
    const needed = Number(this.choice.needResValue);
    Object.assign(view.getChild('bar_value'), { max: needed, value: stock });
    view.getChild('text_bar_value').text = ComFunConfig.frameColorCurrAndNeed(stock, needed);
    view.getChild('txt_des').text = TemplateReader.getLanguageById(this.isEnough ? ENOUGH_TEXT : TOO_FEW_TEXT);
  }

  /** Uses the packs. If they are not enough, asks the player first whether to use them all the same. */
  private onUse(): void {
    if (this.isEnough) {
      this.use();
      ManageBasis.PanelManage.hidePanel(P.BUILD_RESOURCE_ADD_WND);
      return;
    }
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(ASK_TOO_FEW_TEXT),
      okHandler: Callback.of(this, this.use),
    });
  }

  private use(): void {
    const { aryItemUse } = this.choice;
    if (aryItemUse.length) BagLogic.sendUseItemEx({ aryItems: aryItemUse });
    this.closeInterface();
  }
}

import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { report } from '../../engine/report';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../framework/QF_Window';
import { boxContents, choiceSummary, ownership, sortEntries, type BoxContents } from './boxContents';
import type { BoxViewInfoPopupData } from './BoxViewInfoPopupData';
import { ComChooseItem } from './ComChooseItem';
import { ComSlot } from './ComSlot';
import { ItemViewInfoPopupData } from './ItemViewInfoPopupData';

type Slot = UiOf<'Common/Com_Slot_Default'>;

const VIEW_ONLY = 1;
const CHOICE_BOX = -2;

/** Shows the content of a box or a list of rewards. */
export class BoxViewInfoPopup extends QF_Window<'Common/Com_ContentPreview'> {
  private readonly chooser = new ComChooseItem(this.view.getChild('com_choose'));
  private contents: BoxContents | null = null;

  constructor() {
    super('Common/Com_ContentPreview');
    this.chooser.setChooseSelect(VIEW_ONLY);
    const list = this.view.getChild('lst_item');
    list.setVirtual();
    list.setRenderer(this, this.drawEntry);
    list.on('clickitem', this, this.onEntry);
  }

  /** For a choice box: the highest quality among its choices, or if `mode` is not 0, their coloured names. */
  getClorOrStr(boxId: string | number, mode = 0): number | string {
    const { grade, names } = choiceSummary(boxId);
    return mode === 0 ? grade : names;
  }

  override onDisplay(record: BoxViewInfoPopupData): boolean {
    super.onDisplay(record);
    this.setMaskAlpha(0);
    const list = this.view.getChild('lst_item');
    this.contents = this.read(record);
    const { contents } = this;
    if (!contents || (!contents.entries.length && !contents.choices.length && contents.page !== 8)) {
      if (contents) report('传入数据有误, 解析不出!!!');
      return false;
    }
    const page = this.view.getController('c_funid');
    if (typeof contents.page === 'string') page.selectedPage = contents.page;
    else page.selectedIndex = contents.page;
    this.view.getChild('text_title').text = contents.title;
    contents.entries = sortEntries(contents.entries);
    list.numItems = contents.entries.length + contents.choices.length;
    return true;
  }

  protected override belongingsChanged(): void {
    this.view.getChild('lst_item').refreshVirtualList();
    this.chooser.redraw();
  }

  private read(record: BoxViewInfoPopupData): BoxContents | null {
    const name = this.view.getChild('text_name');
    name.text = '';
    if (!record.boxID) {
      return {
        title: TemplateReader.getLanguageById(Text.REWARDS),
        page: 0,
        entries: splitList(record.rewardsInfo),
        choices: [],
        counts: true,
      };
    }
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, record.boxID);
    if (!row) {
      report(`BoxViewInfoPopup - 宝箱未找到  ItemID : ${record.boxID}`);
      return null;
    }
    name.text = row.name;
    name.color = ComFunConfig.getColorOfQuality(row.quality);
    const contents = boxContents(row);
    if (contents.choices.length) this.chooser.UpData(row.data);
    return contents;
  }

  private drawEntry(index: number, cell: Slot): void {
    const { entries, choices, counts } = this.contents!;
    const choice = index >= entries.length;
    const entry = choice ? `${ComSlot.ITEM}:${choices[index - entries.length]}:${CHOICE_BOX}` : entries[index];
    cell.data = entry;
    cell.visible = true;
    cell.setPage('is_show', choice);
    if (choice) {
      ComSlot.setComSlot(cell, `${ComSlot.TYPE_ADD}:111:1`, false).setOnClick(false);
    } else {
      const [kind] = entry.split(':').map(Number);
      const isUnit = kind === ComSlot.HERO || kind === ComSlot.ARMY;
      ComSlot.setComSlot(cell, isUnit ? entry.split(':').slice(0, 3).join(':') : entry, counts)
        .setOnClick(false)
        .showNum(counts && !isUnit);
    }
    const { state, stone } = choice ? { state: 0, stone: false } : ownership(entry);
    cell.setPage('c_herostate', state);
    cell.setPage('c_own', stone);
  }

  private onEntry(cell: Slot): void {
    const entry = cell.data as string | null;
    if (!entry) return;
    const [kind, id, count] = entry.split(':').map(Number);
    if (count !== CHOICE_BOX) {
      ComSlot.ShowItemInfo(kind, id, count);
      return;
    }
    const record = new ItemViewInfoPopupData();
    const { grade, names } = choiceSummary(id);
    record.str = entry;
    record.desc = names;
    record.quality = grade;
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, record);
  }
}

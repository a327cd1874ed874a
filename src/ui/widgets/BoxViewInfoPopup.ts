import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { report } from '../../engine/report';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../framework/QF_Window';
import { boxContents, type BoxContents, NO_HEROES_PAGE, REWARDS_PAGE } from './boxContents';
import { OwnerMark } from './ownership';
import type { BoxViewInfoPopupData } from './BoxViewInfoPopupData';
import { ComChooseItem, VIEW_ONLY } from './ComChooseItem';
import { ComSlot } from './ComSlot';
import { ItemViewInfoPopupData } from './ItemViewInfoPopupData';
import { choiceSummary, sortEntries } from './rewardGrades';
import { showOwnership } from './choiceCells';

type Slot = UiOf<'Common/Com_Slot_Default'>;

/** Replaces the count in the text "kind:id:count" of a choice box, so that `onEntry` recognises it. */
const CHOICE_BOX_MARK = -2;
/** Id of an entry `TYPE_ADD` for a slot without a picture. */
const NO_PICTURE = 111;

/**
 * Shows the content of a box or a list of rewards, before the player opens or claims them. `boxContents` finds out what
 * a box contains. From some boxes the player can choose rewards: `chooser` lists the choices.
 */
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

  /** Lists what a box contains, or the given rewards. The window does not open if there is nothing to list. */
  override onDisplay(record: BoxViewInfoPopupData): boolean {
    super.onDisplay(record);
    this.setMaskAlpha(0);
    const { boxID, rewardsInfo } = record;
    const box = boxID ? TemplateReader.getTemplateById(TemplateReader.ITEM, boxID) : undefined;
    const boxName = this.view.getChild('text_name');
    boxName.text = box?.name ?? '';
    if (box) boxName.color = ComFunConfig.getColorOfQuality(box.quality);
    this.contents = null;
    if (boxID && !box) {
      report(`BoxViewInfoPopup - 宝箱未找到  ItemID : ${boxID}`);
      return false;
    }

    const contents = box ? boxContents(box) : givenRewards(rewardsInfo);
    this.contents = contents;
    const { entries, choiceBoxes, page, title } = contents;
    // `chooser` lists what each choice box offers.
    if (box && choiceBoxes.length) this.chooser.UpData(box.data);
    const rowCount = entries.length + choiceBoxes.length;
    // This page says that the box contains only heroes whom the player may not see yet.
    const mayBeEmpty = page === NO_HEROES_PAGE;
    if (!rowCount && !mayBeEmpty) {
      report('传入数据有误, 解析不出!!!');
      return false;
    }
    // The layout for the kind of box, by the name or the number of its page.
    const layout = this.view.getController('c_funid');
    if (typeof page === 'string') layout.selectedPage = page;
    else layout.selectedIndex = page;
    this.view.getChild('text_title').text = title;
    contents.entries = sortEntries(entries);
    this.view.getChild('lst_item').numItems = rowCount;
    return true;
  }

  /** Draws one slot of the list. The choice boxes follow after the rewards. */
  private drawEntry(index: number, slot: Slot): void {
    const { entries, choiceBoxes, showsCounts } = this.contents!;
    const isChoiceBox = index >= entries.length;
    slot.visible = true;
    slot.setPage('is_show', isChoiceBox);
    if (isChoiceBox) {
      // The player has not chosen a reward from this box yet: show a question mark. `onEntry` reads `data` after a tap.
      slot.data = `${ComSlot.ITEM}:${choiceBoxes[index - entries.length]}:${CHOICE_BOX_MARK}`;
      ComSlot.setComSlot(slot, `${ComSlot.TYPE_ADD}:${NO_PICTURE}:1`, false).setOnClick(false);
      slot.setPage('c_herostate', OwnerMark.NONE);
      slot.setPage('c_own', false);
      return;
    }

    const entry = entries[index];
    slot.data = entry;
    const [kind] = entry.split(':').map(Number);
    const isUnit = kind === ComSlot.HERO || kind === ComSlot.ARMY;
    // The list explains a tapped reward, not its slot. Slots would show the count of heroes and troops as a level.
    ComSlot.setComSlot(slot, entry, showsCounts)
      .setOnClick(false)
      .showNum(showsCounts && !isUnit);
    showOwnership(slot, entry);
  }

  protected override belongingsChanged(): void {
    this.view.getChild('lst_item').refreshVirtualList();
    this.chooser.redraw();
  }

  /** Explains the tapped reward. For a choice box, lists the names of its choices. */
  private onEntry(slot: Slot): void {
    const entry = slot.data as string | null;
    if (!entry) return;
    const [kind, id, count] = entry.split(':').map(Number);
    const isChoiceBox = count === CHOICE_BOX_MARK;
    if (!isChoiceBox) {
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

/** Rewards that are shown without a box. */
const givenRewards = (rewards: string): BoxContents => ({
  title: TemplateReader.getLanguageById(Text.REWARDS),
  page: REWARDS_PAGE,
  entries: splitList(rewards),
  choiceBoxes: [],
  showsCounts: true,
});

import { splitList } from '../../core/splitList';
import { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { choicesOf } from './boxContents';
import { ComSlot } from './ComSlot';
import { drawChoice, showEntry, showPlaceholder } from './choiceCells';

/** Value of `setChooseSelect` with which the player can only look at the choices. */
export const VIEW_ONLY = 1;
/** Value of `m_nShowType` that always uses the lists that can scroll. */
const SCROLLING_LISTS = 1;
/** A list that can scroll is used if there are more entries than this. */
const MAX_WITHOUT_SCROLLING = 3;
/** Pages of "c_buy". */
enum PackPage {
  FOR_SALE,
  BOUGHT,
}

/** Pages of "is_show" of a slot. */
enum SlotPage {
  REWARD,
  QUESTION_MARK,
}

type Cell = UiComponent;

/**
 * What the player has chosen from the choice boxes of a pack. `box` is the index of the opened box, whose choices are
 * listed. `rewards` has the chosen rewards, by the index of their box.
 */
export interface BoxChoice {
  box: number;
  rewards: Record<number, string>;
}

export const noChoice = (): BoxChoice => ({ box: 0, rewards: {} });

/**
 * Lets the player choose one reward from each choice box of a pack (rewards that are sold together). Fills two lists in
 * a component of the caller: one with the contents of the pack, first its boxes, then its fixed rewards; and one with
 * the choices of the opened box.
 *
 * `UpData` shows a pack from a text such as "3:10002:500,3:10003:5|12,13": the fixed rewards and the ids of the choice
 * boxes. When the player buys the pack, the caller asks `getRewardsInfo` for his choices.
 */
export class ComChooseItem extends UiComponent {
  /** The caller's component. */
  m_comBase!: UiComponent;

  /** The fixed rewards of the pack. */
  ItemRewards: string[] = [];
  /** The ids of its choice boxes. */
  BoxRewards: string[] = [];
  /** The opened box and the chosen rewards. The caller may keep this object, so changes go into it. */
  private choice = noChoice();
  /** The rewards from which the player can choose one in the opened box. */
  private offered: string[] = [];

  /** The list of the pack's contents that is in use, and that of the offered rewards (`selectList`). */
  m_CurrItemList: UiList | null = null;
  m_CurrChooseList: UiList | null = null;

  // How the lists look
  /** `SCROLLING_LISTS`, or another number to decide by the number of entries. */
  m_nShowType: number;
  /** Page of "c_bg" in the cells of the offered rewards: their background. */
  m_chooseBgIdx = 0;
  /** Page of "c_choose" there: `VIEW_ONLY` if the player cannot choose anything. */
  m_chooseSelectIdx = 0;

  constructor(component: object, state = 0, layout = -1) {
    super();
    this.m_nShowType = layout;
    this.UIInit(component, state);
  }

  /** The chosen rewards, by the index of their box. */
  get SelectBoxRewards(): Record<number, string> {
    return this.choice.rewards;
  }

  /** Index of the opened box. */
  get SelectBoxIdx(): number {
    return this.choice.box;
  }

  /** The marked cell in the list of contents: the opened box. Boxes come first there, so they have the same index. */
  get SelectedItemIndex(): number {
    return this.BoxRewards.length ? this.SelectBoxIdx : -1;
  }

  /** Prepares the component `component` of the caller. Its lists `lst_item1` and `lst_choose1` are for many entries. */
  UIInit(component: object, state = 0): void {
    this.m_comBase = component as UiComponent;
    if (state > 0) this.m_comBase.setPage('c_state', state);
    for (const name of ['lst_item', 'lst_item1']) this.prepareList(name, this.drawItem, this.ItemClick);
    for (const name of ['lst_choose', 'lst_choose1']) this.prepareList(name, this.drawChoice, this.ChooseClick);
  }

  private prepareList(name: string, draw: (index: number, cell: Cell) => void, onTap: (cell: Cell) => void): void {
    const list = this.m_comBase.findChild(name) as UiList | null;
    if (!list) return;
    list.setRenderer(this, draw);
    // Rows of packs are reused: remove the listener of the previous chooser.
    list.offType('clickitem');
    list.on('clickitem', this, onTap);
  }

  /**
   * Shows a pack that is not bought yet. `text` contains the fixed rewards, "|" and the choice boxes. The caller can
   * keep `choice` and pass it again, so that the player's choices are not lost.
   */
  UpData(text: string, choice = noChoice()): void {
    const [fixedRewards, boxes = ''] = text.split('|');
    this.setBuy(PackPage.FOR_SALE);
    this.choice = choice;
    this.ItemRewards = splitList(fixedRewards);
    this.BoxRewards = splitList(boxes);
    this.dropOutdatedChoices();
    // Opens the same box as before, or the first one.
    this.openBox(this.BoxRewards[choice.box] ? choice.box : 0);
    if (this.m_CurrItemList) this.m_CurrItemList.selectedIndex = this.SelectBoxIdx;
  }

  /** Forgets choices that the caller has kept but that the boxes no longer offer. */
  private dropOutdatedChoices(): void {
    for (const [box, chosen] of Object.entries(this.SelectBoxRewards)) {
      const offered = choicesOf(this.BoxRewards[Number(box)] ?? '');
      if (!offered.includes(chosen)) delete this.SelectBoxRewards[Number(box)];
    }
  }

  /** Shows a bought pack. `text` contains the chosen and the fixed rewards. */
  UpData2(text: string): void {
    this.setBuy(PackPage.BOUGHT);
    this.choice = noChoice();
    this.ItemRewards = splitList(text);
    this.BoxRewards = [];
    this.drawContents();
  }

  /** The chosen rewards in the order of the boxes, or null while a choice is missing. */
  getRewardsInfo(): string[] | null {
    const chosen = this.BoxRewards.map((_, i) => this.SelectBoxRewards[i]);
    return chosen.every(Boolean) ? chosen : null;
  }

  /** Redraws the pack after the player's belongings have changed. The choices stay. */
  redraw(): void {
    this.drawContents();
    if (this.m_CurrChooseList) this.m_CurrChooseList.numItems = this.offered.length;
  }

  setBuy(page: number): void {
    this.m_comBase.setPage('c_buy', page);
  }

  setChooseBgIdx(page: number): void {
    this.m_chooseBgIdx = page;
  }

  setChooseSelect(page: number): void {
    this.m_chooseSelectIdx = page;
  }

  /** Opens the tapped box, and explains the reward that the player has already chosen from it. */
  ItemClick(cell: Cell): void {
    const index = this.m_CurrItemList?.itemIndexOf(cell) ?? -1;
    const isBox = index >= 0 && index < this.BoxRewards.length;
    if (!isBox) return;
    this.openBox(index);
    const chosen = this.SelectBoxRewards[index];
    if (!chosen) return;
    const [kind, id, count] = chosen.split(':').map(Number);
    ComSlot.ShowItemInfo(kind, id, count);
  }

  /** Marks one of the pack's choice boxes, and lists the rewards that it offers. */
  private openBox(box: number): void {
    this.choice.box = box;
    this.drawContents();
    const hasBoxes = this.BoxRewards.length > 0;
    if (!hasBoxes) return;

    this.offered = choicesOf(this.BoxRewards[box]);
    const list = this.selectList('lst_choose', 'lst_choose1', this.offered.length);
    this.m_CurrChooseList = list;
    if (!list) return;
    list.numItems = this.offered.length;
    list.selectedIndex = this.offered.indexOf(this.SelectBoxRewards[box]);
  }

  /** Chooses the tapped reward from the opened box. */
  ChooseClick(cell: Cell): void {
    if (this.m_chooseSelectIdx === VIEW_ONLY) return;
    const index = this.m_CurrChooseList?.itemIndexOf(cell) ?? -1;
    this.SelectBoxRewards[this.SelectBoxIdx] = this.offered[index];
    this.drawContents();
  }

  /** Draws the boxes and the fixed rewards of the pack. */
  private drawContents(): void {
    const count = this.BoxRewards.length + this.ItemRewards.length;
    this.m_CurrItemList = this.selectList('lst_item', 'lst_item1', count);
    if (this.m_CurrItemList) this.m_CurrItemList.numItems = count;
  }

  /** Shows the short list or, for many entries, the one that can scroll. Empties the other one. */
  private selectList(shortName: string, scrollingName: string, count: number): UiList | null {
    const listOf = (name: string) => this.m_comBase.findChild(name) as UiList | null;
    const [shortList, scrollingList] = [listOf(shortName), listOf(scrollingName)];
    const mustScroll = this.m_nShowType === SCROLLING_LISTS || count > MAX_WITHOUT_SCROLLING;
    const [used, unused] = mustScroll ? [scrollingList, shortList] : [shortList, scrollingList];
    if (unused) {
      unused.numItems = 0;
      unused.visible = false;
    }
    if (used) used.visible = true;
    return used;
  }

  /** Draws a box or a fixed reward. A box shows the chosen reward, or a question mark. */
  private drawItem(index: number, cell: Cell): void {
    cell.setPage('c_choose', index === this.SelectedItemIndex);
    const boxCount = this.BoxRewards.length;
    const isBox = index < boxCount;
    const reward = isBox ? this.SelectBoxRewards[index] : this.ItemRewards[index - boxCount];
    // Some lists have slots as cells, others have cells that contain a slot.
    const slot = (cell.findChild('com_slot') as UiComponent | null) ?? cell;
    const page = reward ? SlotPage.REWARD : SlotPage.QUESTION_MARK;
    cell.setPage('is_show', page);
    slot.setPage('is_show', page);
    const content = reward ? showEntry(slot, reward) : showPlaceholder(slot);
    // The placeholder's name "Choose" stands inside the slot.
    content.setShowName(!reward);
    // A tap on a choice box must reach the list, which then shows the choices.
    content.setOnClick(!isBox);
  }

  private drawChoice(index: number, cell: Cell): void {
    drawChoice(cell, this.offered[index]);
    cell.setPage('c_bg', this.m_chooseBgIdx);
    cell.setPage('c_choose', this.m_chooseSelectIdx);
  }
}

import type { UiComponent } from '../../engine/ui/UiComponent';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { type Gift, PlantformPage } from './PlantformPage';

// Tabs
const FIRST_GIFT = 0;
const MORE_GIFTS = 1;

/** Gifts for playing in the "game box", the platform's own program: a first gift, and more gifts on a second tab. */
export class PlantformBoxSp extends PlantformPage {
  private first: Gift | undefined;

  constructor() {
    super('Com_box');
    this.addSubTabs(() => this.refresh());
    this.view.getChild('btn_go').onClick(this, () => this.pressButton(this.first));
    this.view.getChild('btn_goRecharge').onClick(this, () => this.pressButton(undefined));
  }

  /** Draws the first gift or the list of further gifts, depending on the selected tab. */
  protected refresh(): void {
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = this.subTitles.length;
    tabs.selectedIndex = this.subTab;
    this.view.setPage('c_tab', this.subTab);
    const gifts = this.gifts(this.subTitles[this.subTab]?.type);
    if (this.subTab === FIRST_GIFT) {
      [this.first] = gifts;
      fillRewards(this.view.getChild('lst_reward'), this.first?.row.rewards);
      this.showButton(this.first);
    } else if (this.subTab === MORE_GIFTS) {
      const list = this.view.getChild('lst_item');
      list.itemRenderer = (index: number, item: UiComponent) => this.showGift(gifts[index], item, this.claim);
      list.numItems = gifts.length;
    }
  }
}

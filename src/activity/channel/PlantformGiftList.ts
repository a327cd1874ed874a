import { prompt } from '../../core/prompt';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { type Gift, PlantformPage } from './PlantformPage';

const ONLY_IN_BOX = 110233;

/** A page with a list of gifts; several kinds of them stand on tabs. */
export abstract class PlantformGiftList extends PlantformPage {
  constructor(component: string) {
    super(component);
    const tabs = this.view.findChild('lst_tab');
    tabs.setRenderer(this, this.renderSubTab);
    tabs.on('clickitem', this, () => {
      this.subTab = tabs.selectedIndex;
      this.showRows();
    });
  }

  /** Whether this gift is handed out in the game box only. */
  protected abstract onlyInBox(gift: Gift): boolean;

  protected renderMore(_gift: Gift, _item: UiComponent): void {}

  protected refresh(): void {
    const tabs = this.view.findChild('lst_tab');
    this.view.setPage('c_type', this.subTitles.length > 1 ? 1 : 0);
    tabs.numItems = this.subTitles.length;
    tabs.selectedIndex = this.subTitles.length ? this.subTab : -1;
    this.showRows();
  }

  private showRows(): void {
    const gifts = this.gifts(this.subTitles[this.subTab]?.type);
    const list = this.view.findChild('lst_item');
    list.itemRenderer = (index: number, item: UiComponent) => {
      const gift = gifts[index];
      item.findChild('text_des').text = gift.row.title ?? '';
      fillRewards(item.findChild('lst_item'), gift.row.rewards);
      item.setPage('c_state', gift.order);
      item.findChild('btn_ok').offAll(this).onClick(this, this.press, [gift]);
      this.renderMore(gift, item);
    };
    list.numItems = gifts.length;
  }

  private press(gift: Gift): void {
    const inBox = SysGameConfig.ISSHOWBOXACT && SysGameConfig.ISCANGETBOX;
    if (this.onlyInBox(gift) && !inBox) prompt(ONLY_IN_BOX);
    else this.claim(gift);
  }
}

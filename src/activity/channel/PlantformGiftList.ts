import { prompt } from '../../core/prompt';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { type Gift, PlantformPage } from './PlantformPage';

const ONLY_IN_BOX_TEXT = 110233;

/** A list of gifts. If there are several kinds of gifts, each kind has a tab. */
export abstract class PlantformGiftList extends PlantformPage {
  constructor(component: string) {
    super(component);
    this.addSubTabs(() => {
      this.showRows();
      this.view.getChild('lst_item').scrollToView(0);
    });
  }

  /** Whether this gift can be claimed only in the "game box", the platform's own program. */
  protected abstract onlyInBox(gift: Gift): boolean;

  /** Draws what only some pages show for a gift. */
  protected renderMore(_gift: Gift, _item: UiComponent): void {}

  protected refresh(): void {
    const tabs = this.view.getChild('lst_tab');
    this.view.setPage('c_type', this.subTitles.length > 1);
    tabs.numItems = this.subTitles.length;
    tabs.selectedIndex = this.subTitles.length ? this.subTab : -1;
    this.showRows();
  }

  private showRows(): void {
    const gifts = this.gifts(this.subTitles[this.subTab]?.type);
    const list = this.view.getChild('lst_item');
    list.itemRenderer = (index: number, item: UiComponent) => {
      this.showGift(gifts[index], item, this.press);
      this.renderMore(gifts[index], item);
    };
    list.numItems = gifts.length;
  }

  private press(gift: Gift): void {
    const isInBox = SysGameConfig.ISSHOWBOXACT && SysGameConfig.ISCANGETBOX;
    if (this.onlyInBox(gift) && !isInBox) prompt(ONLY_IN_BOX_TEXT);
    else this.claim(gift);
  }
}

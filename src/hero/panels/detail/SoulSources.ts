import type { UiComponent } from '../../../engine/ui/UiComponent';
import { UiPackage } from '../../../engine/ui/UiPackage';
import { ItemAccessPopup } from '../../../ui/widgets/ItemAccessPopup';
import { ItemAccessPopupData } from '../../../ui/widgets/ItemAccessPopupData';

const HEAD = 60;

/** Where the souls of a hero are found: the second tab of the windows about him. */
export class SoulSources {
  needSoul = 0;
  private lstgetPage: ItemAccessPopup | null = null;

  /** What it leads to opens below the window, so that one leaves. */
  constructor(
    private readonly view: UiComponent,
    private readonly leave: () => void,
  ) {
    view.getChild('btn_tab1').onClick(this, this.changeTAb);
    view.getChild('btn_tab2').onClick(this, this.onShowItemAcess);
  }

  private onShowItemAcess(): void {
    if (!this.lstgetPage) {
      const place = this.view.getChild('gp_addGet');
      const component = UiPackage.createComponent('Item/ItemAccessPopup')!;
      this.lstgetPage = new ItemAccessPopup(component);
      // Its own head is hidden, so it may begin higher, over the tabs: these still take taps.
      component.setXY(place.x, place.y - HEAD);
      component.setSize(place.width, place.height + HEAD);
      component.getChild('com_window').visible = false;
      component.opaque = false;
      this.view.addChild(component);
    }
    this.lstgetPage.view.visible = true;
    this.lstgetPage.onDisplay(Object.assign(ItemAccessPopupData.create(), { itemID: this.needSoul, color: true }));
    this.lstgetPage.onClickGoTo(this, this.leave);
  }

  changeTAb(): void {
    if (!this.lstgetPage) return;
    this.lstgetPage.view.visible = false;
    this.lstgetPage.onHide();
  }
}

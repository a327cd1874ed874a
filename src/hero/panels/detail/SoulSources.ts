import type { UiComponent } from '../../../engine/ui/UiComponent';
import { UiPackage } from '../../../engine/ui/UiPackage';
import { ItemAccessPopup } from '../../../ui/widgets/ItemAccessPopup';
import { ItemAccessPopupData } from '../../../ui/widgets/ItemAccessPopupData';

const HEADER_HEIGHT = 60;

/** The second tab of windows about a hero: where the player can get the hero's souls (items that raise his star). */
export class SoulSources {
  /** Id of the item whose sources are shown: the souls of the hero in the window. */
  needSoul = 0;
  private lstgetPage: ItemAccessPopup | null = null;

  /** `closeWindow` closes the hero window, which would cover the screen that a source opens. */
  constructor(
    private readonly view: UiComponent,
    private readonly closeWindow: () => void,
  ) {
    view.getChild('btn_tab1').onClick(this, this.changeTAb);
    view.getChild('btn_tab2').onClick(this, this.onShowItemAcess);
  }

  /** Shows the popup with the sources of an item as a part of the hero window. */
  private onShowItemAcess(): void {
    this.lstgetPage ??= this.createSourceList();
    this.lstgetPage.view.visible = true;
    this.lstgetPage.onDisplay(Object.assign(ItemAccessPopupData.create(), { itemID: this.needSoul, color: true }));
    this.lstgetPage.onClickGoTo(this, this.closeWindow);
  }

  /** Places the popup with the sources of an item below the tabs of the hero window. */
  private createSourceList(): ItemAccessPopup {
    const place = this.view.getChild('gp_addGet');
    const component = UiPackage.createComponent('Item/ItemAccessPopup')!;
    const sourceList = new ItemAccessPopup(component);
    // The popup's own header is hidden, so the popup is moved up over the tabs. `opaque` is off, so that the tabs
    // still react to taps.
    component.setXY(place.x, place.y - HEADER_HEIGHT);
    component.setSize(place.width, place.height + HEADER_HEIGHT);
    component.getChild('com_window').visible = false;
    component.opaque = false;
    this.view.addChild(component);
    return sourceList;
  }

  /** Hides the sources. Called when the player taps the first tab, and when the hero window opens or closes. */
  changeTAb(): void {
    if (!this.lstgetPage) return;
    this.lstgetPage.view.visible = false;
    this.lstgetPage.onHide();
  }
}

import type { UiComponent } from '../../engine/ui/UiComponent';
import type { GiftPage } from './GiftPage';

/** Pages of a welfare window. Each page is created when it is first opened, and only one is visible. */
export class WelfarePages<Record> {
  private readonly pages = new Map<number, GiftPage<Record>>();

  constructor(
    private readonly host: UiComponent,
    private readonly place: Parameters<GiftPage['fit']>[0],
  ) {}

  /** Shows the page of this kind, and hides the one that was visible before. */
  show(kind: number, PageClass: new () => GiftPage<Record>, record: Record): void {
    let page = this.pages.get(kind);
    if (!page) {
      page = new PageClass();
      this.pages.set(kind, page);
      this.host.addChild(page);
      page.fit(this.place);
    }
    for (const other of this.pages.values()) {
      if (other === page) continue;
      other.visible = false;
      other.onHide();
    }
    page.visible = true;
    page.onDisplay();
    page.open(record);
  }

  hide(): void {
    for (const page of this.pages.values()) page.onHide();
  }
}

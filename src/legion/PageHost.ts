import type { ComPublicData } from '../core/ComPublicData';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { Page } from '../ui/framework/Page';

/** Shows one of several pages in the same place. A page is created when it is first shown and is then kept. */
export class PageHost {
  /** Index of the shown page; -1 for none. */
  current = -1;
  private readonly pages = new Map<number, Page>();

  constructor(
    private readonly place: UiComponent,
    private readonly pageFactories: readonly (() => Page)[],
  ) {}

  /** Replaces the shown page by another one, which gets `record`. */
  show(index: number, record: ComPublicData | null = null): void {
    this.hide();
    let page = this.pages.get(index);
    if (!page) this.pages.set(index, (page = this.pageFactories[index]()));
    this.current = index;
    this.place.addChild(page);
    this.resize();
    page.onDisplay(record);
  }

  hide(): void {
    const page = this.pages.get(this.current);
    this.current = -1;
    page?.onHide();
    if (page) this.place.removeChild(page);
  }

  /** Lets the shown page fill its place. */
  resize(): void {
    this.pages.get(this.current)?.view.setSize(this.place.width, this.place.height);
  }

  dispose(): void {
    this.hide();
    for (const page of this.pages.values()) page.dispose();
    this.pages.clear();
  }
}

import { EventDispatcher } from '../EventDispatcher';
import { withoutRecording, recordFirstValue } from './drawRow';
import type { ControllerData } from './PackageFormat';
import type { UiComponent } from './UiComponent';

/**
 * Switches a component between pages. Each page gives the component's children other property values, such as position
 * or visibility. For a number without a page, the children have the values of the layout, and children that show only
 * on certain pages are hidden. Event: 'change'.
 */
export class Controller extends EventDispatcher {
  readonly name: string;
  readonly pages: string[];
  previousIndex = -1;
  private index: number;

  constructor(
    readonly owner: UiComponent,
    data: ControllerData,
  ) {
    super();
    this.name = data.name;
    this.pages = data.pages;
    this.index = data.start ?? 0;
  }

  get selectedIndex(): number {
    return this.index;
  }

  set selectedIndex(value: number) {
    if (this.setSelectedIndex(value)) withoutRecording(() => this.event('change', this));
  }

  /** Changes the page without sending an event. Returns whether the page has changed. */
  setSelectedIndex(value: number): boolean {
    this.recordFirstPage();
    const index = value || 0;
    if (index === this.index) return false;
    this.previousIndex = this.index;
    this.index = index;
    // What the page changes needs no record: the first page will change it back.
    withoutRecording(() => this.owner.applyController(this));
    return true;
  }

  /**
   * When a list reuses a row for another entry, the row gets the recorded page back. Only the page of a button stays,
   * because it depends on presses and on the selection of the list.
   */
  private recordFirstPage(): void {
    const isRestoredOnReuse = this.name !== 'button';
    if (isRestoredOnReuse) recordFirstValue(this, 'selectedIndex');
  }

  get selectedPage(): string {
    return this.pages[this.index] ?? '';
  }

  set selectedPage(name: string) {
    const index = this.pages.indexOf(name);
    if (index >= 0) this.selectedIndex = index;
  }

  hasPage(name: string): boolean {
    return this.pages.includes(name);
  }
}

import { NodeInput } from '../NodeInput';
import { stage } from '../Stage';
import type { Controller } from './Controller';
import { withoutRecording } from './drawRow';
import type { ComponentChild, ComponentData } from './PackageFormat';
import { UiLabel } from './UiLabel';

const PRESSED_SCALE = 0.94;
const PRESSED_ALPHA = 0.8;
const PRESSED_TINT = 0xbbbbbb;
const NO_TINT = 0xffffff;
/** Pages of a button's controller "button". */
enum ButtonPage {
  NORMAL,
  /** Pressed or selected. */
  ACTIVE,
}

/**
 * A button. Mode 'check' can be ticked; mode 'radio' selects a page of a controller. A click changes `selected` and the
 * controller first; then the listeners run.
 *
 * The button's own controller "button" shows how it looks. In the modes 'check' and 'radio', page 1 means that it is
 * selected. A 'common' button has page 1 while it is pressed, and `restPage` otherwise.
 */
export class UiButton<out K extends string = string> extends UiLabel<K> {
  /** Called for every click on any button. */
  static onAnyClick: (() => void) | null = null;

  mode: 'common' | 'check' | 'radio' = 'common';
  selectedTitle = '';
  selectedIcon = '';
  relatedController: Controller | null = null;
  relatedPage = 0;
  /** Whether a click changes `selected`. */
  changeStateOnClick = true;

  private pressEffect: 'scale' | 'dark' | 'none' = 'scale';
  private _selected = false;
  private unselectedTitle = '';
  private unselectedIcon = '';
  private isPressed = false;
  /** Page of a 'common' button while it is not pressed. Lists (`mark`) and the game's code can choose it. */
  private restPage: number = ButtonPage.NORMAL;

  get selected(): boolean {
    return this._selected;
  }

  /** Also accepts texts, because tables contain only texts: 'true' and '1' mean true. */
  set selected(value: boolean | string) {
    const selected = value === true || value === 'true' || value === '1';
    if (this.mode === 'common' || selected === this._selected) return;
    this._selected = selected;
    withoutRecording(() => {
      this.showSelected();
      if (selected && this.relatedController) this.relatedController.selectedIndex = this.relatedPage;
    });
  }

  override get title(): string {
    return super.title;
  }

  override set title(value: string) {
    this.unselectedTitle = value;
    super.title = this._selected && this.selectedTitle ? this.selectedTitle : value;
  }

  override get icon(): string {
    return super.icon;
  }

  override set icon(value: string) {
    this.unselectedIcon = value;
    super.icon = this._selected && this.selectedIcon ? this.selectedIcon : value;
  }

  /** Called by lists: shows the button of a row as selected or not selected, in every `mode`. */
  mark(selected: boolean): void {
    if (this.mode !== 'common') {
      this.selected = selected;
    } else {
      this.restPage = selected ? ButtonPage.ACTIVE : ButtonPage.NORMAL;
      if (!this.isPressed) this.setPage('button', this.restPage);
    }
  }

  /** Clicks the button as if the player had done so. */
  fireClick(): void {
    this.dispatch('down');
    this.dispatch('up');
    this.dispatch('click');
  }

  override instance(data: ComponentChild): void {
    super.instance(data);
    if (data.selectedTitle) this.selectedTitle = data.selectedTitle;
    if (data.selectedIcon) this.selectedIcon = data.selectedIcon;
    if (data.selected) this.selected = true;
  }

  /**
   * Connects the button with a page of a controller: a click selects the page, and the button is selected while the
   * page shows.
   */
  tie(controller: Controller, page: number): void {
    this.relatedController = controller;
    this.relatedPage = page;
    if (this.mode === 'common') this.mode = 'radio';
    this.follow(controller);
  }

  /** Listens to the player's presses and to the controllers of the parent component. */
  protected override constructed(data: ComponentData): void {
    this.mode = data.button?.mode ?? 'common';
    this.pressEffect = data.button?.press ?? 'scale';
    // A selected button can have another title and icon, so these are kept for when it is not selected.
    this.unselectedTitle = super.title;
    this.unselectedIcon = super.icon;
    // `inner` listeners run before those that the game's code adds.
    const inner = NodeInput.of(this.node).inner;
    // The button looks pressed from 'down' to 'up'. An ignored press, such as the second one of a double tap, sends
    // 'held' and 'released' instead: the player sees that he hit the button, but nothing is clicked.
    for (const type of ['down', 'held']) inner.on(type, this, this.onPress);
    for (const type of ['up', 'upoutside', 'released']) inner.on(type, this, this.onRelease);
    inner.on('click', this, this.onClicked);
    inner.on('controller', this, this.follow);
  }

  /** Called when a controller of the parent has changed its page: selects the button on its own page only. */
  private follow(controller: Controller): void {
    if (controller !== this.relatedController) return;
    const selected = controller.selectedIndex === this.relatedPage;
    if (selected === this._selected) return;
    this._selected = selected;
    this.showSelected();
  }

  private showSelected(): void {
    const selected = this._selected;
    this.showState();
    if (this.selectedTitle) super.title = selected ? this.selectedTitle : this.unselectedTitle;
    if (this.selectedIcon) super.icon = selected ? this.selectedIcon : this.unselectedIcon;
  }

  /** Makes the button look pressed: smaller or darker. */
  private onPress(): void {
    if (this.isPressed) return;
    // The game's code may have set another page since the last press: the button returns to it.
    if (this.mode === 'common') this.restPage = this.findController('button')?.selectedIndex ?? 0;
    this.isPressed = true;
    this.showState();
    if (this.pressEffect === 'scale') {
      this.scaleAroundMiddle(PRESSED_SCALE);
    } else if (this.pressEffect === 'dark') {
      this.node.tint = PRESSED_TINT;
      this.node.alpha *= PRESSED_ALPHA;
    }
  }

  /** The renderer scales around the pivot, so the pivot is moved to keep the middle of the button in place. */
  private scaleAroundMiddle(scale: number): void {
    const { pivot } = this.node;
    this.node.scale.set(this.scaleX * scale, this.scaleY * scale);
    pivot.x += (this.width / 2 - pivot.x) * (1 - 1 / scale);
    pivot.y += (this.height / 2 - pivot.y) * (1 - 1 / scale);
  }

  /** Ends the pressed look. */
  private onRelease(): void {
    if (!this.isPressed) return;
    this.isPressed = false;
    this.showState();
    if (this.pressEffect === 'scale') {
      // Sets scale and pivot of the node to those of the button.
      this.applyPlace();
    } else if (this.pressEffect === 'dark') {
      this.node.tint = NO_TINT;
      this.node.alpha /= PRESSED_ALPHA;
    }
  }

  /** A click ticks or unticks a 'check' button and selects a 'radio' button, which a further click does not unselect. */
  private onClicked(): void {
    UiButton.onAnyClick?.();
    // The second tap of a double tap would remove the tick again.
    if (this.mode === 'check') stage.input.ignoreDoubleTap();
    if (!this.changeStateOnClick || this.mode === 'common') return;
    const selected = this.mode === 'check' ? !this._selected : true;
    if (selected === this._selected) return;
    this.selected = selected;
    this.event('change');
  }

  /** Sets the page of the controller "button". */
  private showState(): void {
    if (this.mode !== 'common') this.setPage('button', this._selected);
    else this.setPage('button', this.isPressed ? ButtonPage.ACTIVE : this.restPage);
  }
}

import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { platform, type KeptButton } from '../engine/Platform';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { UiButton } from '../engine/ui/UiButton';
import { UiComponent } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { root } from '../engine/ui/UiRoot';
import { UiText } from '../engine/ui/UiText';

const UPDATE_INTERVAL_MS = 200;
/** Names of buttons that show only an icon. */
const ICON_BUTTON_TEXTS: Record<string, TextId | undefined> = {
  btn_close: 1106156,
  btn_change: 1106157,
  btn_call: 1106158,
  btn_clean: 1106159,
  btn_other: 1106160,
};

/**
 * Adds a button of the page over each button that the player can press. The login screens have them, so that a player
 * can start by keyboard or with a screen reader, and that scripts find the buttons by their names.
 */
export class PageButtons {
  private readonly pageButtons = new Map<UiButton, KeptButton>();

  start(): void {
    timer.loop(UPDATE_INTERVAL_MS, this, this.updateLater);
  }

  stop(): void {
    timer.clearAll(this);
    for (const button of this.pageButtons.keys()) this.remove(button);
  }

  /** Waits until the text fields of a new window are in the page: the Tab key goes through them before the buttons. */
  private updateLater(): void {
    timer.callLater(this, this.update);
  }

  /** Removes the page's buttons whose game buttons have closed or are covered by a window, and places the others. */
  private update(): void {
    const pressable = buttonsIn(root).filter(isPressable);
    for (const button of this.pageButtons.keys()) if (!pressable.includes(button)) this.remove(button);
    for (const button of pressable) {
      if (!this.pageButtons.has(button)) this.add(button);
      const { x, y } = button.localToStage(0, 0);
      const scale = button.stageScale;
      this.pageButtons.get(button)?.place({ x, y, width: button.width * scale, height: button.height * scale });
    }
  }

  private add(button: UiButton): void {
    const pageButton = platform.keepButton?.(nameOf(button), () => button.fireClick());
    if (pageButton) this.pageButtons.set(button, pageButton);
  }

  private remove(button: UiButton): void {
    this.pageButtons.get(button)?.remove();
    this.pageButtons.delete(button);
  }
}

const childrenOf = (object: UiObject): readonly UiObject[] =>
  object instanceof UiComponent ? object.children.filter(({ shown }) => shown) : [];

const buttonsIn = (object: UiObject): UiButton[] =>
  childrenOf(object).flatMap((child) => (child instanceof UiButton ? child : buttonsIn(child)));

const textsIn = (object: UiObject): string[] =>
  childrenOf(object).flatMap((child) => (child instanceof UiText ? child.text : textsIn(child)));

/** Whether a tap on the middle of the button would hit it. */
function isPressable(button: UiButton): boolean {
  const { x, y } = button.localToStage(button.width / 2, button.height / 2);
  return stage.input.hitPath(x, y).includes(button.node);
}

/** The text that the button shows, otherwise the meaning of its icon. */
function nameOf(button: UiButton): string {
  const iconText = ICON_BUTTON_TEXTS[button.name];
  return textsIn(button).join(' ') || (iconText ? TemplateReader.getLanguageById(iconText) : '');
}

import { overPicture } from '../overPicture';
import type { KeptButton } from '../Platform';
import type { FieldPlace } from '../textFields';

/**
 * An invisible HTML button over a button that the game has drawn, so that the Tab key, screen readers and scripts find
 * it. The browser marks the button while it has the focus.
 */
export class PageButton implements KeptButton {
  readonly element = document.createElement('button');

  constructor(
    private readonly canvas: HTMLCanvasElement,
    label: string,
    onPress: () => void,
  ) {
    const { element } = this;
    element.type = 'button';
    element.setAttribute('aria-label', label);
    Object.assign(element.style, {
      position: 'fixed',
      transformOrigin: '0 0',
      background: 'transparent',
      border: '0',
      borderRadius: '8px',
      cursor: 'pointer',
      touchAction: 'none',
    });
    element.addEventListener('click', ({ detail: taps }) => {
      // The game receives taps itself. Keys and screen readers cause a click without a tap.
      if (!taps) onPress();
    });
    // A tap must not take the focus from a text field.
    element.addEventListener('mousedown', (event) => event.preventDefault());
    // On the login screen, Enter outside of all buttons means "Enter the game".
    element.addEventListener('keydown', (event) => event.key === 'Enter' && event.stopPropagation());
    document.body.append(element);
  }

  /** Moves this button of the page over the button of the game. The place is given in units of the stage. */
  place({ x, y, width, height }: Omit<FieldPlace, 'size'>): void {
    const { pixel, left, top, turn } = overPicture(this.canvas.getBoundingClientRect(), x, y);
    Object.assign(this.element.style, {
      left: `${left}px`,
      top: `${top}px`,
      width: `${width * pixel}px`,
      height: `${height * pixel}px`,
      transform: turn,
    });
  }

  remove(): void {
    this.element.remove();
  }
}

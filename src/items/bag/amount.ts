import type { UiInput } from '../../engine/ui/UiInput';
import type { UiObject } from '../../engine/ui/UiObject';

const STEPS = { btn_reduce_ten: -10, btn_reduce: -1, btn_add: 1, btn_add_ten: 10 } as const;

interface AmountView {
  getChild(name: keyof typeof STEPS): UiObject;
  getChild(name: 'btn_input'): { getChild(name: 'title'): UiInput };
}

/** The input field of a window that asks for a count, and the buttons that raise or lower the count. */
export class Amount {
  private readonly field: UiInput;
  /** True after the player has chosen a count. Suggestions are ignored from then on. */
  private isChosen = false;

  /**
   * `changed` is called with the number that a button adds, such as -10, or with 0 after the player has typed a count.
   */
  constructor(view: AmountView, owner: object, changed: (step: number) => void) {
    this.field = view.getChild('btn_input').getChild('title');
    const choose = (step: number) => {
      this.isChosen = true;
      changed.call(owner, step);
    };
    this.field.on('change', owner, () => choose(0));
    for (const [name, step] of Object.entries(STEPS))
      view.getChild(name as keyof typeof STEPS).onClick(owner, () => choose(step));
  }

  get value(): number {
    return Number(this.field.text) || 0;
  }

  /** The count is at least 1. The field takes only digits, so it would turn -7 into 7. */
  set value(count: number) {
    this.field.text = String(Math.max(count, 1));
  }

  /** Suggests a count. `follow` can change it until the player or the calling panel chooses another one. */
  suggest(count: number): void {
    this.isChosen = false;
    this.value = count;
  }

  /** Changes the suggested count, unless the player or the calling panel has chosen another one. */
  follow(count: number): void {
    if (!this.isChosen) this.value = count;
  }

  choose(count: number): void {
    this.isChosen = true;
    this.value = count;
  }

  /** Limits the count to `most`. Returns whether it was higher. */
  limitTo(most: number): boolean {
    const { value } = this;
    this.value = Math.min(value, most);
    return value > most;
  }
}

import type { UiInput } from '../../engine/ui/UiInput';
import type { UiObject } from '../../engine/ui/UiObject';

const STEPS = { btn_reduce_ten: -10, btn_reduce: -1, btn_add: 1, btn_add_ten: 10 } as const;

interface AmountView {
  getChild(name: keyof typeof STEPS): UiObject;
  getChild(name: 'btn_input'): { getChild(name: 'title'): UiInput };
}

/** The field and the step buttons of a window that asks for a count. */
export class Amount {
  private readonly field: UiInput;
  /** What the window suggests no longer counts. */
  private isChosen = false;

  /** `changed` hears of every step, and of 0 when the player has typed. */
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

  /** At least one: the field takes only digits, and would make 7 of -7. */
  set value(count: number) {
    this.field.text = String(Math.max(count, 1));
  }

  /** Begins with a count that follows until the player, or somebody for him, chooses another one. */
  suggest(count: number): void {
    this.isChosen = false;
    this.value = count;
  }

  /** Another count is suggested now. */
  follow(count: number): void {
    if (!this.isChosen) this.value = count;
  }

  choose(count: number): void {
    this.isChosen = true;
    this.value = count;
  }

  /** True when it was more than the most. */
  hold(most: number): boolean {
    const { value } = this;
    this.value = Math.min(value, most);
    return value > most;
  }
}

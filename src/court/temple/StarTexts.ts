import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { HeroData } from '../../hero/heroes/HeroData';
import type { Detail } from './TempleArtifactDetail';

/** Text for an attribute that a star gives, such as "Attack + 1.20%" for "atk_120_0_11". */
export function starText(attribute: string): string {
  const [key, share, , kind] = attribute.split('_');
  return `${TemplateReader.getPropNameByType(kind)}${HeroData.getLgIDbyNameText(key)} + ${(Number(share) / 100).toFixed(2)}%`;
}

/**
 * The line on the refining page that shows what the next star of an artifact gives. Several texts scroll through it one
 * after the other, again and again.
 */
export class StarTexts {
  private texts: string[] = [];

  constructor(private readonly view: Detail) {}

  /** Shows the texts. A single text stands still; several texts scroll in one after the other. */
  show(texts: string[]): void {
    const mustScroll = texts.length > 1;
    const isScrollingAlready = mustScroll && texts.join() === this.texts.join();
    if (isScrollingAlready) return;
    this.stopRoll();
    this.texts = texts;
    const { view } = this;
    const standingText = view.getChild('text_property');
    standingText.text = texts[0] ?? '';
    standingText.visible = texts.length === 1;
    view.getChild('txt_Scroll').visible = mustScroll;
    if (mustScroll) this.playerBegain(0);
  }

  /** Scrolls a text in. `playBack` then scrolls it out and continues with the next one. */
  private playerBegain(index: number): void {
    this.view.getChild('txt_Scroll').text = this.texts[index];
    this.view.getTransition('ani_roll').play(Callback.of(this, this.playBack, [index]));
  }

  private playBack(index: number): void {
    const nextIndex = (index + 1) % this.texts.length;
    this.view.getTransition('ani_rollBack').play(Callback.of(null, () => this.playerBegain(nextIndex)));
  }

  stopRoll(): void {
    this.texts = [];
    this.view.getTransition('ani_roll').stop();
    this.view.getTransition('ani_rollBack').stop();
  }
}

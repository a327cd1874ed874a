import { TextPromptParam } from './TextPromptParam';

/** A text prompt in which each line has its own color. */
export class TextPromptUIData extends TextPromptParam {
  textType: { des: string; moveType: number }[] = [];

  override reset(): void {
    super.reset();
    this.textType = [];
  }

  /** Does not return to the pool, because the pool contains only plain prompts. */
  override recover(): void {
    this.reset();
  }
}

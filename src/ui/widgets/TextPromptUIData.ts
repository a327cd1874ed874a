import { TextPromptParam } from './TextPromptParam';

/** A prompt whose lines each have a look of their own. */
export class TextPromptUIData extends TextPromptParam {
  textType: { des: string; moveType: number }[] = [];

  override reset(): void {
    super.reset();
    this.textType = [];
  }

  /** Not kept: the pool holds plain prompts. */
  override recover(): void {
    this.reset();
  }
}

import type { TextId } from '../../core/texts';
import { Pool } from '../../engine/Pool';
import { ComPublicData } from '../../core/ComPublicData';

const POOL_NAME = 'TextPromptParam';

/**
 * A text that floats over everything for a moment. The prompt recycles this record: the caller must not use it again.
 */
export class TextPromptParam extends ComPublicData {
  des = '';
  /** Id of a text that replaces `des`. */
  LgID: TextId = 0;
  /** Distance from the middle of the stage. */
  x = 0;
  y = 0;
  type = 0;
  moveType: number | undefined = undefined;
  /** Tag of the prompt. A new prompt removes the visible ones with the same tag. */
  functionID = 0;

  static create(): TextPromptParam {
    const record = Pool.take(POOL_NAME, () => new TextPromptParam());
    record.reset();
    return record;
  }

  /** Gives all fields their usual values, so that the record can be reused. */
  override reset(): void {
    super.reset();
    this.des = '';
    this.LgID = 0;
    this.x = 0;
    this.y = 0;
    this.type = 0;
    this.moveType = undefined;
    this.functionID = 0;
  }

  recover(): void {
    this.reset();
    Pool.recover(POOL_NAME, this);
  }
}

import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';
import type { UiObject } from '../../engine/ui/UiObject';

/** A hero says something. */
export class GuideDialogTalkData extends ComPublicData {
  /** 0 the hero stands beside his words, 1 a small tip. */
  type = 0;
  /** Of the hero: 0 left, 1 right, 2 nobody; of a tip its place. */
  side = 0;
  heroid = 0;
  /** "{name}" is the player's name. */
  talk = '';
  /** "{name}" when the player himself speaks. */
  name = '';
  audio = 0;
  /** A share below 1, else percent. */
  maskAlpha = 0.5;
  /** What the words are about; a frame closes in on it. */
  com: UiObject | null = null;
  successCallback: Callback | null = null;
  nextCallback: Callback | null = null;
  /** Run at every tap: the next line of a conversation. */
  cb_BattleCtrl: Callback | null = null;
  isGuideTalk = false;
  /** Closes with the tap. */
  isNeedClosk = false;
}

import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';
import type { UiObject } from '../../engine/ui/UiObject';

/** Pages of the controller `c_personality` of `GuideDialogTalk`. */
export enum TalkType {
  /** A hero beside his text. */
  SPEECH,
  /** A small tip that explains the panel below it. */
  TIP,
}

/** Parameters of `GuideDialogTalk`. */
export class GuideDialogTalkData extends ComPublicData {
  type = TalkType.SPEECH;
  /** Side of the hero: 0 left, 1 right, 2 no hero. For a tip: its position on the screen. */
  side = 0;
  heroid = 0;
  /** The text. "{name}" is replaced by the player's name. */
  talk = '';
  /** "{name}" if the player himself speaks. Otherwise the hero's name is shown. */
  name = '';
  audio = 0;
  /** Opacity of the dark layer behind the text: a fraction if below 1, otherwise percent. */
  maskAlpha = 0.5;
  /** Object that the text is about. A frame shrinks towards it. */
  com: UiObject | null = null;
  successCallback: Callback | null = null;
  nextCallback: Callback | null = null;
  /** Shows the next text of a conversation in a battle. Unlike the two callbacks above, it runs at every tap. */
  cb_BattleCtrl: Callback | null = null;
  isGuideTalk = false;
  /** Whether a tap closes the window. */
  isNeedClosk = false;
}

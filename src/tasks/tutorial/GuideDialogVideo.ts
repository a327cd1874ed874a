import { ManageBasis } from '../../core/ManageBasis';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { GuideDialogVideoData } from './GuideDialogVideoData';

/** Native apps play an intro video before the first step. Elsewhere this panel continues at once and shows nothing. */
export class GuideDialogVideo extends QF_Window<'Guide/GuideVideo'> {
  constructor() {
    super('Guide/GuideVideo', { mode: 'full' });
  }

  override onDisplay(record: GuideDialogVideoData): boolean {
    record.successCallback?.run();
    QF_SoundManager.playerMusic(ManageBasis.SceneManage.CurrSceneID);
    return false;
  }
}

import { askHostPage, hostPage } from '../../core/hostPage';
import { ActivityWindow } from '../ActivityWindow';

/** Window with a picture that shows more ways to contact the distribution channel through which the player plays. */
export class PlantformThreeChannel extends ActivityWindow<'PlatformWelfare/Communication3'> {
  constructor() {
    super('PlatformWelfare/Communication3');
  }

  refresh(): void {
    const picture = askHostPage<string>('getThreeChannelBg');
    this.view.getChild('lod_bg').url =
      `res/Pic/SDK/3communication/${picture || `img_3communication_${hostPage.testchannel}.png`}`;
  }
}

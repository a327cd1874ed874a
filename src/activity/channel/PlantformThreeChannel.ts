import { askHostPage, hostPage } from '../../core/hostPage';
import { ActivityWindow } from '../ActivityWindow';

/** A picture of the other ways to reach the channel. */
export class PlantformThreeChannel extends ActivityWindow<'PlatformWelfare/Communication3'> {
  constructor() {
    super('PlatformWelfare/Communication3');
  }

  refresh(): void {
    const own = askHostPage<string>('getThreeChannelBg');
    this.view.getChild('lod_bg').url =
      `res/Pic/SDK/3communication/${own || `img_3communication_${hostPage.testchannel}.png`}`;
  }
}

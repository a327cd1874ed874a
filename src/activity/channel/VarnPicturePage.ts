import type { SettingId } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { ActivitySdkLogic } from '../../platform/ActivitySdkLogic';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { GiftPage } from './GiftPage';
import { PlatformPage } from './PlatformPage';

/** A page with a picture, the gift, and a button that opens the platform's page where the player gets it. */
export abstract class VarnPicturePage extends GiftPage {
  constructor(
    component: string,
    private readonly file: string,
    private readonly rewards: SettingId | 0 = 0,
    platformPage = PlatformPage.NONE,
  ) {
    super(`GiftVarn/${component}`);
    this.view.findChild('btn_ok')?.onClick(null, () => ActivitySdkLogic.clickJumpByType(platformPage));
  }

  open(): void {
    this.picture('lod_bg', this.file);
    if (this.rewards) fillRewards(this.view.getChild('lst_item'), TemplateReader.getGameConfig(this.rewards));
  }
}

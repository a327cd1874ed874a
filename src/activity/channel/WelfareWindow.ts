import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { ResConfig } from '../../core/ResConfig';
import { ActivityWindow } from '../ActivityWindow';
import type { ChannelActivity } from './channelActivity';
import type { WelfarePages } from './WelfarePages';

const HERO = 1019;

/** Gifts of a platform: a list of titles beside a hero, and the page of the selected title. */
export abstract class WelfareWindow<
  out K extends 'GiftVarn/Com_Varn' | 'PlatformWelfare/PlatformWelfare',
  Record,
> extends ActivityWindow<K> {
  protected activity!: ChannelActivity;
  protected abstract readonly pages: WelfarePages<Record>;

  override onDisplay(record?: ComPublicData | null): boolean {
    if (!super.onDisplay(record)) return false;
    ComFunConfig.createHeroSpineAni(this.view.findChild('img_hero')!, null, HERO);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.pages.hide();
  }

  refresh(activity: ChannelActivity): void {
    this.activity = activity;
    this.view.findChild('lod_bg')!.icon = ResConfig.getActivityOpenBg2('Varn.png');
  }
}

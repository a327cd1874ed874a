import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiLoader } from '../../engine/ui/UiLoader';
import type { ChannelActivity } from './channelActivity';

export function showPictures(activity: ChannelActivity, ground: UiLoader, banner: UiLoader, hero: UiLoader): void {
  const entries = TemplateReader.getGameConfig(Setting.ACTIVITY_PICTURES)
    .split(',')
    .map((entry) => entry.split(':'));
  const [, groundName, heroId, bannerName] =
    entries.find(([kind]) => Number(kind) === activity.temActivityDefine.id) ?? [];
  ground.url = groundName ? ResConfig.getActivityOpenBg(groundName) : '';
  banner.url = bannerName ? ResConfig.getActivityOpenBg(bannerName) : '';
  if (heroId) ComFunConfig.createHeroSpineAni(hero, null, heroId);
}

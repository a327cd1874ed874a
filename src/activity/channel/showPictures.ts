/*
 * Looks up an activity's entry in a text setting by its define id and passes the parts to loaders
 * that the caller provides.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiLoader } from '../../engine/ui/UiLoader';
import type { ChannelActivity } from './channelActivity';

/**
 * Shows the pictures of an activity's window. A setting names them for each activity: "id in the table
 * `ActivityDefine`:background:hero:banner,…".
 */
export function showPictures(activity: ChannelActivity, background: UiLoader, banner: UiLoader, hero: UiLoader): void {
  const entries = TemplateReader.getGameConfig(Setting.ACTIVITY_PICTURES)
    .split(',')
    .map((entry) => entry.split(':'));
  // The hero comes before the banner here, unlike in the parameters: "252:a:12:b" gives background
  // a, hero 12 and banner b. Without an entry, all three are undefined.
  const [, backgroundName, heroId, bannerName] =
    entries.find(([defineId]) => Number(defineId) === activity.temActivityDefine.id) ?? [];
  // An empty address replaces any earlier picture if the entry names none.
  background.url = backgroundName ? ResConfig.getActivityOpenBg(backgroundName) : '';
  banner.url = bannerName ? ResConfig.getActivityOpenBg(bannerName) : '';
  if (heroId) ComFunConfig.createHeroSpineAni(hero, null, heroId);
}

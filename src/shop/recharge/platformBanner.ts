import { hostPage } from '../../core/hostPage';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';

/** Platforms that give their own members benefits in the game: the look of their banner and button. */
const PLATFORMS = {
  first: { page: 0, buttonPage: 0, pictureKind: '75' },
  second: { page: 1, buttonPage: 2, pictureKind: '138' },
};
/** `testChannel` of the host page on the second platform. */
const SECOND_PLATFORM = '202';

/** Shows the banner and the button for members of the platform on which the game runs. */
export function updateKX(view: UiOf<'Recharge/ReChangeUI'>): void {
  const isSecond = String(hostPage.testChannel) === SECOND_PLATFORM;
  const platform = isSecond ? PLATFORMS.second : PLATFORMS.first;
  view.setPage('c_type', platform.page);
  view.getChild('btn_blue1').setPage('c_type', platform.buttonPage);
  const banner = bannerOf(platform.pictureKind);
  view.getChild('gp_banner').url = banner === undefined ? '' : ResConfig.getActivityOpenBg(banner);
}

/** The banner for a kind of picture. The setting has the form "kind:background:hero:banner,…". */
function bannerOf(pictureKind: string): string | undefined {
  const pictures = splitList(TemplateReader.getGameConfig(Setting.ACTIVITY_PICTURES)).map((entry) => entry.split(':'));
  const [, , , banner] = pictures.find(([kind]) => kind === pictureKind) ?? [];
  return banner;
}

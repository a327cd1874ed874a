import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { PlatformType } from '../core/PlatformType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { storage } from '../engine/Storage';
import type { UiOf } from '../engine/ui/UiComponent';
import { LoginLogic } from './LoginLogic';
import type { LoginScene } from './LoginScene';

// How the login screen looks on the distribution channels (platforms that offer the game).

const AGREEMENT_TEXT = 105788;
enum Title {
  TAVO_IOS,
  TAVO_ANDROID,
}
/** Pages of `c_channel`: which buttons the login screen shows on a distribution channel. */
enum ChannelLook {
  USUAL,
  TAVO,
  WITHOUT_AGREEMENT,
  DUNSEL,
  DUNSEL_KRPD,
  CORVAK,
  BRELIN_CHANNELS,
}
export const BRELIN_CHANNELS: readonly string[] = [
  PlatformType.Brelin_Android,
  PlatformType.Brelin_MV_Android1,
  PlatformType.Brelin_MV_Android2,
];
/** Channels that show their user agreement outside the game. */
const CHANNELS_WITH_AGREEMENT: readonly string[] = [
  PlatformType.Feyra_Android,
  PlatformType.Dunsel_Android,
  PlatformType.Dunsel_Android_KRPD,
  PlatformType.Corvak_Android,
];
const CHANNEL_LOOKS: Record<string, ChannelLook> = {
  [PlatformType.Feyra_Android]: ChannelLook.WITHOUT_AGREEMENT,
  [PlatformType.Tavo_Android_New]: ChannelLook.TAVO,
  [PlatformType.Dunsel_Android]: ChannelLook.DUNSEL,
  [PlatformType.Dunsel_Android_KRPD]: ChannelLook.DUNSEL_KRPD,
  [PlatformType.Corvak_Android]: ChannelLook.CORVAK,
  [PlatformType.Brelin_Android]: ChannelLook.BRELIN_CHANNELS,
};

/**
 * Adapts title, logo, buttons and user agreement of the login screen `view` to the distribution channel. On the channel
 * Brelin, a sentence with links to the texts of the agreement stands beside the box `btn_check`.
 */
export function showChannel(view: UiOf<'NewLogin/LoginMain'>, scene: LoginScene): void {
  const { platform } = ManageBasis.SdkProcess;
  if (platform === PlatformType.Tavo_Ios) view.setPage('c_title', Title.TAVO_IOS);
  if (platform === PlatformType.Tavo_Android_New) view.setPage('c_title', Title.TAVO_ANDROID);
  const channel = String(hostPage.testchannel);
  view.setPage('c_channel', lookOf(channel));
  // On iOS, the channels differ only in this page.
  if (SysGameConfig.EquipmentPlatform === EquipmentPlatformType.ios) return;
  if (channel === PlatformType.Dunsel_Android) view.getChild('btn_change').visible = false;
  if (channel === PlatformType.Corvak_Android) view.getChild('img_logo').visible = false;
  if (channel !== PlatformType.Brelin_Android) return;

  const sentence = view.getChild('text_protocol');
  const check = view.getChild('btn_check');
  sentence.text = TemplateReader.getLanguageById(AGREEMENT_TEXT);
  sentence.on('link', scene, scene.showTipsUIDes);
  check.getChild('text_read').text = '';
  // Hidden until the account is known: then `accountLoginSuc` shows both.
  check.selected = sentence.visible = check.visible = false;
}

/** Which buttons the login screen shows on a distribution channel. On iOS, only Dunsel has an own look. */
function lookOf(channel: string): ChannelLook {
  if (SysGameConfig.EquipmentPlatform === EquipmentPlatformType.ios)
    return channel === PlatformType.Dunsel_Ios ? ChannelLook.DUNSEL : ChannelLook.WITHOUT_AGREEMENT;
  const hidesAgreement = hostPage.guaurl1 === 'noShow' || hostPage.guaurl2 === 'noShow';
  const usualLook = hidesAgreement ? ChannelLook.WITHOUT_AGREEMENT : ChannelLook.USUAL;
  return CHANNEL_LOOKS[channel] ?? usualLook;
}

/** Whether the player has seen the user agreement: in the game on this device, or outside the game. */
export function hasSeenAgreement(channel: string): boolean {
  const wasShown = storage.getText(LoginLogic.GAME_SHOW_USER_AGREEMENT) === '1';
  const isShownOutside =
    SysGameConfig.EquipmentPlatform === EquipmentPlatformType.ios || CHANNELS_WITH_AGREEMENT.includes(channel);
  return wasShown || isShownOutside;
}

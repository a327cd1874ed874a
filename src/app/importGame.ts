import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { hostPage } from '../core/hostPage';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { report } from '../engine/report';
import { platform } from '../engine/Platform';
import { stage } from '../engine/Stage';
import { textures } from '../engine/Textures';
import { timer } from '../engine/Timers';
import { UiPackage } from '../engine/ui/UiPackage';
import { ResourcesManager } from '../ui/framework/ResourcesManager';
import { showStartFailure } from './startFailure';

// Loads everything that the game needs after the login, while the player is still on the login screen.

export const MAX_ATTEMPTS = 3;
export const MS_BETWEEN_ATTEMPTS = 2000;

/** Loads the game's code and its most used UI packages while the player is on the login screen. */
export async function importGame(): Promise<void> {
  // Both load at the same time.
  const sharedPackage = loadWithRetries(loadShared);
  const { joinGame, GuideMain } = await loadWithRetries(() => import('./game'));
  await sharedPackage;
  // Registers the panels and the message handlers of all features.
  joinGame();
  TemplateReader.initBadWord();
  // Parts of the game that the host page can use.
  Object.assign(hostPage.RERazo, { GuideMain });
  // Uploads a texture in every second frame, because each upload delays its frame. `false` keeps the timers of the
  // others.
  UiPackage.get('Common')?.atlasUrls.forEach((url, i) => timer.frameOnce(2 * i + 1, null, upload, [url], false));
  // Load in advance what the player sees next: UI packages, loading screens and the world map.
  if (SysGameConfig.EquipmentPlatform === EquipmentPlatformType.PC) ResourcesManager.inst.GameInitBefTemplate();
  ResourcesManager.inst.GameInitAftTempalte();
  ResourcesManager.inst.GameInitAftTempalte2();
}

/**
 * Calls `bring` until it succeeds, at most `tries` times. After the last failure, an error message asks the player to
 * restart the game, and the returned promise never settles.
 */
async function loadWithRetries<T>(bring: () => Promise<T>, tries = MAX_ATTEMPTS): Promise<T> {
  try {
    return await bring();
  } catch (error) {
    report('the game does not load', error);
    if (tries <= 1) {
      showStartFailure();
      return new Promise(() => {});
    }
    await new Promise((resolve) => setTimeout(resolve, MS_BETWEEN_ATTEMPTS));
    return loadWithRetries(bring, tries - 1);
  }
}

/** Loads the UI package `Common`, which all screens use, even the message about a lost connection. */
async function loadShared(): Promise<void> {
  await new Promise<void>((resolve) => ResourcesManager.inst.AddPackage(['Common'], Callback.of(null, resolve)));
  if (!ResourcesManager.inst.IsAddPackage(['Common'])) throw new Error('the package Common is missing');
}

/** Sends a large texture to the graphics card in advance, so that the first screen that uses it does not freeze. */
function upload(url: string): void {
  const texture = textures.get(url);
  if (texture && stage.drawing) platform.upload?.(texture);
}

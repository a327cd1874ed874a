/** Publishing channels: the platforms and apps that offer the game, as the host page and the native shell name them. */
export enum PlatformType {
  Tavo_Android = '101',
  Tavo_Android_New = '111',
  Tavo_Ios = '121',
  Brelin_Android = '102',
  Brelin_MV_Android1 = '103',
  Brelin_MV_Android2 = '104',
  Corvak_Android = '105',
  Dunsel_Android = '131',
  Dunsel_Ios = '132',
  Dunsel_Android_KRPD = '133',
  Feyra_Android = '141',
  GastorWeb = '301',
}

/**
 * Channels of the platform Tavo. On these channels, a hero's training unlocks his skills. On all other channels, his
 * stars unlock them.
 */
export const TAVO_PLATFORMS: readonly string[] = [
  PlatformType.Tavo_Android,
  PlatformType.Tavo_Android_New,
  PlatformType.Tavo_Ios,
];
/**
 * Channels on which the senior recruitment can also give the hero of a recruitment event. On other channels, this hero
 * has a recruitment page of his own.
 */
export const LIMITED_HERO_IN_SENIOR: readonly string[] = [PlatformType.Tavo_Android_New, PlatformType.Tavo_Ios];

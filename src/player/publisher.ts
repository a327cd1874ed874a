import { GameConfig } from '../core/GameConfig';
import { PlatformType } from '../core/PlatformType';
import { hostPage } from '../core/hostPage';

// The publisher of this edition of the game. One of them needs additional legal documents in the profile.

const BRELIN_CHANNELS: unknown[] = [
  PlatformType.Brelin_Android,
  PlatformType.Brelin_MV_Android1,
  PlatformType.Brelin_MV_Android2,
];

/** Pages of the controller `c_channel`, which shows the legal documents. */
export enum Publisher {
  OTHERS,
  BRELIN,
  BRELIN_IN_REVIEW,
}

export function publisher(): Publisher {
  const isBrelin = BRELIN_CHANNELS.includes(String(hostPage.testchannel));
  if (!isBrelin) return Publisher.OTHERS;
  return GameConfig.andVerify ? Publisher.BRELIN_IN_REVIEW : Publisher.BRELIN;
}

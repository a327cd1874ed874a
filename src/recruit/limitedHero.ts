import { ManageBasis } from '../core/ManageBasis';
import { LIMITED_HERO_IN_SENIOR } from '../core/PlatformType';

export const isLimitedHeroInSenior = (): boolean =>
  LIMITED_HERO_IN_SENIOR.includes(ManageBasis.SdkProcess?.platform ?? '');

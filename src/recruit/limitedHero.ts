import { edition } from '../core/edition';
import { LIMITED_HERO_IN_SENIOR } from '../core/PlatformType';

export const isLimitedHeroInSenior = (): boolean => LIMITED_HERO_IN_SENIOR.includes(edition());

import { edition } from '../core/edition';
import { LIMITED_HERO_IN_SENIOR } from '../core/PlatformType';

/** Whether this edition has no pool of the limited hero. He is then drawn from the senior pool. */
export const isLimitedHeroInSenior = (): boolean => LIMITED_HERO_IN_SENIOR.includes(edition());

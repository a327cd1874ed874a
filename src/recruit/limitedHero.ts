import { ManageBasis } from '../core/ManageBasis';
import { PlatformType } from '../core/PlatformType';

/** On some platforms the hero of an event joins the senior pool, instead of a pool and a page of his own. */
export const isLimitedHeroInSenior = (): boolean =>
  [PlatformType.Tavo_Android_New, PlatformType.Tavo_Ios].includes(ManageBasis.SdkProcess?.platform as PlatformType);

import { hostPage } from './hostPage';
import { ManageBasis } from './ManageBasis';

/** The channel whose rules hold: a `PlatformType`, or another one's name. */
export const edition = (): string => String(hostPage.testchannel || ManageBasis.SdkProcess?.platform || '');

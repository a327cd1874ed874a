import { hostPage } from './hostPage';
import { ManageBasis } from './ManageBasis';

/** Where the page or the app comes from: a `PlatformType`, or another channel's name. */
export const channel = (): string => String(hostPage.testchannel || ManageBasis.SdkProcess?.platform || '');

let told = '';
/** With each login a server may say whose rules hold there; "" leaves it to the channel. */
export const setEdition = (name: string): void => void (told = name);

/** The channel whose rules hold. */
export const edition = (): string => told || channel();

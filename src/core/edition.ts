import { hostPage } from './hostPage';
import { ManageBasis } from './ManageBasis';

/** The channel that the page or app was published through: a `PlatformType`, or another channel's name. */
export const channel = (): string => String(hostPage.testchannel || ManageBasis.SdkProcess?.platform || '');

let serverEdition = '';
/** Stores the channel whose rules the server follows, from the login reply. "" means the client's own channel. */
export const setEdition = (name: string): void => void (serverEdition = name);

/** The channel whose rules apply. */
export const edition = (): string => serverEdition || channel();

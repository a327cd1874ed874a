import { hostPage } from './hostPage';
import { ManageBasis } from './ManageBasis';

/** The channel that the page or app was published through: a `PlatformType`, or another channel's name. */
export const channel = (): string => String(hostPage.testchannel || ManageBasis.SdkProcess?.platform || '');

let serverEdition = '';
/**
 * Stores the publishing channel whose rules the server follows, from the login reply. "" means the client's own
 * channel.
 */
export const setEdition = (name: string): void => void (serverEdition = name);

/** The publishing channel whose rules apply: the one that the server follows, otherwise the client's own channel. */
export const edition = (): string => serverEdition || channel();

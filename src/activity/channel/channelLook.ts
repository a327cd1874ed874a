import { hostPage } from '../../core/hostPage';
import type { ChannelActivity } from './channelActivity';

/**
 * Page with the look for the current channel, from the activity's "channel,look|…"; 0 for channels without an entry.
 */
export function channelLook(activity: ChannelActivity): number {
  const entries = (activity.temActivityDefine.param ?? '').split('|').map((entry) => entry.split(','));
  return Number(entries.find(([channel]) => !!channel && channel === String(hostPage.testchannel))?.[1] ?? 0);
}

import { hostPage } from '../../core/hostPage';
import type { ChannelActivity } from './channelActivity';

/** The look for the running channel: "channel,look|…" of the activity; 0 for all others. */
export function channelLook(activity: ChannelActivity): number {
  const entries = (activity.temActivityDefine.param ?? '').split('|').map((entry) => entry.split(','));
  return Number(entries.find(([channel]) => !!channel && channel === String(hostPage.testchannel))?.[1] ?? 0);
}

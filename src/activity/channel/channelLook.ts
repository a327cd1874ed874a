import { hostPage } from '../../core/hostPage';
import type { ChannelActivity } from './channelActivity';

/**
 * Page of the controller `c_state` for the current channel, from the activity's `param`: "channel,page|…". Channels
 * without an entry use page 0.
 */
export function channelLook(activity: ChannelActivity): number {
  const entries = (activity.temActivityDefine.param ?? '').split('|').map((entry) => entry.split(','));
  return Number(entries.find(([channel]) => !!channel && channel === String(hostPage.testchannel))?.[1] ?? 0);
}

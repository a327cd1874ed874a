import { hostPage } from '../../core/hostPage';
import type { ChannelActivity } from './channelActivity';

/**
 * Look of a window on the current distribution channel (platform that offers the game): the state of its UI controller
 * `c_state`. The activity's `param` is "channel,state|…"; channels without an entry use state 0.
 */
export function channelLook(activity: ChannelActivity): number {
  const entries = (activity.temActivityDefine.param ?? '').split('|').map((entry) => entry.split(','));
  return Number(entries.find(([channel]) => !!channel && channel === String(hostPage.testchannel))?.[1] ?? 0);
}

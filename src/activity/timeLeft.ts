import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiComponent } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { isNotice, isStart } from './runningActivities';

const NEVER = -1;

/** Time until the activity ends or begins; empty for an activity without an end. */
export function timeLeft(activity: ActivityInfo | null, endsIn: TextId = Text.ENDS_IN): string {
  if (!activity) return '';
  const { activityId, startTime, endTime } = activity;
  const until = (time: number) => ComFunConfig.frameTime(Math.ceil(time - CharData.getCurServerTime()));
  if (isNotice(activityId)) return TemplateReader.getLanguageById(Text.STARTS_IN) + until(startTime);
  if (!isStart(activityId) || endTime === NEVER || CharData.getCurServerTime() >= endTime) return '';
  return TemplateReader.getLanguageById2(endsIn, until(endTime));
}

/** Shows the time left in the view's own `text_time`, or else in the `text_time` of its header. */
export function showTimeLeft(view: UiComponent, activity: ActivityInfo): void {
  const head = view.findChild('com_head') as UiComponent | null;
  const text = view.findChild('text_time') ?? head?.findChild('text_time');
  if (text) text.text = timeLeft(activity);
}

/** Seconds that the player was online: `curValue`, and the time since `onlineTime`. */
export const onlineTime = (
  { mapOtherInfo: { onlineTime: since = 0, curValue = 0 } }: ActivityInfo,
  now: number,
): number => now - since + curValue;

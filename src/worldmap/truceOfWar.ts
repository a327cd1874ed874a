import { numberSetting } from '../core/numberSetting';
import { prompt } from '../core/prompt';
import { Setting, type SettingId } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { MINUTE } from '../core/day';
import { CharData } from '../player/CharData';
import { Truce, truceAround, TruceMessages } from './cityRules';

interface War {
  name: string;
  start: number;
  /** Setting "seconds before the war,duration" of the truce. */
  lockSetting: SettingId;
  /** Text that announces the truce. */
  nearText: TextId;
}

/**
 * Cities cannot be attacked shortly before and during a dynasty war or a war of four servers. Returns whether this truce
 * is active or near, and shows the message about it that `messages` allows.
 */
export function truceOfWar({ name, start, lockSetting, nearText }: War, messages: TruceMessages): Truce {
  // The setting is "seconds before the war,duration".
  const [secondsBeforeWar, truceSeconds = 0] = TemplateReader.getGameConfig(lockSetting)
    .split(',')
    .map((part) => Number(part) || 0);
  const truceStart = start - secondsBeforeWar;
  const noticeSeconds = numberSetting(Setting.WAR_NOTICE);
  const truce = truceAround(CharData.time, truceStart, truceSeconds, noticeSeconds);
  if (truce === Truce.ACTIVE && messages !== TruceMessages.NONE) {
    const hourText = (time: number) => TimeUtil.getDateTimeStr(time, TimeUtil.hm);
    prompt(Text.WAR_LOCKS, name, hourText(truceStart), hourText(truceStart + truceSeconds));
  }
  if (truce === Truce.NEAR && messages === TruceMessages.ACTIVE_AND_NEAR)
    prompt(nearText, name, Math.ceil(noticeSeconds / MINUTE));
  return truce;
}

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
  const [secondsBeforeWar, truceSeconds = 0] = readSeconds(lockSetting);
  const truceStart = start - secondsBeforeWar;
  const noticeSeconds = numberSetting(Setting.WAR_NOTICE);
  const truce = truceAround(CharData.time, truceStart, truceSeconds, noticeSeconds);
  const reportsActive = truce === Truce.ACTIVE && messages !== TruceMessages.NONE;
  const reportsNear = truce === Truce.NEAR && messages === TruceMessages.ACTIVE_AND_NEAR;
  if (reportsActive) prompt(Text.WAR_LOCKS, name, hourText(truceStart), hourText(truceStart + truceSeconds));
  if (reportsNear) prompt(nearText, name, Math.ceil(noticeSeconds / MINUTE));
  return truce;
}

/** Reads a setting with several numbers of seconds, separated by commas. */
function readSeconds(setting: SettingId): number[] {
  return TemplateReader.getGameConfig(setting)
    .split(',')
    .map((part) => Number(part) || 0);
}

function hourText(time: number): string {
  return TimeUtil.getDateTimeStr(time, TimeUtil.hm);
}

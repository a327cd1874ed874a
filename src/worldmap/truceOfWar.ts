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
  /** Setting "lead,length": how many seconds before the war the truce begins, and how long it lasts. */
  lockSetting: SettingId;
  /** Text that announces the truce. */
  nearText: TextId;
}

/** Truce of the cities around a dynasty war or a war of four servers. May also show a message about the truce. */
export function truceOfWar({ name, start, lockSetting, nearText }: War, messages: TruceMessages): Truce {
  const [secondsBeforeWar, truceSeconds = 0] = TemplateReader.getGameConfig(lockSetting)
    .split(',')
    .map((part) => Number(part) || 0);
  const noticeSeconds = numberSetting(Setting.WAR_NOTICE);
  const begin = start - secondsBeforeWar;
  const truce = truceAround(CharData.time, begin, truceSeconds, noticeSeconds);
  if (truce === Truce.ACTIVE && messages !== TruceMessages.NONE) {
    const hourText = (time: number) => TimeUtil.getDateTimeStr(time, TimeUtil.hm);
    prompt(Text.WAR_LOCKS, name, hourText(begin), hourText(begin + truceSeconds));
  }
  if (truce === Truce.NEAR && messages === TruceMessages.ACTIVE_AND_NEAR)
    prompt(nearText, name, Math.ceil(noticeSeconds / MINUTE));
  return truce;
}

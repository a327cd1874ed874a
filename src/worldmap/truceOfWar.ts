import { numberSetting } from '../core/numberSetting';
import { prompt } from '../core/prompt';
import { Setting, type SettingId } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { Truce, truceAround } from './cityRules';

interface War {
  name: string;
  start: number;
  /** Setting "lead,length": how many seconds before the war the truce begins, and how long it lasts. */
  lockSetting: SettingId;
  /** Text that announces the truce. */
  nearText: TextId;
}

/**
 * Truce of the cities around a dynasty war or a war of four servers. `mode` 1 shows a message about a running truce,
 * `mode` 2 also about a truce that begins soon.
 */
export function truceOfWar({ name, start, lockSetting, nearText }: War, mode: number): Truce {
  // "lead,length" in seconds.
  const [secondsBeforeWar, length = 0] = TemplateReader.getGameConfig(lockSetting)
    .split(',')
    .map((part) => Number(part) || 0);
  const noticeSeconds = numberSetting(Setting.WAR_NOTICE);
  const begin = start - secondsBeforeWar;
  const truce = truceAround(CharData.time, begin, length, noticeSeconds);
  const announcesActive = mode > 0;
  const announcesNear = mode === 2;
  if (announcesActive && truce === Truce.ACTIVE) {
    const [beginText, endText] = [begin, begin + length].map((time) => TimeUtil.getDateTimeStr(time, TimeUtil.hm));
    prompt(Text.WAR_LOCKS, name, beginText, endText);
  }
  if (announcesNear && truce === Truce.NEAR) prompt(nearText, name, Math.ceil(noticeSeconds / 60));
  return truce;
}

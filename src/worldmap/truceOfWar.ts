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
export function truceOfWar({ name, start, lockSetting: lock, nearText: near }: War, mode: number): Truce {
  const [lead, length = 0] = TemplateReader.getGameConfig(lock)
    .split(',')
    .map((part) => Number(part) || 0);
  const notice = numberSetting(Setting.WAR_NOTICE);
  const from = start - lead;
  const truce = truceAround(CharData.time, from, length, notice);
  if (mode > 0 && truce === Truce.ACTIVE) {
    const [begins, ends] = [from, from + length].map((time) => TimeUtil.getDateTimeStr(time, TimeUtil.hm));
    prompt(Text.WAR_LOCKS, name, begins, ends);
  }
  if (mode === 2 && truce === Truce.NEAR) prompt(near, name, Math.ceil(notice / 60));
  return truce;
}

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
  /** The setting that says how many seconds before its start cities begin to rest, and for how long. */
  lock: SettingId;
  /** Says that they soon will. */
  near: TextId;
}

/** What a great war means for all others. Mode 1 tells the player that cities rest, mode 2 also that they soon will. */
export function truceOfWar({ name, start, lock, near }: War, mode: number): Truce {
  const [lead, length = 0] = TemplateReader.getGameConfig(lock)
    .split(',')
    .map((part) => Number(part) || 0);
  const notice = numberSetting(Setting.WAR_NOTICE);
  const from = start - lead;
  const truce = truceAround(CharData.time, from, length, notice);
  if (mode > 0 && truce === Truce.RESTS) {
    const [begins, ends] = [from, from + length].map((time) => TimeUtil.getDateTimeStr(time, TimeUtil.hm));
    prompt(Text.WAR_LOCKS, name, begins, ends);
  }
  if (mode === 2 && truce === Truce.NEAR) prompt(near, name, Math.ceil(notice / 60));
  return truce;
}

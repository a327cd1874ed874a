import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { furtherProps } from '../../player/furtherProps';
import type { MinisterData } from '../MinisterData';

/** Name of the holder of a post at court, with the tag of his legion. */
export const holderName = ({ playerName, legionUID }: MinisterData): string =>
  LegionLogic.formatLegionFlagName(playerName, LegionData.getLegionSimpleInfo(legionUID)?.strIconName);

/** Name of the title that a post at court grants. */
export const titleOf = (post: number): string => TemplateReader.getHeadFrameTemplateByMinisterID(post)?.name ?? '';

/** Seconds until a post at court may get a new holder. */
export const secondsLocked = ({ lastOperTime }: MinisterData): number =>
  Math.max(lastOperTime + numberSetting(Setting.POST_LOCKED) - TimeUtil.curStimeStamp, 0);

/** Text of an entry of the court's log. `time` is the entry's time as it is to be shown. */
export function logText(line: string, time = ''): string {
  const [id, , ...values] = line.split(':');
  return TemplateReader.getLanguageById2(Number(id) as 601749, time, ...values);
}

/** Text of an attribute such as "atk_500_20": its name with "+5%" and "+20". */
function gainText(entry: string): string {
  const [key, per, base, kind] = entry.split('_');
  const name = TemplateReader.getPropNameByType(kind) + TemplateReader.getPropertyToName(key);
  return name + (Number(per) > 0 ? ` +${Number(per) / 100}%` : '') + (Number(base) > 0 ? ` +${base}` : '');
}

export const benefitsOf = (post: number): string[] => {
  const title = TemplateReader.getHeadFrameTemplateByMinisterID(post);
  return [...splitList(title?.prop).map(gainText), ...furtherProps(title?.props)];
};

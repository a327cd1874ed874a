import { ComFunConfig } from '../core/ComFunConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';

/** The additional attributes of a head frame or title, one text for each: "Attack +250K" or "Attack +5%". */
export function furtherProps(text: unknown): string[] {
  return splitList(text).map((entry) => {
    const [, share, flat] = entry.split('_').map(Number);
    return `${TemplateReader.getPropertyToNameEx(entry)} +${flat > 0 ? ComFunConfig.frameValue(flat) : `${share / 100}%`}`;
  });
}

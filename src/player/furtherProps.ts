import { ComFunConfig } from '../core/ComFunConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';

/** The additional attributes of a head frame or title, one text for each: "Attack +250K" or "Attack +5%". */
export function furtherProps(text: unknown): string[] {
  return splitList(text).map((entry) => {
    // "attribute_percentage_fixed value", with the percentage in ten-thousandths.
    const [, share, flat] = entry.split('_').map(Number);
    const value = flat > 0 ? ComFunConfig.frameValue(flat) : `${share / 100}%`;
    return `${TemplateReader.getPropertyToNameEx(entry)} +${value}`;
  });
}

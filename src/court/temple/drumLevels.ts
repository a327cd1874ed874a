import { readProps } from '../../core/readProps';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';

/** Table rows of the war drum's levels, from 1. */
export const levels = () => TemplateReader.getTemplateArray(TemplateReader.ZHANGU);

/** The row of the drum's level. A drum that is not activated yet looks as at level 1. */
export const shownLevel = () => levels()[Math.max(CharData.DrumLv, 1) - 1];

/** Texts for the attributes that a level of the war drum adds to those of the previous level. */
export function gainTexts(index: number): string[] {
  const previousProps = new Map(readProps(levels()[index - 1]?.prop).map((prop) => [prop.key, prop]));
  return readProps(levels()[index].prop).flatMap(({ key, share, flat }) => {
    const name = TemplateReader.getPropertyToName(key);
    const previous = previousProps.get(key);
    const percentGain = (share - (previous?.share ?? 0)) / 100;
    const flatGain = flat - (previous?.flat ?? 0);
    return [
      ...(percentGain > 0 ? [`${name} +${Math.ceil(percentGain)}%`] : []),
      ...(flatGain > 0 ? [`${name} +${Math.ceil(flatGain)}`] : []),
    ];
  });
}

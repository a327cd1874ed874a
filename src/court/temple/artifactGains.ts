import { TemplateReader } from '../../core/TemplateReader';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import { sumName } from './lines';
import type { PointData } from 'pixi.js';

/**
 * Shows what the artifacts have gained between two common levels, as texts that float up from a place on the screen.
 */
export function showGains(previousLevel: number, newLevel: number, place: PointData): void {
  const aryItem = gainsBetween(previousLevel, newLevel);
  if (!aryItem.length) return;
  CommonLabelController.addController({
    strConName: 'Com_FloatText',
    strTxName: 'fadeIn',
    x: place.x,
    y: place.y,
    mapParam: { aryItem },
  });
}

/** Floating texts for the attributes that the artifacts' common level has gained, such as "Attack +1% +20". */
function gainsBetween(previousLevel: number, newLevel: number) {
  // `attribute` is "key:kind", such as "atk:11".
  const previousSums = new Map(Artifacts.getFundProp(previousLevel).map(([sum, attribute]) => [attribute, sum]));
  return Artifacts.getFundProp(newLevel).flatMap(([sum, attribute]) => {
    const previous = previousSums.get(attribute) ?? { per: 0, base: 0 };
    const percentGain = (sum.per - previous.per) / 100;
    const flatGain = sum.base - previous.base;
    if (!percentGain && !flatGain) return [];
    const gain = [percentGain && `+${percentGain}%`, flatGain && `+${flatGain}`].filter(Boolean).join(' ');
    const [key] = attribute.split(':');
    return [{ des: `${sumName(attribute)} ${gain}`, moveType: 0, propertyID: TemplateReader.getPropertyID(key) }];
  });
}

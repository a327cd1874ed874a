import { propName } from '../core/attr';
import type { Prop } from '../core/readProps';
import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import type { FloatLine } from '../ui/widgets/CommonLabelControllerParam';

/** Text for the value of an attribute: "5%" for a percentage, "20" for a fixed value, "" for no value. */
export function propValue({ share, flat }: Pick<Prop, 'share' | 'flat'>): string {
  if (share > 0) return `${roundedText(share / 100)}%`;
  return flat > 0 ? roundedText(flat) : '';
}

/** The text for a gain or loss: "Attack +5". */
export const changeText = (name: string, amount: string, isLoss = false): string =>
  `${name} ${isLoss ? '-' : '+'}${amount}`;

/** The differences between two lists of attributes, as lines that float up for a gain and down for a loss. */
export function propChanges(before: readonly Prop[], after: readonly Prop[]): FloatLine[] {
  return after.flatMap((now) => {
    const old = before.find(({ key, kind }) => key === now.key && kind === now.kind) ?? { share: 0, flat: 0 };
    const line = (from: number, to: number, value: (size: number) => string): FloatLine[] =>
      to > 0 && to !== from
        ? [
            {
              des: changeText(propName(now.key, now.kind), value(Math.abs(to - from)), to < from),
              moveType: to > from ? 0 : 1,
              propertyID: TemplateReader.getPropertyID(now.key),
            },
          ]
        : [];
    return [
      ...line(old.share, now.share, (size) => `${roundedText(size / 100)}%`),
      ...line(old.flat, now.flat, roundedText),
    ];
  });
}

/** Shows lines that float over the middle of the screen. */
export function floatLines(aryItem: FloatLine[]): void {
  if (!aryItem.length) return;
  CommonLabelController.addController({
    strConName: 'Com_FloatText',
    strTxName: 'up',
    x: stage.width / 2,
    y: stage.height / 2,
    mapParam: { aryItem },
  });
}

/** Writes a number with at most two decimals. */
function roundedText(value: number): string {
  return String(Math.round(value * 100) / 100);
}

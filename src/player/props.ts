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

/** Looks of a floating line: `moveType`. */
enum Line {
  GAIN,
  LOSS,
}

/** The differences between two lists of attributes, as lines that float up for a gain and down for a loss. */
export function propChanges(before: readonly Prop[], after: readonly Prop[]): FloatLine[] {
  return after.flatMap((prop) => {
    const oldProp = before.find(({ key, kind }) => key === prop.key && kind === prop.kind) ?? { share: 0, flat: 0 };
    const percentage = (share: number) => `${roundedText(share / 100)}%`;
    return [
      ...changeLine(prop, oldProp.share, prop.share, percentage),
      ...changeLine(prop, oldProp.flat, prop.flat, roundedText),
    ];
  });
}

/** The line for a value that has changed, otherwise nothing. A value that is 0 now gets no line. */
function changeLine({ key, kind }: Prop, from: number, to: number, write: (size: number) => string): FloatLine[] {
  const hasChanged = to > 0 && to !== from;
  if (!hasChanged) return [];
  const isLoss = to < from;
  return [
    {
      des: changeText(propName(key, kind), write(Math.abs(to - from)), isLoss),
      moveType: isLoss ? Line.LOSS : Line.GAIN,
      propertyID: TemplateReader.getPropertyID(key),
    },
  ];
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

import { CommonLabelController } from '../ui/widgets/CommonLabelController';

/** Lets texts rise from a point of the screen and fade out, for example the gains of a new level. */
export function floatTexts(texts: readonly string[], { x, y }: { x: number; y: number }): void {
  CommonLabelController.addController({
    strConName: 'Com_FloatText',
    strTxName: 'fadeIn',
    x,
    y,
    mapParam: { aryItem: texts.map((des) => ({ des, moveType: 0 })) },
  });
}

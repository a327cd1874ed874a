import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';

const FOR_GOLD_TEXT = 105529;
const ANYWAY_TEXT = 105530;

/**
 * Text of the question before the player replaces offered opponents or guests by new ones: what he would lose, and the
 * price.
 */
export const refreshQuestion = (loss: TextId, price: number): string =>
  `${TemplateReader.getLanguageById(loss)} ${TemplateReader.getLanguageById2(price ? FOR_GOLD_TEXT : ANYWAY_TEXT, price)}`.trim();

import { TemplateReader } from '../../core/TemplateReader';

/** The product that unlocks the paid rewards in a stage of a diligence track. */
export function productOfStage(track: number, stage: number) {
  return TemplateReader.getTemplateArray(TemplateReader.RECHARGE).find(({ fun }) => fun === 100 * track + stage);
}

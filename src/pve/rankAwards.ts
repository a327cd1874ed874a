import { TemplateReader } from '../core/TemplateReader';

/** What a place of a ranking is worth, from 1 on; empty when it wins nothing. */
export function awardOf(type: number, place: number): string {
  return (
    TemplateReader.getTemplateArray(TemplateReader.RANK_AWARD).find(
      (row) => row.type === type && row.rankMin <= place && place <= row.rankMax,
    )?.reward ?? ''
  );
}

import { followChain } from './followChain';
import { type RowOf, TemplateReader } from './TemplateReader';

/**
 * The last step of a tutorial lesson; the server stores it as proof that the lesson was given. 0 if the lesson has no
 * end.
 */
export function lessonEnd(guideId: number | string): number {
  const step = (id: number | string) => TemplateReader.getTemplateById(TemplateReader.GUIDE, id);
  const isLast = (row: RowOf<typeof TemplateReader.GUIDE>) => row.next === -1 || row.action === 'MaskEnd';
  const last = followChain(step(guideId), (row) => (isLast(row) ? null : step(row.next))).at(-1);
  return last && isLast(last) ? last.step : 0;
}

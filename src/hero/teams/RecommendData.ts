import { ComPublicData } from '../../core/ComPublicData';
import type { RowOf, TemplateReader } from '../../core/TemplateReader';

export class RecommendData extends ComPublicData {
  /** Id of the panel for which heroes are recommended. */
  type = 0;
  /** Table rows of the recommended heroes. */
  aryHero: readonly RowOf<typeof TemplateReader.LINEUPRECOMMEND>[] = [];
}

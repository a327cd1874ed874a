import { ComPublicData } from '../../core/ComPublicData';
import type { RowOf, TemplateReader } from '../../core/TemplateReader';

export class RecommendData extends ComPublicData {
  /** The panel that asks. */
  type = 0;
  /** What is recommended for it. */
  aryHero: readonly RowOf<typeof TemplateReader.LINEUPRECOMMEND>[] = [];
}

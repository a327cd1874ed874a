import { ComPublicData } from '../../core/ComPublicData';

interface PropLine {
  /** Key of an attribute. */
  name: string;
  /** The heroes or troops that the attribute helps, see `attributeScope`. '' for all. */
  type?: string;
  base: number;
  Per?: number;
}

export class ComPropPreviewParamn extends ComPublicData {
  aryProp: PropLine[] = [];
}

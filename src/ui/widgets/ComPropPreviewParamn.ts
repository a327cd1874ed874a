import { ComPublicData } from '../../core/ComPublicData';

interface PropLine {
  /** The key of an attribute. */
  name: string;
  /** What kind of value it is, "" for a plain one. */
  type?: string;
  base: number;
  Per?: number;
}

export class ComPropPreviewParamn extends ComPublicData {
  aryProp: PropLine[] = [];
}
